/*
 * Checks the device table in three ways: by sample part names, against the catalogue file of an
 * installation, and by turning locations into sites and back. The catalogue test needs the
 * environment variable DORVEL_SOURCE; the others need nothing from outside.
 */
#include "tools/memmerge/engine/devices/DeviceTable.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>
#include <sstream>

#include "tools/memmerge/engine/bitstream/SiteLayout.h"
#include "tools/memmerge/engine/devices/Sites.h"

namespace memmerge {
namespace {

// The expected text is the first name of the row, not the one that matched, so "kr2t3000cg717"
// gives dq2t3000. An empty text stands for null.
TEST(DeviceTable, FindsTheLongestNameThatAPartBeginsWith) {
    const std::pair<const char*, const char*> cases[] = {
        {"dq6blx45t", "dq6blx45t"},
        {"dq6blx45x", "dq6blx45"},
        {"6blx4-2", "dq6blx4"},
        {"kr2t3000cg717", "dq2t3000"},
        {"t600e", "dqt600e"},
        {"4tlx25ff668", "dq4tlx25"},
        {"dq4tlx250", ""},
        {"DQ3B500E", ""},
        {"dq3b", ""},
        {"q3b500e", ""},
    };
    for (const auto& [part, expected] : cases) {
        const DeviceTableType* const device = lookupDeviceTable(part);
        EXPECT_EQ(device ? device->name() : "", expected) << part;
    }
}

// Names are struck from a set as the catalogue lists them, so a name missing on either side or
// listed twice fails.
TEST(DeviceTable, AgreesWithTheCatalogueOfTheInstallation) {
    std::set<std::string> unlisted;
    for (const DeviceTableType& device : deviceTables()) {
        for (const std::string_view name : device.fullNames()) unlisted.emplace(name);
    }
    const char* const source = std::getenv("DORVEL_SOURCE");
    ASSERT_NE(source, nullptr) << "DORVEL_SOURCE has to name the source tree";
    std::ifstream catalogue(source + std::string("/personality/catalogue/devices.txt"));
    std::uint64_t frameBits = 0, frames = 0;
    for (std::string line, name, number, size; std::getline(catalogue, line);) {
        if (!line.starts_with('d')) continue;
        std::istringstream(line) >> name >> number >> size;
        // The size is written as bits, "x" and frames; stoul stops at the "x". A "=" repeats the
        // size of the line before, so both numbers live outside the loop.
        if (size != "=") frameBits = std::stoul(size), frames = std::stoul(size.substr(size.find('x') + 1));
        ASSERT_EQ(unlisted.erase(name), 1u) << name;
        const DeviceTableType& device = *lookupDeviceTable(name);
        EXPECT_EQ(device.clbFrameBits, frameBits) << name;
        // These devices have 0 in framesBeforeBram, so their frames can't be added up this way.
        if (device.family.siteOrder == SiteOrder::ColumnByAddress) continue;
        const std::uint64_t bramBits = 8 * ((device.blocks - 1) * blockBytes(device) + blockReach(device));
        // The division rounds up, since the last block may end within a frame.
        EXPECT_EQ(device.framesBeforeBram + (bramBits + frameBits - 1) / frameBits, frames) << name;
    }
    EXPECT_TRUE(unlisted.empty());
}

TEST(Sites, EachLocationHasASiteOfItsOwn) {
    for (const DeviceTableType& device : deviceTables()) {
        const MEMORYType& type = device.family.memoryTypes.front();
        const std::uint32_t rows = device.logRows * device.family.subSitesPerSite;
        std::uint32_t absent = 0;
        for (std::uint32_t i = 0; i < rows * device.logColumns; ++i) {
            // Goes down a column before the next: with 32 rows, 33 is row 1 of column 1.
            const Location location{i % rows, i / rows};
            const Site site = siteAt(device, type, location).value();
            ASSERT_TRUE(site.block < device.blocks && site.unit < unitsPerBlock(device)) << device.name();
            ASSERT_EQ(locationOf(device, site), location) << device.name();
            absent += !isPresent(device, site);
        }
        EXPECT_FALSE(siteAt(device, type, {rows, 0}) || siteAt(device, type, {0, device.logColumns}));
        const bool lacksTwoColumns = std::ranges::count(device.blockOrder, -1) > 0;
        // 36 is two areas of 6 rows by 3 columns.
        EXPECT_EQ(absent, device.name() == "dq2tp100" ? 36 : lacksTwoColumns ? 2 * rows : 0) << device.name();
    }
}

}  // namespace
}  // namespace memmerge
