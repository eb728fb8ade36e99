/*
 * Finds the words for the exception being handled by throwing it again and sorting it by type. It
 * has to be called from within a handler, since `throw;` without a current exception ends the
 * program.
 */
#include "engine/jtag/detail/ExceptionText.h"

#include <new>

#include "engine/util/Pel_Exception.h"
#include "engine/util/Pel_Util.h"
#include "foundation/portability/messages/Port_Exception.h"

namespace PelRT {

namespace {

std::string line(std::string text) {
    // An empty text stays empty, which the caller takes as nothing to tell.
    if (!text.empty() && !text.ends_with('\n')) text += '\n';
    return text;
}

}  // namespace

std::string currentExceptionText(const char* operation) {
    const std::string failure = std::string(operation) + " failed: ";
    try {
        throw;
    } catch (const Pel_AbortException&) {
        return {};
    } catch (const Pel_Exception& exception) {
        return line(exception.what());
    } catch (const Port::Exception& exception) {
        return line(Pel_Util::getLocalizedPortMsg(exception.getLocalized()));
    } catch (const std::bad_alloc&) {
        return failure + "there is not enough memory.\n";
    } catch (const std::exception& exception) {
        return line(failure + exception.what());
    } catch (...) {
        return failure + "unknown error.\n";
    }
}

}  // namespace PelRT
