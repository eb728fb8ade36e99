/*
 * Runs the same checks on both kinds of list, with letters as elements so that the contents of a
 * list read as text. The totals cover all lists of a kind, so tests compare them with a value
 * taken before. Separate tests follow for typed lists, for a derived class with more members and
 * for the largest count of the small kind.
 */
#include "utilities/containers/UT_BLIST.h"

#include <gtest/gtest.h>

#include <list>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#include "tests/support/TestMessages.h"

namespace {

template <class TheList>
struct ListOfBlocks : testing::Test {
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }
    using List = TheList;
    using Iterator = BlockListIterator<List>;

    // Elements are characters of kLetters.
    static constexpr char kLetters[] = "abcdefghijklmnopqrstuvwxyz";
    // An element is the address of its letter in kLetters, so equal letters are equal pointers and
    // rest() can read them back.
    static void* element(char letter) { return const_cast<char*>(kLetters) + (letter - 'a'); }
    static void append(List& list, const char* letters) {
        for (; *letters; ++letters) list.l_append(element(*letters));
    }
    static std::string rest(Iterator& iterator) {
        std::string all;
        while (void* const next = iterator.l_next()) all += *static_cast<char*>(next);
        return all;
    }
    // The iterator is gone when this returns, so a clear() afterwards can free the blocks.
    static std::string text(List& list) {
        Iterator iterator(&list);
        return rest(iterator);
    }
};

using Lists = testing::Types<UT_BLIST, UT_BLISTS>;
TYPED_TEST_SUITE(ListOfBlocks, Lists);

TYPED_TEST(ListOfBlocks, KeepsElementsInOrder) {
    TypeParam list(5);
    const unsigned before = list.get_total_mem();
    this->append(list, "abcdef");
    list.l_append(nullptr);
    EXPECT_EQ(list.get_count(), 6u);
    // Six elements in blocks of five take two blocks, each with a link and five slots of 8 bytes.
    // The list itself is not made with new and doesn't count.
    EXPECT_EQ(list.get_total_mem() - before, 2u * 48);
    EXPECT_TRUE(list.l_remove(this->element('f')));
    EXPECT_TRUE(list.l_remove(this->element('b')));
    EXPECT_FALSE(list.l_remove(this->element('b')));
    EXPECT_FALSE(list.l_remove(nullptr));
    this->append(list, "gaa");
    // The gap of b stays, while g and both a go into the second block, which was empty after f had
    // left. So the order holds and no block is added.
    EXPECT_EQ(this->text(list), "acdegaa");
    EXPECT_EQ(list.get_total_mem() - before, 2u * 48);
    EXPECT_TRUE(list.l_remove(this->element('a')));
    EXPECT_EQ(this->text(list), "cdegaa");
    EXPECT_TRUE(list.l_find(this->element('a')));
    EXPECT_FALSE(list.l_find(this->element('b')));
    list.clear();
    EXPECT_EQ(list.get_total_mem(), before);
    this->append(list, "x");
    EXPECT_EQ(this->text(list), "x");
}

TYPED_TEST(ListOfBlocks, GoesOnWithWhatIsAppendedLater) {
    TypeParam list(2);
    typename TestFixture::Iterator early(&list);
    this->append(list, "abcd");
    // On an empty list the iterator got no block to stand on, so it sees nothing until reset().
    EXPECT_EQ(this->rest(early), "");
    early.reset();
    EXPECT_EQ(early.l_next(), this->element('a'));
    for (const char letter : {'c', 'd'}) list.l_remove(this->element(letter));
    // Looking for more after b moves the iterator to the second block, now empty. There it waits,
    // and e and f fill that block before g opens a third.
    EXPECT_EQ(this->rest(early), "b");
    this->append(list, "efg");
    EXPECT_EQ(this->rest(early), "efg");
    // Keeps the blocks because `early` stands on one of them.
    list.clear();
    EXPECT_EQ(this->rest(early), "");
    this->append(list, "hij");
    EXPECT_EQ(this->text(list), "hij");
}

