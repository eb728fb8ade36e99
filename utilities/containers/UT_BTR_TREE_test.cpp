/*
 * Checks the tree through its public methods, with texts that serve as both key and data. Exact
 * shapes are compared for small trees, since a traversal with the node first, together with the
 * sorted order, determines a shape. For large trees a random run is compared with a std::set, and
 * the balance is worked out anew from the output of dump(). The remaining tests cover the store
 * operations, ownership, the missing comparison and the messages.
 */
#include "utilities/containers/UT_BTR_TREE.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <random>
#include <set>
#include <sstream>
#include <string>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"
#include "tests/support/TestMessages.h"

namespace {

// The data are texts that are their own keys.
int compareText(void* data, const char* key) { return std::string(key).compare(static_cast<char*>(data)); }

// The set is static and its nodes do not move, so the pointers stay valid for the whole run, and
// equal texts share one pointer.
void* dataOf(const std::string& text) {
    static std::set<std::string> texts;
    return const_cast<char*>(texts.insert(text).first->c_str());
}

struct Texts : UT_BTR_TREE {
    Texts() : UT_BTR_TREE(compareText) {}
    explicit Texts(const std::string& letters) : Texts() {
        for (const char letter : letters) put({letter});
    }
    void put(const std::string& text) {
        void** const slot = add(text.c_str());
        // A known key keeps its data; only a new place is filled.
        if (!*slot) *slot = dataOf(text);
    }
    std::string in(TRAV_TYPE order) const {
        std::string all;
        // It captures nothing, so that it converts to the plain function pointer that traverse()
        // takes; the string travels as the argument.
        const auto append = [](void** slot, void* argument) {
            *static_cast<std::string*>(argument) += static_cast<char*>(*slot);
        };
        traverse(append, &all, order);
        return all;
    }
};

TEST(BalancedTree, TakesTheShapeThatStoredFilesShow) {
    // The shape lists each node before its left and right side. For example, c, a, b needs a
    // double rotation and gives b over a and c, while a to g without d shows that the largest
    // smaller key, c, moves up.
    const struct {
        const char *added, *removed, *shape;
    } cases[] = {
        {"abcdefg", "", "dbacfeg"}, {"abcdefg", "d", "cbafeg"}, {"cab", "", "bac"},
        {"acb", "", "bac"},         {"dbeac", "e", "badc"},     {"bdace", "a", "dbce"},
        {"cbda", "d", "bac"},       {"dbfaceg", "gf", "dbace"}, {"cadb", "d", "bac"},
    };
    for (const auto& [added, removed, shape] : cases) {
        Texts tree(added);
        for (const char* letter = removed; *letter; ++letter) tree.remove(std::string(1, *letter).c_str());
        EXPECT_EQ(tree.in(UT_BTR_TREE::NodeLeftRight), shape) << added << " without " << removed;
    }
}

TEST(BalancedTree, IsTraversedInSixOrders) {
    const Texts tree("bac");
    // The last order, 6, lies beyond the enumeration and has to visit nothing.
    const char* const expected[] = {"abc", "acb", "cba", "cab", "bac", "bca", ""};
    for (int order = 0; order < 7; ++order) {
        EXPECT_EQ(tree.in(static_cast<UT_BTR_TREE::TRAV_TYPE>(order)), expected[order]) << order;
    }
}

// What dump() tells of each node, from left to right.
struct Shown {
    int depth;
    std::string higher;
};

// The height of the nodes from `first` on, after a check that its sides are as dump() says.
int heightOf(std::vector<Shown>::const_iterator first, std::vector<Shown>::const_iterator last) {
    if (first == last) return 0;
    // In ascending order a subtree is one unbroken range, and its top is the only node of least
    // depth. Depths 2, 1, 3, 2 have the second node on top, with height 1 on its left and 2 on its
    // right, so dump() must have said RIGHT.
    const auto top = std::min_element(first, last, [](auto& a, auto& b) { return a.depth < b.depth; });
    const int left = heightOf(first, top), right = heightOf(top + 1, last);
    EXPECT_EQ(top->higher, left == right ? "EQUAL" : left == right + 1 ? "LEFT" : "RIGHT");
    EXPECT_LE(std::abs(left - right), 1);
    return std::max(left, right) + 1;
}

TEST(BalancedTree, StaysBalancedAndComplete) {
    const platform::TestFolder folder;
    Texts tree;
    std::set<std::string> expected;
    // The default seed makes each run take the same steps.
    std::mt19937 random;
    for (int i = 0; i < 3000; ++i) {
        const std::string key = std::to_string(random() % 500);
        // Two of three steps add a key in the first thousand and one of three in the second. In
        // the last thousand none does, as a remainder of at most 2 is not above 2, so the tree
        // shrinks.
        if (random() % 3 > static_cast<unsigned>(i) / 1000) {
            tree.put(key);
            expected.insert(key);
        } else {
            EXPECT_EQ(tree.remove(key.c_str()) != nullptr, expected.erase(key) == 1);
        }
        if (i % 100 != 0) continue;
        ASSERT_EQ(tree.get_count(), expected.size());
        Port::Stream* const out = Port::File::open(folder / "dump", Port::Stream::Write, true);
        tree.dump(
            *out, [](Port::Stream& out, void* data) { out << static_cast<char*>(data); }, 1);
        Port::File::close(out);
        std::istringstream dump(folder.read("dump"));
        std::vector<Shown> nodes;
        // A line reads like "17      depth = 2, balance = LEFT". The condition takes the key,
        // "depth" and "="; the body takes the number, then the comma, "balance" and "=", and at
        // last the side.
        for (std::string key, word; dump >> key >> word >> word;) {
            Shown& node = nodes.emplace_back();
            dump >> node.depth >> word >> word >> word >> node.higher;
            EXPECT_TRUE(expected.contains(key));
        }
        ASSERT_EQ(nodes.size(), expected.size());
        heightOf(nodes.begin(), nodes.end());
    }
}

TEST(BalancedTree, StoresByKey) {
    Texts tree;
    // Equal texts at different addresses, so that comparing pointers shows which of the two is
    // stored.
    char a[] = "a", other[] = "a";
    for (void* const found : {tree.remove("a"), tree.s_find(a), static_cast<void*>(tree.find("a")),
                              static_cast<void*>(tree.find(nullptr)), static_cast<void*>(tree.add(nullptr)),
                              tree.remove(nullptr), static_cast<void*>(tree.get_root())}) {
        EXPECT_EQ(found, nullptr);
    }
    EXPECT_TRUE(tree.s_add(a, nullptr));
    EXPECT_EQ(*tree.get_root(), a);
    EXPECT_TRUE(tree.s_add(a, other));
    EXPECT_EQ(tree.get_count(), 1u);
    EXPECT_EQ(tree.s_remove(a), other);
    EXPECT_EQ(tree.get_count(), 0u);
}

TEST(BalancedTree, HandsOutItsDataWhenFlushed) {
    struct Owner : UT_BTR_TREE {
        Owner() : UT_BTR_TREE(true) {}
        int comp_func(void* data, const char* key) override { return compareText(data, key); }
        void del_func(void* data) override { freed += static_cast<char*>(data); }
        std::string freed;
    } tree;
    for (const char* key : {"b", "a", "c"}) *tree.add(key) = dataOf(key);
    tree.flush(nullptr);
    // Both sides of a node come before the node itself, so b on top is handed over last.
    EXPECT_EQ(tree.freed, "acb");
    EXPECT_EQ(tree.get_count(), 0u);
    char text[] = "d";
    *tree.add("d") = text;
    // The given function takes the place of del_func(), although the tree is an owner.
    tree.flush([](void** slot, void*) { *static_cast<char*>(*slot) = 'D'; });
    EXPECT_STREQ(text, "D");
    // This tree has neither a function nor an override. The first add() has nothing to compare
    // with and succeeds; the second one ends the process.
    const auto compareWithNothing = [] {
        UT_BTR_TREE tree;
        *tree.add("a") = &tree;
        tree.add("b");
    };
    EXPECT_EXIT(compareWithNothing(), testing::ExitedWithCode(3), "must be defined in the derived class");
}

TEST(BalancedTree, ShowsItself) {
    const Port::TestMessages messages;
    Texts("ab").dump(nullptr, true);
    EXPECT_NE(messages.text().find("   Data = 0x"), std::string::npos);
    // Of a and b, a is on top with b on its right, hence RIGHT at depth 1 and EQUAL at depth 2.
    EXPECT_NE(messages.text().find("      depth = 1, balance = RIGHT\n   Data = "), std::string::npos);
    EXPECT_TRUE(messages.text().ends_with("      depth = 2, balance = EQUAL\n"));
}

}  // namespace
