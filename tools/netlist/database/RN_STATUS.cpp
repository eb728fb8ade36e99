#include "tools/netlist/database/RN_STATUS.h"

#include <algorithm>
#include <memory>

#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_WideText.h"
#include "tools/netlist/database/RN_ENVIRONMENT.h"

using namespace netlist;

namespace {

struct StatusText {
    RN_STATUS code;
    const char* text;
};

constexpr StatusText kStatusTexts[] = {
    {RN_REDUNDANT, "redundant operation.\n"},
    {RN_GRAFT_MISMATCH, "graft mismatch.\n"},
    {RN_NOT_A_MEMBER, "not a list member.\n"},
    {RN_BAD_DESIGN, "bad design argument in function call.\n"},
    {RN_BAD_BLOCK, "bad block argument in function call.\n"},
    {RN_BAD_PRIMITIVE, "bad primitive construction args.\n"},
    {RN_BAD_PARENT, "bad parent argument in function call.\n"},
    {RN_BAD_OWNER, "bad owner argument in function call.\n"},
    {RN_BAD_OWNER_INDEX, "bad owner index argument in function call.\n"},
    {RN_BAD_NETWORK, "bad network argument in function call.\n"},
    {RN_BAD_SIGNAL, "bad signal argument in function call.\n"},
    {RN_BAD_PIN, "bad pin argument in function call.\n"},
    {RN_BAD_CONNECTION, "bad connection argument in function call.\n"},
    {RN_BAD_NAME, "bad name argument in function call.\n"},
    {RN_BAD_PROPERTY_TYPE, "invalid data type for standard property.\n"},
    {RN_NEW_FAILED, "new failed.\n"},
    {RN_VERSION_MISMATCH, "version mismatch.\n"},
    {RN_BAD_FILE_TYPE, "bad file type.\n"},
    {RN_TAG_OVERFLOW, "tag overflow.\n"},
    {RN_ENVIRONMENT_EXISTS, "(RN_ENV constructor) environment already exists.\n"},
    {RN_LIBRARY_CHECK_FAILED, "library check failed.\n"},
    {RN_DESIGN_CHECK_FAILED, "design check failed.\n"},
    {RN_BLOCK_CHECK_FAILED, "block check failed.\n"},
    {RN_NETWORK_CHECK_FAILED, "network check failed.\n"},
    {RN_SIGNAL_CHECK_FAILED, "signal check failed.\n"},
    {RN_PRIMITIVE_CHECK_FAILED, "primitive check failed.\n"},
    {RN_NONPRIMITIVE_CHECK_FAILED, "non-primitive check failed.\n"},
    {RN_INVALID_DATA,
     "invalid read data. This failure could be due to a corrupted file, or network problems. Please check "
     "all of your netlist files, and re-run the application.\n"},
    {RN_WRITE_FAILED,
     "write failed. This failure could be due to a network problem or a full disk. Please check for these "
     "problems and re-run the application.\n"},
};

constexpr RN_STATUS classOf(RN_STATUS code) { return code & RN_CLASS_BITS; }

// In the user's language.
std::wstring messageOf(RN_STATUS code) {
    using Text = std::unique_ptr<wchar_t[]>;
    const auto row = std::ranges::find(kStatusTexts, code, &StatusText::code);
    const char* const format = row == std::end(kStatusTexts) ? "unknown status %u.\n" : row->text;
    const Text reason(Port_MsgDispatcher::translateMsg(kApplication, format, code));
    if (!reason) return Port::toWide(format);
    return Text(Port_MsgDispatcher::translateMsg(kApplication, "(RNL-internal) %z", reason.get())).get();
}

}  // namespace

void netlist::report(RN_STATUS code, std::source_location place) {
    const int line = static_cast<int>(place.line());
    if (!rn_env) return RN_ENVIRONMENT::dflt_status_handler(code, place.file_name(), line);
    rn_env->set_status(code, place.file_name(), line);
}

void netlist::endProcess() {
    Port_MsgDispatcher::setExitVal(kExitCode);
    Port_MsgDispatcher::abort();
    Port_MsgDispatcher::exit(kExitCode);
}

void RN_ENVIRONMENT::set_status(RN_STATUS code, const char* unit, int line) {
    if (classOf(code) > classOf(status_)) status_ = code;
    (handler_ ? handler_ : dflt_status_handler)(code, unit, line);
    if (classOf(code) == RN_CLASS_FATAL || classOf(code) == RN_CLASS_CHECK) {
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "RNL: aborting...\n");
    }
}

void RN_ENVIRONMENT::check_status(const char* unit, int line) const {
    (handler_ ? handler_ : dflt_status_handler)(status_, unit, line);
}

void RN_ENVIRONMENT::dflt_status_handler(RN_STATUS code, const char* unit, int line) {
    const auto message = Port_MsgManData::createObject(kApplication, unit, line, DORVEL_RELEASE);
    switch (classOf(code)) {
        case RN_CLASS_ARGUMENT:
            return message.issueError("%z", messageOf(code));
        case RN_CLASS_FATAL:
        case RN_CLASS_CHECK:
            message.issueFatal(kExitCode, "%z", messageOf(code));
        case RN_CLASS_DATA:
            message.issueUserFatal(kExitCode, "%z", messageOf(code));
    }
}
