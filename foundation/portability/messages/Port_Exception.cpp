/*
 * Builds exceptions from an origin and an optional text and shows them as messages. The longer
 * constructor and setDescription both get their text through describe, which has it translated and
 * formatted. report passes that text on as finished or, when there is none, issues an internal
 * message instead.
 */
#include "foundation/portability/messages/Port_Exception.h"

#include <atomic>

#include "foundation/portability/detail/TranslatedText.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"

namespace Port {
namespace {

// Set up at compile time, so exceptions made during static initialization count too; atomic, as
// threads may throw at once.
constinit std::atomic<int> madeSoFar = 0;

}  // namespace

Exception::Exception(const char* application, const char* sourceFile, const char* revision, int line)
    : origin_{application, sourceFile, line, revision} {
    ++madeSoFar;
}

Exception::Exception(const char* application, const char* sourceFile, const char* revision, int line,
                     const char* text)
    : Exception(application, sourceFile, revision, line) {
    // A null text leaves the exception without one, so getLocalized answers null.
    if (text) setDescription(text);
}

Exception::~Exception() = default;

// The pointer is valid until the text is replaced or the exception ends.
const wchar_t* Exception::getLocalized() const { return localized_.empty() ? nullptr : localized_.c_str(); }

void Exception::report() const {
    if (const wchar_t* const text = getLocalized()) {
        Port_MsgDispatcher::printMsg(MsgType::Exception, text, origin_);
    } else {
        PORT_MESSAGE("Portability")
            .issueInternal("An exceptional condition has been detected that contains no other information.");
    }
}

int Exception::getCount() { return madeSoFar; }

Exception& Exception::describe(const char* format, std::initializer_list<FormatArgument> values) {
    localized_ = translatedText(origin_.application, format, values);
    return *this;
}

BadCastException::~BadCastException() = default;
NullPointerException::~NullPointerException() = default;

FAMException::FAMException(const char* application, const char* sourceFile, const char* revision, int line,
                           const char* text)
    : Exception(application, sourceFile, revision, line, text) {}
FAMException::~FAMException() = default;

}  // namespace Port
