#include "engine/jtag/detail/ExceptionText.h"

#include <new>

#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/Port_Exception.h"

namespace PelRT {

std::string currentExceptionText() {
    try {
        throw;
    } catch (const Pel_AbortException&) {
        return {};
    } catch (const Pel_Exception& exception) {
        return exception.what();
    } catch (const Port::Exception& exception) {
        return Pel_Util::getLocalizedPortMsg(exception.getLocalized());
    } catch (const std::bad_alloc&) {
        return "There is not enough memory.";
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "An unknown error occurred.";
    }
}

}  // namespace PelRT
