#include "utilities/memory/UT_SM_SMALLMEM.h"

#include <cstdio>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "utilities/detail/PoolSwitches.h"
#include "utilities/memory/UT_SM_MNGR.h"

namespace {

UT_SM_SMALLMEM_IMP& sharedPool(int elementSize, const char* clientName) {
    if (elementSize > UT_SM_MNGR::kLargestShared) {
        PORT_MESSAGE("Utilities").issueFatal(-1, "SMALLMEM: elementsize too large.\n");
    }
    if (PoolSwitches::get().statistics) {
        std::fprintf(stderr, "SMEM: Shared %d requested by %s\n", elementSize,
                     clientName ? clientName : "Unknown client");
    }
    return UT_SM_MNGR::getmemmngr().getmemhandler(elementSize);
}

}  // namespace

UT_SM_SMALLMEM ut_stringmem(16, false, "UT_SM_SMALLMEM", -1);

UT_SM_SMALLMEM::UT_SM_SMALLMEM(int elementSize, unsigned char privatePool, const char* clientName,
                               int blockSize)
    : own_(privatePool ? new UT_SM_SMALLMEM_IMP(elementSize, true, false, clientName, blockSize) : nullptr),
      pool_(own_ ? *own_ : sharedPool(elementSize, clientName)) {
    UT_SM_MNGR::getmemmngr().incnumimps();
}

UT_SM_SMALLMEM::UT_SM_SMALLMEM(int elementSize, const char* name, int blockSize)
    : own_(new UT_SM_SMALLMEM_IMP(elementSize, true, true, name, blockSize)), pool_(*own_) {
    UT_SM_MNGR::getmemmngr().incnumimps();
}

UT_SM_SMALLMEM::~UT_SM_SMALLMEM() {
    own_.reset();
    UT_SM_MNGR::getmemmngr().decnumimps();
}

void* UT_SM_SMALLMEM::getmem() { return pool_.getmem(); }
void UT_SM_SMALLMEM::relmem(void* block) { pool_.relmem(block); }
void UT_SM_SMALLMEM::releasememory(bool onlyWhenUnused) { pool_.releasememory(onlyWhenUnused); }
void UT_SM_SMALLMEM::printstats() const { pool_.printstats(); }
void UT_SM_SMALLMEM::printstatsallpools() { UT_SM_MNGR::getmemmngr().printstats(); }
