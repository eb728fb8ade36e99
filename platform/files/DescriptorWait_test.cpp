/*
 * Waits on both ends of a silent pipe and on the reading end of one that has ended, and expects an
 * answer for what is ready.
 */
#include "platform/files/DescriptorWait.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace platform {
namespace {

TEST(DescriptorWait, TellsWhatIsReady) {
    int silent[2], ended[2];
    ASSERT_EQ(::pipe(silent), 0);
    ASSERT_EQ(::pipe(ended), 0);
    ::close(ended[1]);
    // Nobody can write to ended any more: poll() reports that as POLLHUP, which counts as
    // readable.
    WaitingDescriptor files[] = {{silent[0], true, false}, {silent[1], false, true}, {ended[0], true, false}};
    waitForDescriptors(files, kNoTimeout);
    EXPECT_FALSE(files[0].in);
    EXPECT_TRUE(files[1].out);
    EXPECT_TRUE(files[2].in);

    WaitingDescriptor nothing[] = {{silent[0], true, false}};
    waitForDescriptors(nothing, std::chrono::milliseconds(1));
    EXPECT_FALSE(nothing[0].in);
    for (const int file : {silent[0], silent[1], ended[0]}) ::close(file);
}

}  // namespace
}  // namespace platform
