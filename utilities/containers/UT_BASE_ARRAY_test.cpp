/*
 * Runs the same checks on UT_DARRAY and UT_BARRAY through Elements, a thin subclass that supplies
 * the storage and opens up the functions under test. Its at() goes through getaddr, which grows
 * the array to the index it is given, so add() simply writes behind the end. Marks take no part in
 * comparisons and so reveal how equal elements are ordered.
 */
#include <gtest/gtest.h>

#include <string>
#include <utility>

#include "foundation/portability/memory/dor_malloc.h"
#include "utilities/containers/UT_BARRAY.h"
#include "utilities/containers/UT_DARRAY.h"

namespace {

// A number with a mark that doesn't count in comparisons.
struct Element {
    int number;
    char mark;
};

int compare(const void* a, const void* b) {
    const int left = static_cast<const Element*>(a)->number, right = static_cast<const Element*>(b)->number;
    return left < right ? -1 : left > right;
}

template <class Array, class Storage>
class Elements : public Array {
public:
    // The base is constructed first and gets the address of storage. An initializer on that member
    // would run afterwards and overwrite what the base had stored there.
    explicit Elements(bool clear = false) : Array(&storage, sizeof(Element), 4, clear) {}
    using Array::a_bsearch, Array::a_makearray, Array::a_resetnum, Array::a_shift, Array::a_sort,
        Array::a_sortadd, Array::intgetindex, Array::testaddr;
    Storage storage;

    Element& at(int index) { return *static_cast<Element*>(this->getaddr(index)); }
    void add(int number, char mark = ' ') { at(this->getCount()) = {number, mark}; }
    std::string text() {
        std::string all;
        for (int i = 0; i < this->getCount(); ++i) all += std::to_string(at(i).number) + at(i).mark;
        return all;
    }
};
using InOnePiece = Elements<UT_DARRAY, void*>;
using InBlocks = Elements<UT_BARRAY, void**>;

template <class Array>
struct GrowingArray : testing::Test {
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }
    Array array_;
};
using Arrays = testing::Types<InOnePiece, InBlocks>;
TYPED_TEST_SUITE(GrowingArray, Arrays);

TYPED_TEST(GrowingArray, GrowsToTheIndexThatIsAskedFor) {
    TypeParam cleared(true);
    cleared.at(0).number = cleared.at(23).number = 5;
    EXPECT_EQ(cleared.getCount(), 24);
    for (int i = 1; i < 23; ++i) EXPECT_EQ(cleared.at(i).number, 0);
    cleared.reserve(1000);
    EXPECT_EQ(cleared.getCount(), 24);
    // Shrinks to one element, so that asking for 23 below grows the array again; the 5 that was
    // there has to be cleared.
    cleared.a_resetnum(1);
    EXPECT_EQ(cleared.at(0).number, 5);
    EXPECT_EQ(cleared.at(23).number, 0);
}

TYPED_TEST(GrowingArray, SortsAndKeepsTheOrderOfEqualElements) {
    auto& array = this->array_;
    array.a_sort(compare, 0, -1);
    for (const char mark : {'a', 'b'}) {
        for (const int number : {3, 1, 2}) array.add(number, mark);
    }
    // Elements 1 to 3 are 1a2a3b, already in order, so nothing moves. Taking in 3a before them or
    // 1b behind them would change the text.
    array.a_sort(compare, 1, 3);
    EXPECT_EQ(array.text(), "3a1a2a3b1b2b");
    array.a_sort(compare, 0, -1);
    EXPECT_EQ(array.text(), "1a1b2a2b3a3b");
    // This calls whatever pair it gets out of order, so no arrangement can pass the check of the
    // result.
    const auto contradictory = [](const void*, const void*) { return 1; };
    EXPECT_EXIT(array.a_sort(contradictory, 0, -1), testing::ExitedWithCode(19), "Sort produced an unsorted");
}

TYPED_TEST(GrowingArray, FindsAndAddsInOrder) {
    auto& array = this->array_;
    Element key{2, 'x'};
    EXPECT_EQ(array.a_bsearch(&key, compare), -1);
    for (const int number : {2, 1, 3, 2, 4, 0}) {
        key.number = number;
        array.a_sortadd(&key, compare);
        key.mark++;
    }
    // The marks run from x to } in the order of adding. The later 2{ stands before 2x, so a new
    // element goes in front of its equals, and the search finds index 2, the first of them.
    EXPECT_EQ(array.text(), "0}1y2{2x3z4|");
    key.number = 2;
    EXPECT_EQ(array.a_bsearch(&key, compare), 2);
    key.number = 5;
    EXPECT_EQ(array.a_bsearch(&key, compare), -1);
    // The key lies in the array itself, so adding must cope with its moving. Afterwards 4s stand
    // at 5 to 25, and two of them make 8.
    for (int i = 0; i < 20; ++i) array.a_sortadd(array.getaddr(array.getCount() - 1), compare);
    EXPECT_EQ(array.at(25).number + array.at(5).number, 8);
}

TYPED_TEST(GrowingArray, OpensAndClosesGaps) {
    auto& array = this->array_;
    for (int i = 0; i < 9; ++i) array.add(i);
    // Direction 1 opens a gap at the index, direction 0 takes out the element before it. So 7
    // comes in between 1 and 2, then the 0 in front and the 8 at the end go.
    array.a_shift(2, 1);
    array.at(2).number = 7;
    array.a_shift(1, 0);
    array.a_shift(9, 0);
    EXPECT_EQ(array.text(), "1 7 2 3 4 5 6 7 ");
    // With 8 elements these have nothing to take out or lie too far outside, and change nothing.
    // Index 8 with direction 1 still works and adds one at the end.
    for (const auto& [index, direction] : {std::pair(0, 0), {9, 0}, {9, 1}, {-1, 1}}) {
        array.a_shift(index, direction);
    }
    EXPECT_EQ(array.getCount(), 8);
    array.a_shift(8, 1);
    EXPECT_EQ(array.getCount(), 9);
}

TYPED_TEST(GrowingArray, KnowsWhereElementsLie) {
    auto& array = this->array_;
    EXPECT_EQ(array.a_makearray(), nullptr);
    for (int i = 0; i < 12; ++i) array.add(i);
    EXPECT_EQ(array.intgetindex(array.getaddr(11)), 11);
    Element outside;
    EXPECT_EQ(array.intgetindex(&outside), -1);
    auto* const copy = static_cast<Element*>(array.a_makearray());
    EXPECT_EQ(copy[11].number, 11);
    dor_free(copy);
    // Unlike getaddr, testaddr doesn't grow the array: 12 is one behind the last index.
    EXPECT_EXIT(array.testaddr(12), testing::ExitedWithCode(19), "Element out of range. Use expand.");
    EXPECT_EXIT(array.getaddr(-1), testing::ExitedWithCode(19), "Bad (expand )?index.");
}

}  // namespace
