#include "engine/container/StringContainers.h"

#include <gmock/gmock.h>

#include <map>

namespace {

using PelRT::PelContainer;
using ::testing::ElementsAre;
using ::testing::IsEmpty;
using ::testing::Pair;
using Bytes = std::vector<unsigned char>;

Bytes bytesOf(std::string_view text) { return {text.begin(), text.end()}; }

// What a walk finds, in the order of the names.
std::map<std::string, std::string> walk(PEL_CSTR_HASH_MAP map) {
    std::map<std::string, std::string> found;
    const char *key, *value;
    for (PelContainer_hashmapCStr_getFirstPair(map, &key, &value); key;
         PelContainer_hashmapCStr_getNextPair(map, &key, &value)) {
        found[key] = value;
    }
    return found;
}

std::vector<std::string> textsOf(PEL_CSTR_VECTOR vector) {
    std::vector<std::string> found;
    while (const char* text =
               PelContainer_vectorCStr_getCStr(vector, static_cast<std::uint32_t>(found.size()))) {
        found.emplace_back(text);
    }
    return found;
}

class Containers : public testing::Test {
protected:
    ~Containers() override {
        PelContainer_hashmapCStr_delete(map);
        PelContainer_vectorCStr_delete(vector);
    }

    PEL_CSTR_HASH_MAP map = PelContainer_hashmapCStr_new();
    PEL_CSTR_VECTOR vector = PelContainer_vectorCStr_new();
};

TEST_F(Containers, MapsKeepOneTextForEachName) {
    PelContainer_hashmapCStr_setCStr(map, "led", "1");
    PelContainer_hashmapCStr_setCStr(map, "LED", "2");
    PelContainer_hashmapCStr_setCStr(map, "led", "3");
    PelContainer_hashmapCStr_setCStr(map, "gone", PelContainer_hashmapCStr_getCStr(map, "led"));
    PelContainer_hashmapCStr_setCStr(map, "nothing", nullptr);
    PelContainer_hashmapCStr_setCStr(map, nullptr, "nothing");
    EXPECT_EQ(PelContainer_hashmapCStr_size(map), 3u);
    PelContainer_hashmapCStr_erase(map, "gone");
    PelContainer_hashmapCStr_erase(map, "unknown");
    PelContainer_hashmapCStr_erase(map, nullptr);
    EXPECT_THAT(walk(map), ElementsAre(Pair("LED", "2"), Pair("led", "3")));
    EXPECT_EQ(PelContainer_hashmapCStr_getCStr(map, "gone"), nullptr);
    EXPECT_EQ(PelContainer_hashmapCStr_getCStr(map, nullptr), nullptr);
    PelContainer_hashmapCStr_clear(map);
    EXPECT_THAT(walk(map), IsEmpty());
}

TEST_F(Containers, ChangesEndAWalk) {
    void (*const changes[])(PEL_CSTR_HASH_MAP&) = {
        [](auto& m) { PelContainer_hashmapCStr_setCStr(m, "c", "3"); },
        [](auto& m) { PelContainer_hashmapCStr_erase(m, "a"); },
        [](auto& m) { PelContainer_hashmapCStr_clear(m); },
        [](auto& m) { PelContainer::streamDataToCstrHashMap(&m, bytesOf("a")); },
    };
    for (const auto change : changes) {
        PelContainer_hashmapCStr_setCStr(map, "a", "1");
        PelContainer_hashmapCStr_setCStr(map, "b", "2");
        const char *key, *value;
        PelContainer_hashmapCStr_getFirstPair(map, &key, &value);
        ASSERT_NE(key, nullptr);
        change(map);
        PelContainer_hashmapCStr_getNextPair(map, &key, &value);
        EXPECT_EQ(key, nullptr);
        EXPECT_EQ(value, nullptr);
    }
}

TEST_F(Containers, VectorsGrowAndCloseUp) {
    PelContainer_vectorCStr_setCStr(vector, 3, "d");
    EXPECT_THAT(textsOf(vector), ElementsAre("", "", "", "d"));
    PelContainer_vectorCStr_setCStr(vector, 0, "a");
    PelContainer_vectorCStr_setCStr(vector, 40, PelContainer_vectorCStr_getCStr(vector, 3));
    EXPECT_STREQ(PelContainer_vectorCStr_getCStr(vector, 40), "d");
    for (int i = 0; i < 37; ++i) PelContainer_vectorCStr_erase(vector, 4);
    PelContainer_vectorCStr_erase(vector, 1);
    PelContainer_vectorCStr_erase(vector, 5);
    PelContainer_vectorCStr_appendCStr(vector, nullptr);
    EXPECT_THAT(textsOf(vector), ElementsAre("a", "", "d", ""));
    PelContainer_vectorCStr_clear(vector);
    EXPECT_EQ(PelContainer_vectorCStr_size(vector), 0u);
}

TEST_F(Containers, AreCopied) {
    PelContainer_hashmapCStr_setCStr(map, "a", "1");
    PelContainer_vectorCStr_appendCStr(vector, "x");
    PEL_CSTR_HASH_MAP otherMap = PelContainer_hashmapCStr_copyConstructor(map);
    PEL_CSTR_VECTOR otherVector = PelContainer_vectorCStr_copyConstructor(vector);
    PelContainer_hashmapCStr_setCStr(map, "a", "2");
    PelContainer_vectorCStr_appendCStr(vector, "y");
    EXPECT_THAT(walk(otherMap), ElementsAre(Pair("a", "1")));
    EXPECT_THAT(textsOf(otherVector), ElementsAre("x"));

    otherMap = PelContainer_hashmapCStr_copyAssign(otherMap, map);
    otherVector = PelContainer_vectorCStr_copyAssign(otherVector, vector);
    EXPECT_THAT(walk(otherMap), ElementsAre(Pair("a", "2")));
    EXPECT_THAT(textsOf(otherVector), ElementsAre("x", "y"));
    EXPECT_EQ(PelContainer_hashmapCStr_copyAssign(map, map).container, map.container);
    EXPECT_EQ(PelContainer_vectorCStr_copyAssign(vector, vector).container, vector.container);
    PelContainer_hashmapCStr_delete(otherMap);
    PelContainer_vectorCStr_delete(otherVector);
}

TEST_F(Containers, TravelAsBytes) {
    Bytes bytes = bytesOf("old");
    PelContainer_hashmapCStr_setCStr(map, "bb", "22");
    PelContainer::cstrHashMapToStreamData(&map, bytes);
    EXPECT_EQ(bytes, bytesOf(std::string_view("bb\00022\0", 6)));
    PelContainer_hashmapCStr_setCStr(map, "a", "1");
    PelContainer::cstrHashMapToStreamData(&map, bytes);
    EXPECT_EQ(bytes.size(), 10u);
    PelContainer_hashmapCStr_setCStr(map, "old", "");
    PelContainer::streamDataToCstrHashMap(&map, bytes);
    EXPECT_THAT(walk(map), ElementsAre(Pair("a", "1"), Pair("bb", "22")));

    for (const char* const text : {"x", "", "yz"}) PelContainer_vectorCStr_appendCStr(vector, text);
    PelContainer::cstrVectorToStreamData(&vector, bytes);
    EXPECT_EQ(bytes, bytesOf(std::string_view("x\0\0yz\0", 6)));
    PelContainer::streamDataToCstrVector(&vector, bytes);
    EXPECT_THAT(textsOf(vector), ElementsAre("x", "", "yz"));
}

TEST_F(Containers, TakeBytesOfAnyKind) {
    const struct {
        std::string_view bytes;
        std::map<std::string, std::string> map;
        std::vector<std::string> vector;
    } cases[] = {
        {{"", 0}, {}, {}},
        {{"\0", 1}, {{"", ""}}, {""}},
        {{"a\0", 2}, {{"a", ""}}, {"a"}},
        {{"a\0001", 3}, {{"a", "1"}}, {"a", "1"}},
        {{"a\0001\0a\0002\0b", 9}, {{"a", "2"}, {"b", ""}}, {"a", "1", "a", "2", "b"}},
    };
    for (const auto& test : cases) {
        PelContainer::streamDataToCstrHashMap(&map, bytesOf(test.bytes));
        PelContainer::streamDataToCstrVector(&vector, bytesOf(test.bytes));
        EXPECT_EQ(walk(map), test.map);
        EXPECT_EQ(textsOf(vector), test.vector);
    }
}

TEST(NoContainer, IsEmptyAndStaysSo) {
    PEL_CSTR_HASH_MAP map{};
    PEL_CSTR_VECTOR vector{};
    PelContainer_hashmapCStr_setCStr(map, "a", "1");
    PelContainer_hashmapCStr_erase(map, "a");
    PelContainer_hashmapCStr_clear(map);
    PelContainer_vectorCStr_setCStr(vector, 0, "a");
    PelContainer_vectorCStr_appendCStr(vector, "a");
    PelContainer_vectorCStr_erase(vector, 0);
    PelContainer_vectorCStr_clear(vector);
    EXPECT_EQ(PelContainer_hashmapCStr_size(map), 0u);
    EXPECT_EQ(PelContainer_hashmapCStr_getCStr(map, "a"), nullptr);
    EXPECT_EQ(PelContainer_hashmapCStr_copyConstructor(map).container, nullptr);
    EXPECT_EQ(PelContainer_hashmapCStr_copyAssign(map, map).container, nullptr);
    EXPECT_EQ(PelContainer_vectorCStr_size(vector), 0u);
    EXPECT_EQ(PelContainer_vectorCStr_getCStr(vector, 0), nullptr);
    EXPECT_EQ(PelContainer_vectorCStr_copyConstructor(vector).container, nullptr);
    EXPECT_EQ(PelContainer_vectorCStr_copyAssign(vector, vector).container, nullptr);
    const char* text = "as it was";
    PelContainer_hashmapCStr_getFirstPair(map, &text, &text);
    PelContainer_hashmapCStr_getNextPair(map, &text, &text);
    EXPECT_STREQ(text, "as it was");
    for (const auto& pointers :
         {std::pair(&map, &vector), std::pair(decltype (&map)(), decltype (&vector)())}) {
        Bytes bytes = bytesOf("old");
        PelContainer::streamDataToCstrHashMap(pointers.first, bytes);
        PelContainer::streamDataToCstrVector(pointers.second, bytes);
        PelContainer::cstrHashMapToStreamData(pointers.first, bytes);
        EXPECT_THAT(bytes, IsEmpty());
        PelContainer::cstrVectorToStreamData(pointers.second, bytes = bytesOf("old"));
        EXPECT_THAT(bytes, IsEmpty());
    }
    PelContainer_hashmapCStr_delete(map);
    PelContainer_vectorCStr_delete(vector);
}

}  // namespace
