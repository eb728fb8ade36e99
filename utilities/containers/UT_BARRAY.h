#pragma once

#include "utilities/containers/UT_BASE_ARRAY.h"

// A growing array whose elements lie in blocks of `growth` elements and never move; see UT_BASE_ARRAY.
class DORVEL_API UT_BARRAY : public UT_BASE_ARRAY {
public:
    // `*table` points at the pointers to the blocks from now until the array is gone.
    UT_BARRAY(void*** table, int elementSize, int growth, unsigned char clear);
    ~UT_BARRAY() override;

    void* getaddr(int index) override;

protected:
    int intgetindex(const void* address) const override;
    void makeRoom(std::size_t count) override;
    void move(int from, int to, int count) override;

private:
    void*** table_;
    std::size_t blocks_ = 0;
    std::size_t tableSize_ = 0;
};
