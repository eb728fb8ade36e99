#include "utilities/memory/UT_SM_MNGR.h"

#include <algorithm>
#include <cstdio>
#include <new>
#include <utility>

#include "foundation/portability/memory/dor_malloc.h"
#include "utilities/detail/PoolSwitches.h"

namespace {

// Of blocks and chunks: room for a Link.
constexpr std::size_t kStep = 8;
constexpr int kUsualBlockSize = 4000;

std::size_t rounded(int elementSize) {
    return (static_cast<std::size_t>(std::max(elementSize, 1)) + kStep - 1) / kStep * kStep;
}

std::size_t chunkSize(std::size_t elementSize, int blockSize) {
    const int size = blockSize == -1 ? kUsualBlockSize : std::max(blockSize, 0);
    return kStep + std::max<std::size_t>(size / elementSize, 1) * elementSize;
}

const char* word(bool flag) { return flag ? "TRUE" : "FALSE"; }

}  // namespace

UT_SM_SMALLMEM_IMP::UT_SM_SMALLMEM_IMP(int elementSize, bool release, bool releaseWhenEmpty, const char* name,
                                       int blockSize)
    : name_(name ? name : "SMEM:" + std::to_string(elementSize)),
      elementSize_(rounded(elementSize)),
      chunkSize_(chunkSize(elementSize_, blockSize)),
      release_(release),
      releaseWhenEmpty_(release && releaseWhenEmpty) {
    UT_SM_MNGR::getmemmngr().addactivehandler(this);
}

UT_SM_SMALLMEM_IMP::~UT_SM_SMALLMEM_IMP() {
    if (PoolSwitches::get().statistics) printstats();
    UT_SM_MNGR::getmemmngr().remactivehandler(this);
    freeChunks();
}

void* UT_SM_SMALLMEM_IMP::getmem() {
    if (!PoolSwitches::get().smallBlocks) return dor_malloc(elementSize_);
    const std::lock_guard guard(lock_);
    if (!free_) addChunk();
    ++active_;
    return pop(free_);
}

void UT_SM_SMALLMEM_IMP::relmem(void* block) {
    if (!block) return;
    if (!PoolSwitches::get().smallBlocks) return dor_free(block);
    const std::lock_guard guard(lock_);
    push(free_, block);
    if (--active_ > 0 || !releaseWhenEmpty_) return;
    if (PoolSwitches::get().statistics) print();
    freeChunks();
}

void UT_SM_SMALLMEM_IMP::releasememory(bool onlyWhenUnused) {
    const std::lock_guard guard(lock_);
    if (release_ && !(onlyWhenUnused && active_ > 0)) freeChunks();
}

void UT_SM_SMALLMEM_IMP::push(Link*& list, void* memory) { list = new (memory) Link{list}; }

void* UT_SM_SMALLMEM_IMP::pop(Link*& list) { return std::exchange(list, list->next); }

void UT_SM_SMALLMEM_IMP::addChunk() {
    char* const chunk = static_cast<char*>(dor_malloc(chunkSize_));
    push(chunks_, chunk);
    for (std::size_t i = kStep; i < chunkSize_; i += elementSize_) push(free_, chunk + i);
}

void UT_SM_SMALLMEM_IMP::freeChunks() {
    while (chunks_) dor_free(pop(chunks_));
    free_ = nullptr;
    active_ = 0;
}

void UT_SM_SMALLMEM_IMP::printstats() const {
    const std::lock_guard guard(lock_);
    print();
}

void UT_SM_SMALLMEM_IMP::print() const {
    std::size_t free = 0;
    for (const Link* block = free_; block; block = block->next) ++free;
    const std::size_t total = (active_ + free) * elementSize_;
    if (total == 0) {
        std::fprintf(stderr, "SMEM %-20s  (EMPTY)\n", name_.c_str());
    } else {
        std::fprintf(stderr, "SMEM %-20s  (SZ:%zu BLK:%zu ACT:%zu FREE:%zu TOTM:%zu) (REL:%s  RELZ:%s)\n",
                     name_.c_str(), elementSize_, chunkSize_, active_, free, total, word(release_),
                     word(releaseWhenEmpty_));
    }
}

UT_SM_MNGR& UT_SM_MNGR::getmemmngr() {
    static UT_SM_MNGR* const manager = new UT_SM_MNGR;
    return *manager;
}

UT_SM_SMALLMEM_IMP& UT_SM_MNGR::getmemhandler(int size) {
    const std::lock_guard guard(lock_);
    const int elementSize = static_cast<int>(rounded(size));
    const std::string name = "SMMEMMGR:" + std::to_string(elementSize);
    return shared_.try_emplace(elementSize, elementSize, false, false, name.c_str(), -1).first->second;
}

void UT_SM_MNGR::addactivehandler(const UT_SM_SMALLMEM_IMP* pool) {
    const std::lock_guard guard(lock_);
    pools_.insert(pool);
}

void UT_SM_MNGR::remactivehandler(const UT_SM_SMALLMEM_IMP* pool) {
    const std::lock_guard guard(lock_);
    pools_.erase(pool);
}

void UT_SM_MNGR::incnumimps() {
    const std::lock_guard guard(lock_);
    ++clients_;
}

void UT_SM_MNGR::decnumimps() {
    const std::lock_guard guard(lock_);
    if (--clients_ == 0 && PoolSwitches::get().statistics) printstats();
}

void UT_SM_MNGR::printstats() const {
    const std::lock_guard guard(lock_);
    for (const auto* pool : pools_) pool->printstats();
}
