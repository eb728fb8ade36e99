/*
 * Takes a list of texts through adding, walking, removing and sorting, and checks the order, the
 * cursor and what was freed. Texts finds by content, compares by first letter and notes each freed
 * text in `freed`, while the elements themselves are literals that nobody frees. Its text() walks
 * the whole list and so moves the cursor behind the end, which later steps of the tests build on.
 */
#include "utilities/containers/UT_LIST.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/support/TestMessages.h"

namespace {

// Texts that are compared by their first letter.
class Texts : public UT_LIST {
public:
    // Called here because freedata() no longer reaches this class once the base destructor runs.
    ~Texts() override { freelist(); }
    // The type of `way` also picks the overload of insert() that takes one element.
    bool add(const char* text, bool (UT_LIST::*way)(void*) = &UT_LIST::append) {
        return (this->*way)(pointer(text));
    }
    std::string text() {
        std::string all;
        reset();
        while (void* const element = getnext()) all += static_cast<char*>(element), all += ' ';
        return all;
    }
    static void* pointer(const char* text) { return const_cast<char*>(text); }
    static std::string from(void* element) { return element ? static_cast<char*>(element) : "none"; }

    std::string freed;

protected:
    void freedata(void* element) override { freed += static_cast<char*>(element); }
    // By content, so a key at another address finds its element.
    bool finddata(void* element, void* key) override { return from(element) == from(key); }
    // "a1" and "a2" give 0, which lets a test see whether equal elements keep their order.
    int compdata(void* a, void* b) override { return *static_cast<char*>(a) - *static_cast<char*>(b); }
};

constexpr const char *a = "a", *b = "b", *c = "c", *d = "d";

TEST(ListWithCursor, WalksToItsEnd) {
    Texts list;
    EXPECT_EQ(list.getnext(), nullptr);
    EXPECT_EQ(list.pop(), nullptr);
    EXPECT_EQ(list.popend(), nullptr);
    EXPECT_FALSE(list.append(nullptr));
    for (const char* text : {b, c}) list.add(text);
    list.add(a, &UT_LIST::push);
    EXPECT_EQ(list.text(), "a b c ");
    list.add(d);
    // The walk in text() had ended before d came, so the cursor is behind d too, not on c.
    EXPECT_EQ(list.getnext(), nullptr);
    EXPECT_EQ(list.peeknext(), nullptr);
    list.reset();
    EXPECT_EQ(list.peeknext(), a);
    EXPECT_EQ(Texts::from(list.find(Texts::pointer(std::string("c").c_str()))), "c");
    EXPECT_EQ(list.find(Texts::pointer("x")), nullptr);
    // The failed search left the cursor on c.
    EXPECT_EQ(list.getnext(), d);
    EXPECT_EQ(list.count(), 4);
}

TEST(ListWithCursor, TakesElementsInAnywhere) {
    Texts list;
    EXPECT_TRUE(list.add(b, &UT_LIST::insert));
    // The cursor still stands before the first element, so a lands in front of b.
    EXPECT_TRUE(list.add(a, &UT_LIST::insert));
    EXPECT_FALSE(list.insert(Texts::pointer(d), Texts::pointer(c)));
    EXPECT_TRUE(list.insert(Texts::pointer(b), Texts::pointer(d)));
    EXPECT_EQ(list.text(), "a b d ");
    // text() left the cursor behind the last element.
    EXPECT_FALSE(list.add(c, &UT_LIST::insert));
    list.find(Texts::pointer(b));
    list.add(c, &UT_LIST::insert);
    list.add("e");
    EXPECT_EQ(list.text(), "a b c d e ");
}

TEST(ListWithCursor, MovesOnWhenItsElementGoes) {
    Texts list;
    for (const char* text : {a, b, c, d}) list.add(text);
    EXPECT_FALSE(list.remove());
    list.find(Texts::pointer(b));
    EXPECT_TRUE(list.remove());
    // The cursor moved from b to c when b went, so d is next.
    EXPECT_EQ(list.getnext(), d);
    EXPECT_TRUE(list.rmunowned());
    EXPECT_FALSE(list.remove());
    EXPECT_FALSE(list.remove(Texts::pointer(d)));
    list.add(b);
    EXPECT_EQ(list.popend(), b);
    list.add(d);
    EXPECT_EQ(list.pop(), a);
    EXPECT_EQ(list.text(), "c d ");
    // Only remove() has freed something; d, b and a were taken out unfreed.
    EXPECT_EQ(list.freed, "b");
    list.freelist();
    EXPECT_EQ(list.freed, "bcd");
    list.add(a);
    EXPECT_EQ(list.text(), "a ");
}

TEST(ListWithCursor, SortsAndKeepsTheOrderOfEqualElements) {
    Texts merged, sorted;
    for (const char* text : {"c", "a1", "b", "a2", "d"}) {
        merged.add(text, &UT_LIST::mergesort);
        sorted.add(text);
    }
    sorted.sort();
    sorted.add("e");
    EXPECT_EQ(merged.text(), "a1 a2 b c d ");
    EXPECT_EQ(sorted.text(), "a1 a2 b c d e ");
}

TEST(ListWithCursor, ComparesAndPrintsAddressesByItself) {
    struct Pointers : UT_LIST {
    } list;
    // Two places in one array, so that the order of their addresses is known.
    char elements[2];
    for (const int i : {1, 0}) list.mergesort(&elements[i]);
    EXPECT_EQ(list.getnext(), &elements[0]);
    EXPECT_EQ(list.find(&elements[1]), &elements[1]);
    const Port::TestMessages messages;
    list.printlist(true);
    // The addresses differ from run to run, so only the numbers around them are compared.
    EXPECT_EQ(messages.text().substr(0, 3), "0 \n");
    EXPECT_NE(messages.text().find(" \n1 \n"), std::string::npos);
}

}  // namespace
