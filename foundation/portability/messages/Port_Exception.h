#pragma once

#include <initializer_list>
#include <string>

#include "foundation/portability/Release.h"
#include "foundation/portability/messages/Port_Msg.h"
#include "platform/Export.h"

// The first arguments of an exception's constructor: the library's word and the place in the source.
//     throw Port::NullPointerException(PORT_ORIGIN("Utilities"));
#define PORT_ORIGIN(application) application, __FILE__, DORVEL_RELEASE, __LINE__

namespace Port {

// The base of the system's exceptions: where it was thrown and a text for the user in his language.
// The three texts of the origin are kept as pointers, so they must be fixed ones.
class DORVEL_API Exception {
public:
    Exception(const char* application, const char* sourceFile, const char* revision, int line);
    // `text` is shown as it stands, or as the application's catalogue translates it.
    Exception(const char* application, const char* sourceFile, const char* revision, int line,
              const char* text);
    Exception(const Exception&) = default;
    Exception& operator=(const Exception&) = default;
    virtual ~Exception();

    // The text for the user; null when there is none.
    virtual const wchar_t* getLocalized() const;
    // Shows the exception to the user as a message.
    virtual void report() const;

    // Replaces the text by a formatted one; the format is used as that of a message.
    Exception& setDescription(const char* format, auto... values) { return describe(format, {values...}); }

    const MsgOrigin& getOrigin() const { return origin_; }

    // How many exceptions the process has made so far; copies don't count.
    static int getCount();

private:
    Exception& describe(const char* format, std::initializer_list<FormatArgument> values);

    MsgOrigin origin_;
    std::wstring localized_;
};

// An object turned out to be of another class than its user needs.
class DORVEL_API BadCastException : public Exception {
public:
    using Exception::Exception;
    ~BadCastException() override;
};

// An object that is required is absent.
class DORVEL_API NullPointerException : public Exception {
public:
    using Exception::Exception;
    ~NullPointerException() override;
};

// Watching files for changes failed.
class DORVEL_API FAMException : public Exception {
public:
    FAMException(const char* application, const char* sourceFile, const char* revision, int line,
                 const char* text = "File Alteration Monitor Exception\n");
    ~FAMException() override;
};

}  // namespace Port
