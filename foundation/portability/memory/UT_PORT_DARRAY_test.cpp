#include "foundation/portability/memory/UT_PORT_DARRAY.h"

#include <gtest/gtest.h>

namespace {

TEST(GrowableArray, GrowsToTheIndexThatIsAskedFor) {
    void* storage;
    UT_PORT_DARRAY array(&storage, sizeof(int), 10, true);
    *static_cast<int*>(array.getaddr(0)) = 5;
    *static_cast<int*>(array.getaddr(1000)) = 6;
    const int* numbers = static_cast<int*>(storage);
    EXPECT_EQ(array.getCount(), 1001);
    EXPECT_EQ(numbers[0], 5);
    EXPECT_EQ(numbers[999], 0);
    array.a_resetnum(0);
    array.a_resetnum(1);
    EXPECT_EQ(static_cast<int*>(storage)[0], 0);
    EXPECT_EXIT(array.getaddr(-1), testing::ExitedWithCode(19), "Bad index.\n");
    EXPECT_EXIT(UT_PORT_DARRAY{array}, testing::ExitedWithCode(1), "Copy constructor not allowed\n");
}

}  // namespace
