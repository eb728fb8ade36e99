/*
 * Checks that a name belongs to the first resource put under it until it is erased, and that
 * threads can use the names at the same time. The names are shared by the whole process, so each
 * test takes its own away again.
 */
#include "utilities/containers/Util_SharedResourceMgr.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>
#include <vector>

namespace Util::Details {
namespace {

TEST(SharedResources, BelongToTheFirstOfAName) {
    int a, b;
    SharedResourceMgr::insert("device", &a);
    SharedResourceMgr::insert("device", &b);
    EXPECT_EQ(SharedResourceMgr::find("device"), &a);
    // Upper and lower case make different names.
    EXPECT_EQ(SharedResourceMgr::find("Device"), nullptr);
    SharedResourceMgr::erase("device");
    EXPECT_EQ(SharedResourceMgr::find("device"), nullptr);
    SharedResourceMgr::insert("device", &b);
    EXPECT_EQ(SharedResourceMgr::find("device"), &b);
    SharedResourceMgr::destroy();
    EXPECT_EQ(SharedResourceMgr::find("device"), nullptr);
}

TEST(SharedResources, ServeManyThreads) {
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([i] {
            for (int round = 0; round < 1000; ++round) {
                // Names such as "2.17" belong to one thread alone, so no other can take or erase
                // them.
                const std::string name = std::to_string(i) + '.' + std::to_string(round);
                int resource;
                SharedResourceMgr::insert(name, &resource);
                EXPECT_EQ(SharedResourceMgr::find(name), &resource);
                // Erased before `resource` goes out of scope, or the name would lead to a dead
                // variable.
                SharedResourceMgr::erase(name);
            }
        });
    }
    for (auto& thread : threads) thread.join();
}

}  // namespace
}  // namespace Util::Details
