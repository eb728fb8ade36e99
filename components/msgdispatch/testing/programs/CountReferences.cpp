#include <cstdio>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"

namespace {

using Count = CommonI::TRefCountHelper<CommonI::TComponent<UtilI::IMessageDispatcher>>;

// Stands before the start-up objects of the program, so it ends after them.
struct Witness {
    const Count* references = nullptr;
    ~Witness() { std::printf("%u at the end\n", references->GetCount()); }
} witness;

}  // namespace

#include "foundation/portability/Port_StartUp.h"

// Says whether there is one dispatcher for all, and at the very end how many references are left: the one
// that the dispatcher keeps to itself, for threads that may still be using it.
int main() {
    const auto installed = Port_MsgDispatcher::installed();
    const auto created = CitP::Factory::CreateInstanceRef(UtilI::IMessageDispatcher::ClassId);
    witness.references = static_cast<const Count*>(installed.query<CommonI::IRefCount>().get());
    std::printf("%s\n",
                created.query<UtilI::IMessageDispatcher>().get() == installed.get() ? "one" : "several");
}
