#include "engine/jtag/detail/plugins/PluginDescriptor.h"

#include <gmock/gmock.h>

#include "tests/support/TestFolder.h"

namespace PelRT {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

std::vector<std::string> read(const std::string& document) {
    const platform::TestFolder folder;
    return getPluginXMLInfo(folder.write("descriptor.xml", document));
}

TEST(PluginDescriptor, NamesTheTargetTypes) {
    EXPECT_THAT(read("<?xml version='1.0' encoding='UTF-8'?><!DOCTYPE any SYSTEM 'missing.dtd'>"
                     "<any><targetname>first</targetname><p:PelPlugin xmlns:p='x'>text"
                     "<name>other</name><targetname/><targetname> k\xC3\xA4se\n</targetname></p:PelPlugin>"
                     "<targetname>first</targetname></any>"),
                ElementsAre("first", " k\xC3\xA4se\n", "first"));
}

TEST(PluginDescriptor, RefusesOtherDocuments) {
    EXPECT_THAT(read("<pelplugin><targetname>a</targetname></pelplugin>"), IsEmpty());
    EXPECT_THAT(read("<PelPlugin><TargetName>a</TargetName></PelPlugin>"), IsEmpty());
    EXPECT_THAT(read("<PelPlugin><targetname>a</targetname>"), IsEmpty()) << "not well-formed";
    EXPECT_THAT(read(""), IsEmpty());
    EXPECT_THAT(getPluginXMLInfo("/nowhere/a.xml"), IsEmpty());
    EXPECT_THAT(getPluginXMLInfo("/"), IsEmpty());
}

TEST(PluginDescriptor, ReadsNothingOutsideItself) {
    EXPECT_THAT(read("<!DOCTYPE PelPlugin [<!ENTITY outside SYSTEM 'file:///etc/passwd'>]>"
                     "<PelPlugin><targetname>&outside;</targetname></PelPlugin>"),
                IsEmpty());
    std::string bomb = "<!DOCTYPE PelPlugin [<!ENTITY e0 'ha'>";
    for (int i = 1; i < 30; ++i) {
        const std::string inner = "&e" + std::to_string(i - 1) + ';';
        bomb += "<!ENTITY e" + std::to_string(i) + " '" + inner + inner + "'>";
    }
    EXPECT_THAT(read(bomb + "]><PelPlugin><targetname>&e29;</targetname></PelPlugin>"), IsEmpty());
}

}  // namespace
}  // namespace PelRT
