// Filters, the log, listeners and other services that are turned on when they are wanted.
#include "components/msgdispatch/OutsideComponents.h"
#include "components/msgdispatch/UtilC_CMessageDispatcher.h"
#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_WideText.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace UtilC {
namespace {

constexpr char kFilterNotReadable[] =
    "The message filter file \"%s\" is not readable, therefore messages will be not be filtered. To resolve "
    "this issue, please modify the file permission setting of the filter file.";

}  // namespace

bool CMessageDispatcher::turnOnFiltering(const char* filterFile, const char* task) {
    // A folder or an absent file is refused without a warning.
    if (!filterFile || !Port::File::isfile(filterFile)) return false;
    if (!Port::File::canread(filterFile)) {
        PORT_MESSAGE("UtilitiesC").issueWarning(kFilterNotReadable, filterFile);
        return false;
    }
    const Port_ThrGuard guard(lock_);
    // The first filter stays; another needs turnOffFiltering before it.
    if (filter_) return false;
    // Without a task the filter gets an empty name, since a null can't become a string.
    filter_ = std::make_unique<Port_MsgFilterImp>(task ? task : "", filterFile);
    return filter_->isLoaded();
}

void CMessageDispatcher::turnOffFiltering() {
    const Port_ThrGuard guard(lock_);
    filter_.reset();
}

bool CMessageDispatcher::isFilteringOn() {
    const Port_ThrGuard guard(lock_);
    return filter_ && filter_->isLoaded();
}

bool CMessageDispatcher::turnOnXmlMsg(const char* file, bool compare) {
    if (!file || log_.isOpen()) return false;
    // Reads the old log first, because opening the log starts the file anew and what the previous
    // run said would be gone. It happens before the lock is taken, so that other threads' messages
    // needn't wait for it.
    auto previousRun = compare ? std::make_unique<Port_DeltaMsg>(file) : nullptr;
    const Port_ThrGuard guard(lock_);
    // On failure the earlier previousRun_ stays as it was.
    if (!log_.open(file)) return false;
    previousRun_ = std::move(previousRun);
    return true;
}

void CMessageDispatcher::turnOnDIPCMessages(bool on) {
    const Port_ThrGuard guard(lock_);
    listener_.turnOn(on);
}

void CMessageDispatcher::setDIPCMessagesPort(unsigned int port) {
    const Port_ThrGuard guard(lock_);
    // Has to come before the first message is sent: a port set later doesn't reach a connection
    // that exists.
    listener_.setPort(port);
}

void CMessageDispatcher::setDIPCMessagesHost(const char* host) {
    const Port_ThrGuard guard(lock_);
    listener_.setHost(host);
}

bool CMessageDispatcher::controlMessageProcessing(const char* text) {
    constexpr const char* kLibrary = "libSharedServices";
    // Optional, so that an absent library shows as an empty reference below, and the answer is a
    // warning and false.
    CitP::Factory::LoadLibraryFactory(kLibrary, CitP::Factory::Optional);
    const auto services =
        CitP::Factory::CreateInstanceRef(UtilI::ISharedServices::ClassId).query<UtilI::ISharedServices>();
    // Any answer but 1 counts as a refusal.
    if (services) return services->control(text) == 1;
    PORT_MESSAGE("UtilitiesC")
        .issueWarning("Runtime library \"%s\" either doesn't exist or is corrupt.\n", kLibrary);
    return false;
}

wchar_t* CMessageDispatcher::getCopyright() { return Port::strtowcs("Dorvel tools for boundary scan"); }

}  // namespace UtilC
