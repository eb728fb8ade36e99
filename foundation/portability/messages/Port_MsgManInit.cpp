#include "foundation/portability/messages/Port_MsgManInit.h"

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/detail/ComponentLibrary.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"

namespace {

using Dispatcher = CommonI::RefCountPtr<UtilI::IMessageDispatcher>;

// Start-up objects come and go while libraries are loaded and unloaded, which happens one at a time.
constinit int users = 0;
// The dispatcher's own library holds such objects, too, until the process ends.
constinit int usersThatStay = 0;

Dispatcher& dispatcher() {
    static auto& dispatcher = *new Dispatcher;
    return dispatcher;
}

}  // namespace

Port_MsgManInit::Port_MsgManInit() : counts_(CitP::Factory::Exists()) {
    if (!counts_ || users++ != usersThatStay) return;
    const auto library = CitP::loadComponentLibrary("libMsgRouter", CitP::LibrarySearch::OwnFolderFirst);
    usersThatStay = users - 1;
    dispatcher() = CitP::Factory::CreateInstanceRef(UtilI::IMessageDispatcher::ClassId)
                       .query<UtilI::IMessageDispatcher>();
    if (dispatcher()) {
        dispatcher()->startUp();
        Port_MsgDispatcher::initialize(dispatcher().get());
    } else {
        Port_MsgDispatcher::explainNone(library.loaded ? library.path + " has none" : library.failure);
    }
}

Port_MsgManInit::~Port_MsgManInit() {
    if (!counts_ || --users != usersThatStay || !dispatcher()) return;
    Port_MsgDispatcher::finalize(dispatcher().get());
    dispatcher()->shutDown();
    dispatcher() = Dispatcher();
}
