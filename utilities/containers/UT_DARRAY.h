#pragma once

#include "utilities/containers/UT_BASE_ARRAY.h"

// A growing array whose elements lie in one piece; see UT_BASE_ARRAY. They move when it grows or shrinks.
class DORVEL_API UT_DARRAY : public UT_BASE_ARRAY {
public:
    // `*storage` points at the first element from now until the array is gone.
    UT_DARRAY(void** storage, int elementSize, int growth, unsigned char clear);
    ~UT_DARRAY() override;

    void* getaddr(int index) override;

protected:
    // Gives memory back when most of it is no longer needed.
    void a_resetnum(int count) override;
    // -1 for an address inside an element.
    int intgetindex(const void* address) const override;
    void makeRoom(std::size_t count) override;
    void move(int from, int to, int count) override;

private:
    char* at(std::size_t index) const { return static_cast<char*>(*storage_) + bytesOf(index); }
    void resize(std::size_t count);

    void** storage_;
    std::size_t capacity_ = 0;
};
