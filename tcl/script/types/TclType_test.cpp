#include "tcl/script/types/TclType.h"

#include "tcl/script/testing/TclTest.h"

namespace Script {
namespace {

using Types = TclTest;

std::string mismatch(const std::string& value, const std::string& type, const std::string& extra = "") {
    return "Type Error: value \"" + value + "\" does not have the expected type \"" + type + "\"." + extra +
           "\n";
}

std::string errorOf(const TclType& type, const char* value) {
    String error = "earlier";
    const bool fits = type.CheckTclObj(value, error);
    EXPECT_EQ(fits, error.empty());
    return std::string(error);
}

TEST_F(Types, TakeTheirValuesThereAndBack) {
    const struct {
        const char* type;
        std::vector<std::pair<const char*, const char*>> taken;
        std::vector<const char*> refused;
    } cases[] = {
        {"int8",
         {{"-128", "-128"}, {"0x7f", "127"}},
         {"-129", "128", "4294967295", "18446744073709551615", "x"}},
        {"uint8", {{"255", "255"}}, {"-1", "-4294967295", "256"}},
        {"int16", {{"-32768", "-32768"}}, {"32768"}},
        {"uint16", {{"65535", "65535"}}, {"65536"}},
        {"int32", {{"4294967295", "-1"}}, {"4294967296", "1.5"}},
        {"uint32", {{"4294967295", "4294967295"}}, {"-1", "4294967296"}},
        {"int64", {{"-9223372036854775808", "-9223372036854775808"}}, {"1e3"}},
        {"uint64",
         {{"18446744073709551615", "18446744073709551615"}, {"000", "0"}, {"", "0"}},
         {"+1", "0x10", "-1", " 1", "18446744073709551616"}},
        {"double", {{"1e3", "1000.0"}}, {"one"}},
        {"bool", {{"yes", "1"}, {"off", "0"}, {"7", "1"}}, {"maybe"}},
        {"string", {{"", ""}, {" {", " {"}}, {}},
    };
    for (const auto& [name, taken, refused] : cases) {
        const TclTypeBuiltin type(name);
        std::uint64_t numbers[2] = {};
        String texts[2];
        const bool isText = name == std::string_view("string");
        void* const first = isText ? static_cast<void*>(texts) : numbers;
        void* const second = isText ? static_cast<void*>(texts + 1) : numbers + 1;
        for (const auto& [value, back] : taken) {
            EXPECT_EQ(errorOf(type, value), "");
            EXPECT_TRUE(type.TclObjToCpp(first, value));
            type.CopyCppVal(second, first);
            EXPECT_EQ(type.CppToTclObj(second).text(), back);
        }
        for (const char* const value : refused) {
            EXPECT_EQ(errorOf(type, value), mismatch(value, name));
            EXPECT_FALSE(type.TclObjToCpp(first, value));
        }
        EXPECT_FALSE(type.TclObjToCpp(first, TclObject()));
    }
    EXPECT_EQ(errorOf(TclTypeBuiltin("integer"), "1"), "Type Error: Type \"integer\" is not supported.\n");
}

TEST_F(Types, OfARangeStoreAlsoWhatTheyRefuse) {
    const TclTypeRange range("few", -1, 10);
    int value = 0;
    EXPECT_EQ(errorOf(range, "10"), "");
    EXPECT_EQ(errorOf(range, "4294967295"), mismatch("4294967295", "few"));
    EXPECT_FALSE(range.TclObjToCpp(&value, "11"));
    EXPECT_EQ(value, 11);
}

template <class Base>
struct OnlyChecking : Base {
    using Base::Base;
    bool TclObjToCpp(void*, TclObject) const override { return false; }
    TclObject CppToTclObj(const void*) const override { return {}; }
    void CopyCppVal(void*, const void*) const override {}
};

TEST_F(Types, OfNamesAndListsCheckWhatTheyAreMadeOf) {
    struct Level : OnlyChecking<TclTypeEnumBase> {
        Level() : OnlyChecking("level") {
            for (const auto& [name, value] : {std::pair("low", 0), {"up", 1}, {"high", 1}, {"low", 5}})
                InsertValue(name, value);
        }
        using TclTypeEnumBase::IntValToStrObj;
        using TclTypeEnumBase::TclObjToIntVal;
    } level;
    std::int64_t value = -1;
    EXPECT_TRUE(level.TclObjToIntVal(&value, "low"));
    EXPECT_EQ(value, 0);
    EXPECT_EQ(level.IntValToStrObj(1).text(), "high");
    EXPECT_EQ(level.IntValToStrObj(7).text(), "");

    OnlyChecking<TclTypeVectorBase> levels("levels", "level");
    OnlyChecking<TclTypeArrayBase> three("three", "level", 3);
    EXPECT_EQ(errorOf(levels, "low"), "Type Error: Type \"level\" is not supported.\n");
    const TclType::Types known = {{"level", &level}};
    levels.SetTypePointers(&known);
    three.SetTypePointers(&known);
    EXPECT_EQ(errorOf(levels, ""), "");
    EXPECT_EQ(errorOf(levels, "low LOW 0"), mismatch("LOW", "level"));
    EXPECT_EQ(errorOf(three, "low up high"), "");
    EXPECT_EQ(errorOf(three, "{"), mismatch("{", "three"));
    EXPECT_EQ(errorOf(three, "low up"),
              mismatch("low up", "three", " Expected array size = 3; actual array size = 2."));
}

}  // namespace
}  // namespace Script
