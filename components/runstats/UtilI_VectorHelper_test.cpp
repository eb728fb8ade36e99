/*
 * Checks that an iterator stays usable when the text under it is removed and when the list is let
 * go before it, and what both print.
 */
#include "components/runstats/UtilI_VectorHelper.h"

#include <gtest/gtest.h>

namespace {

using List = CommonI::RefCountPtr<UtilI::IStringContainer>;

List listOf(std::initializer_list<const char*> texts) {
    const List list = List::Adopt(new UtilI::VectorHelper);
    for (const char* text : texts) list->Append(text);
    return list;
}

std::string currentOf(const UtilI::IStringContainer::Iterator& iterator) {
    // The start value shows whether Current() has written: at the end the text must come back
    // empty, not as "none".
    Port::StringBase<char> text = "none";
    iterator->Current(text);
    return std::string(text);
}

TEST(StringList, LosesATextUnderItsIterator) {
    UtilI::IStringContainer::Iterator iterator;
    {
        // The list goes out of scope with this block, and from then on the iterator alone holds
        // it.
        const List list = listOf({"a", "b", "c"});
        list->NewIterator(iterator);
        EXPECT_TRUE(iterator->Next());
        EXPECT_TRUE(list->Remove(iterator));
        // The index is still 1, where "c" has moved up into the place of "b".
        EXPECT_EQ(currentOf(iterator), "c");
        EXPECT_EQ(list->Count(), 2u);
        EXPECT_FALSE(listOf({"a", "b"})->Remove(iterator)) << "it is over another list";
        EXPECT_TRUE(list->Remove({}));
    }
    EXPECT_EQ(currentOf(iterator), "c") << "the iterator keeps the list";
    // The step from "c" to the end still succeeds; the one after it has nowhere to go.
    EXPECT_TRUE(iterator->Next());
    EXPECT_FALSE(iterator->Next());
    EXPECT_EQ(currentOf(iterator), "");
    EXPECT_TRUE(iterator->First());
    testing::internal::CaptureStdout();
    iterator->Dump();
    listOf({"x"})->Dump();
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "VectorIteratorHelper: Current item is \"a\"\nVectorHelper of 1 texts\n element[0] == x\n");
}

}  // namespace
