#include "gui/docview/Gq_MvDataCollector.h"

#include "gui/testing/GuiTest.h"

namespace {

using Collector = Gq_MvDataCollector;

TEST(DataCollector, TakesFiltersApart) {
    const QString cases[][3] = {
        {" Source Files  ( *.vhd   *.v )", "Source Files", "*.vhd *.v"},
        {"README", "README", ""},
        {"a) (b)", "a) (b)", ""},
    };
    for (const auto& [filter, description, extensions] : cases) {
        QString foundDescription, foundExtensions;
        Collector::parseFilter(filter, foundDescription, foundExtensions);
        EXPECT_EQ(foundDescription, description);
        EXPECT_EQ(foundExtensions, extensions);
    }
    EXPECT_EQ(Collector::parseExtensions("*.v;*.tar.gz  Makefile *.*", true).join(' '), "v tar.gz *");
    EXPECT_EQ(Collector::parseExtensions("*.v;*.tar.gz  Makefile *.*", false).join(' '), "v tar gz Makefile");
}

TEST(DataCollector, FindsTheFirstEntryThatANameFits) {
    Collector collector(Collector::WantSaveFileAsData);
    collector.addSaveFileAsData("Source", "*.vhd;*.v", "vhd");
    collector.addSaveFileAsData("Incomplete", "*.txt", "");
    collector.addSaveFileAsData("Archive", "*.tar.gz", "tar.gz");
    const std::pair<const char*, int> cases[] = {{"top.VHD", 0}, {"a.b.v", 0},  {"x.Tar.gz", 1},
                                                 {"x.gz", -1},   {"a.txt", -1}, {"d.v/Makefile", -1}};
    for (const auto& [name, index] : cases)
        EXPECT_EQ(collector.getSaveFileAsDataIndexUsingFileName(name), index) << name;
    EXPECT_EQ(collector.getSaveFileAsDataIndexUsingFilter("Archive (*.tar.gz)"), 1);
    EXPECT_EQ(collector.getSaveFileAsData(2).description, "");

    const QString listed = "Source (*.vhd;*.v);;Archive (*.tar.gz)";
    EXPECT_EQ(collector.getSaveFileAsDataFilters(true), listed + ";;All Files (*.*)");
    collector.addSaveFileAsData("Any", "*.*", "bin");
    EXPECT_EQ(collector.getSaveFileAsDataFilters(true), listed + ";;Any (*.*)");
    EXPECT_EQ(collector.getSaveFileAsDataIndexUsingFileName("Makefile"), 2);
}

TEST(DataCollector, AppendsTheDefaultExtension) {
    const QString cases[][3] = {
        {"a", "a.vhd", "a.vhd"},
        {"a.", "a.vhd", "a.vhd"},
        {"a.VHD", "a.VHD", "a.VHD"},
        {"a.txt", "a.txt", "a.txt.vhd"},
        {"d.x/a", "d.x/a.vhd", "d.x/a.vhd"},
    };
    for (const auto& [given, unforced, forced] : cases) {
        for (const bool force : {false, true}) {
            QString name = given;
            Collector::appendExtensionIfNeeded(name, "*.vhd", "vhd", force);
            EXPECT_EQ(name, force ? forced : unforced);
        }
    }
}

}  // namespace