TYPED_TEST(ListOfBlocks, KnowsWhatAllListsTake) {
    using Iterator = typename TestFixture::Iterator;
    const unsigned lists = TypeParam::get_total_count(), memory = TypeParam::get_total_mem();
    {
        const auto list = std::make_unique<TypeParam>(5);
        // Declared after the list and so destroyed before it; the other way round the list would
        // end the process.
        const auto iterator = std::make_unique<Iterator>(list.get());
        EXPECT_EQ(TypeParam::get_total_count(), lists + 1);
        // No blocks yet: 16 bytes are the list, 24 the iterator with two pointers and an index
        // padded to 8.
        EXPECT_EQ(TypeParam::get_total_mem(), memory + 16 + 24);
    }
    std::vector<std::thread> threads;
    // Each thread has lists of its own, so what they share are the pools and the totals, which
    // must come out even.
    for (int i = 0; i < 4; ++i) {
        threads.emplace_back([&] {
            for (int j = 0; j < 500; ++j) {
                const auto list = std::make_unique<TypeParam>(3);
                this->append(*list, "abcde");
                const auto iterator = std::make_unique<Iterator>(list.get());
            }
        });
    }
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(TypeParam::get_total_count(), lists);
    EXPECT_EQ(TypeParam::get_total_mem(), memory);
}

TYPED_TEST(ListOfBlocks, RefusesToLoseTrack) {
    TypeParam list(5);
    const auto destroy = [] {
        auto* const list = new TypeParam(5);
        new typename TestFixture::Iterator(list);
        delete list;
    };
    EXPECT_EXIT(destroy(), testing::ExitedWithCode(19), "Cannot destroy list with iterators.");
    // Iterators can't be copied or moved, so they need a container that never moves its elements.
    std::list<typename TestFixture::Iterator> iterators;
    // Attaches as many as the counter holds, 255 for UT_BLISTS and 65535 for UT_BLIST, so that one
    // more makes it wrap to 0.
    for (unsigned i = 0; i < (sizeof list.get_count() == 2 ? 255 : 65535); ++i) iterators.emplace_back(&list);
    EXPECT_EXIT(iterators.emplace_back(&list), testing::ExitedWithCode(19),
                "Maximum iterator count exceeded.");
    EXPECT_EXIT(list.compress(), testing::ExitedWithCode(19), "Cannot compress lists? with iterators.");
    iterators.clear();
    const Port::TestMessages messages;
    list.compress();
    EXPECT_NE(messages.text().find("List compression not yet implemented."), std::string::npos);
}

TEST(ListOfBlocksOfOneClass, KnowsItsElementsByAnyOfTheirBases) {
    struct Named {
        int name;
    };
    struct Pin {
        int number;
    };
    // Pin lies behind Named here, so its address differs from that of the whole object. The typed
    // functions convert to Pin* before the pointer becomes a void*, so adding and finding agree.
    struct NamedPin : Named, Pin {
    } pin;
    BlockListOf<Pin, UT_BLISTS> pins(5);
    pins.l_append(&pin);
    EXPECT_TRUE(pins.l_find(&pin));
    BlockListIteratorOf<Pin, UT_BLISTS> next(&pins);
    EXPECT_EQ(next.l_next(), &pin);
    EXPECT_EQ(next.l_next(), nullptr);
    EXPECT_TRUE(pins.l_remove(&pin));
}

TEST(ListOfBlocksWithMoreMembers, GetsRoomForThem) {
    struct Named : UT_BLIST {
        Named() : UT_BLIST(4) {}
        std::string name = std::string(100, 'x');
    };
    const unsigned before = UT_BLIST::get_total_mem();
    {
        // Two at once, so that too little room for one would let it overlap the other and spoil a
        // name.
        const auto first = std::make_unique<Named>(), second = std::make_unique<Named>();
        EXPECT_EQ(first->name, second->name);
    }
    EXPECT_EQ(UT_BLIST::get_total_mem(), before);
}

TEST(SmallListOfBlocks, HoldsAsManyElementsAsItCanCount) {
    UT_BLISTS list(255);
    // The same pointer counts anew each time. 257 blocks of 255 slots hold exactly 65535.
    for (int i = 0; i < 65535; ++i) list.l_append(&list);
    EXPECT_EXIT(list.l_append(&list), testing::ExitedWithCode(19), "Maximum element count exceeded.");
}

}  // namespace
