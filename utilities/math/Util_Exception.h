#pragma once

#include "foundation/portability/messages/Port_Exception.h"
#include "platform/Export.h"

namespace Util {

#define UTIL_EXCEPTION(Name, defaultText)                                                     \
    class DORVEL_API Name : public Port::Exception {                                          \
    public:                                                                                   \
        Name(const char* application, const char* sourceFile, const char* revision, int line, \
             const char* text = defaultText)                                                  \
            : Port::Exception(application, sourceFile, revision, line, text) {}               \
    }

// Why an expression has no value.
UTIL_EXCEPTION(ParserException, "Parser error\n");
UTIL_EXCEPTION(NoVarsException, "No variables defined\n");
UTIL_EXCEPTION(UndefVarException, "Undefined variable\n");
UTIL_EXCEPTION(DivZeroException, "Division by zero\n");
UTIL_EXCEPTION(IntOverflowException, "Integer overflow\n");

#undef UTIL_EXCEPTION

// An operation was called that the object has only because its class must declare it.
class DORVEL_API IllegalMethodCalledException : public Port::Exception {
public:
    using Port::Exception::Exception;
};

}  // namespace Util
