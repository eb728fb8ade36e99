/*
 * Ties each Name to a counted record in the name cache. Construction and copying take a reference,
 * and destruction gives it back unless the Name is empty or was moved from.
 */
#include "tools/netlist/database/objects/Name.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "tools/netlist/database/RN_ENVIRONMENT.h"
#include "utilities/text/UT_NCH_CACHE.h"

namespace netlist {

Name::Name(const char* text) {
    if (!rn_env || !rn_env->get_namecache()) {
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "RNL environment has not been initialized.\n");
    }
    record_ = rn_env->get_namecache()->add(text, 1);
}

Name::Name(const Name& other) : record_(other.record_) {
    if (record_) record_->add_refs(1);
}

Name::~Name() {
    if (record_) record_->delete_refs(1);
}

const char* Name::text() const { return record_ ? record_->get_name() : nullptr; }

void Name::mark() const {
    // Marks are counted apart from references, so a mark doesn't keep the text in use.
    if (record_) ++record_->mcnt;
}

}  // namespace netlist
