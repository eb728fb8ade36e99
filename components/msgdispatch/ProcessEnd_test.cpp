/*
 * Runs three functions that note their digit, one of which removes and re-adds another: the
 * re-added one misses the current run and leads the next, 32 then 132.
 */
#include "components/msgdispatch/ProcessEnd.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string ran;
ProcessEnd* running;

void first() { ran += '1'; }
void second() { ran += '2'; }
void third() {
    ran += '3';
    running->remove(first);
    running->add(first);
}

TEST(ProcessEnd, RunsWhatIsLeftFromTheLastOneToTheFirst) {
    ProcessEnd end;
    running = &end;
    end.remove(&ProcessEnd::endProcess);
    for (const auto function : {first, second, third}) end.add(function);
    end.run();
    EXPECT_EQ(ran, "32");
    end.run();
    EXPECT_EQ(ran, "32132");
}

}  // namespace
