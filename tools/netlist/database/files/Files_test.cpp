#include <sys/stat.h>

#include <fstream>
#include <thread>

#include "tests/support/HandMadeNetlist.h"
#include "tests/support/TestDisk.h"
#include "tools/netlist/database/objects/ReservedProperties.h"
#include "tools/netlist/database/testing/NetlistTest.h"
#include "utilities/text/UT_NCH_CACHE.h"

using namespace std::string_literals;

namespace {

std::string number(char value) { return "\0\0\0"s + value; }

class Files : public NetlistTest {
protected:
    // All that a file could leave behind.
    std::vector<std::uint32_t> census() const {
        return {environment_.get_namecache()->get_count(),
                RN_LIBRARY::total_count,
                RN_DESIGN::total_count,
                RN_LOGBLOCK::total_count,
                RN_LOGPRIM::total_count,
                RN_PHYSBLOCK::total_count,
                RN_PIN::total_count,
                RN_PIN_PRIMITIVE::total_count,
                RN_SIGNAL::total_count,
                RN_MAPSIGNAL::total_count,
                RN_NETWORK::total_count,
                RN_CONN::total_count,
                RN_PROPERTY_INTEGER::total_count};
    }

    void expectRefused(const std::string& bytes, RN_FILE_TYPE type = RN_DESIGN_FILE) {
        const auto before = census();
        if (type == RN_DESIGN_FILE) {
            EXPECT_EQ(designFrom(bytes), nullptr);
        } else {
            EXPECT_EQ(reading(bytes, [&](UT_PTRFILE& file) { return environment_.create_library(&file); }),
                      nullptr);
        }
        EXPECT_EQ(statuses(), Statuses{RN_INVALID_DATA});
        EXPECT_EQ(census(), before);
    }
};

TEST_F(Files, OfAnEmptyDesignHave72Bytes) {
    RN_DESIGN* const empty = environment_.create_design("TOP", RN_SMALL_DESIGN);
    empty->clear_properties();
    EXPECT_EQ(bytesOf(empty),
              "\xF0\xE0\xD0\xC0"
              "2\0"
              "16\0\0"
              "\0\0\0\1"
              "\0\0\0\1\0\0\0\1TOP\0"
              "\0\0\0\1\0\0"
              "\0\0\0\0"
              "\x88\x7E\x5D\x40"s +
                  std::string(32, '\0'));
}

TEST_F(Files, ThatWereMadeByHandAreRead) {
    RN_DESIGN* const read = designFrom(presentDesignFile().bytes());
    ASSERT_TRUE(read && isSound(read));
    EXPECT_EQ(environment_.get_read_minorver(), 16);
    EXPECT_EQ(read->get_block_count(), 0U);
    EXPECT_STREQ(read->get_name(), "abc");
    EXPECT_TRUE(read->get_log_root()->get_user());
    EXPECT_EQ(propertiesOf(read->get_log_root()), "\"abc\" = 42\n");
    const RN_BLOCK* const buffer = read->get_log_root()->children().first();
    const RN_PIN_PRIMITIVE& input = *buffer->get_primitive()->get_prim_pin(0);
    EXPECT_STREQ(buffer->get_primitive()->get_prim_name(), "D_INV");
    EXPECT_EQ(input.get_parent_signal(), read->get_log_root()->signals().first());
    EXPECT_EQ(input.get_map_signal(), read->get_phys_root()->get_pin(0)->get_map_signal());
    EXPECT_TRUE(input.get_mapinverted());
    EXPECT_EQ(buffer->get_pin(1)->get_parent_signal(), read->find_global("TOP"));
    EXPECT_EQ(read->create_signal(read->get_log_root(), "next")->get_network()->get_tag(), 2);
    // The file understates how often its names are used.
    EXPECT_TRUE(environment_.delete_design(read));
}

TEST_F(Files, OfEveryOldVersionAreConverted) {
    const std::string reserved =
        '"' + netlist::scrambled("RESERVED_2") + "\" = \"" + netlist::scrambled("q") + "\"\n";
    for (int version = 0; version <= 14; ++version) {
        SCOPED_TRACE(version);
        RN_DESIGN* const read = designFrom(oldDesignFile(version).bytes());
        ASSERT_TRUE(read && isSound(read));
        const std::string family = version >= 3 && version <= 9 ? "\"PHYSICAL\" = \"act1\"\n" : "";
        EXPECT_EQ(propertiesOf(read->get_log_root()), "\"DELAY\" = FALL (300, 400)\n" + reserved + family);
        const auto blocks = read->get_log_root()->children().elements();
        EXPECT_STREQ(blocks[0]->get_pin(4)->get_name(), version < 14 ? "GE" : "q");
        EXPECT_TRUE(blocks[0]->get_pin(5)->get_parent_signal());
        EXPECT_STREQ(blocks[1]->get_primitive()->get_prim_name(), "D_RAM4");
        if (version >= 12) continue;
        EXPECT_TRUE(blocks[2]->get_nonprimitive() && blocks[2]->find_prop("TERMINAL"));
        EXPECT_EQ(blocks[2]->get_pin(0)->get_parent_signal(), blocks[0]->get_pin(5)->get_parent_signal());
    }
}

TEST_F(Files, WithPackedPinsHaveOnlyTheReferencesThatTheyAnnounce) {
    enum : std::uint32_t { None, Name = 4, Root = 8, Inner = 12, Net = 16, Mapping = 20 };
    HandMadeNetlist file(15, 0);
    file.names({{Name, "TOP"}})
        .object(Name)
        .names({})
        .u32(0x887E5D40)
        .u32(None)
        .u32(Root)
        .u32(0)
        .u32(1)
        .u32(1);
    file.u32(1).u8(1).object(Name).u32(0).u32(Root).u32(None).u32(1).object(Name).u32(Inner).u32(Net);
    file.u16(1).object(Name).u32(Mapping).u16(1).object(Name).u32(3).u32(Inner).u32(Mapping).u8(1).u8(0);
    file.u32(1).u16(0).u32(0).u32(Net).u32(0);
    RN_DESIGN* const read = designFrom(file.bytes());
    ASSERT_TRUE(read && isSound(read));
    const RN_PIN* const pin = read->get_phys_root()->get_pin(0);
    EXPECT_TRUE(!pin->get_parent_signal() && pin->get_child_signal() && pin->get_map_signal());
}

TEST_F(Files, WithAnUnknownFamilyAreReadAllTheSame) {
    const RN_DESIGN* const read = designFrom(oldDesignFile(5).with("root's logical part", "\0\0\0\0\x08"s));
    EXPECT_EQ(statuses(), Statuses{RN_INVALID_DATA});
    ASSERT_TRUE(read);
    EXPECT_FALSE(read->get_log_root()->find_prop("PHYSICAL"));
}

TEST_F(Files, GiveOnlyTheTopIfTheyCan) {
    EXPECT_EQ(designFrom(presentDesignFile().bytes(), true)->get_log_root(), nullptr);
    EXPECT_NE(designFrom(oldDesignFile(10).bytes(), true)->get_log_root(), nullptr);
}

TEST_F(Files, WithAChangedNameFailTheCheckValue) {
    EXPECT_FATAL(designFrom(presentDesignFile().with("TOP", "TIP")), "RNL file is corrupt");
    EXPECT_FATAL(designFrom(presentDesignFile().with("abc", "abd")), "RNL file is corrupt");
    EXPECT_STREQ(designFrom(oldDesignFile(14).with("old", "odd"))->get_name(), "odd");
}

TEST_F(Files, PassTheCheckValueAlthoughPropertiesAreRenamed) {
    top_->create_prop("SETUP_LOW", RN_PROP_PINREF_DATA{1, 2, RN_EDGE_TOZ, 3, RN_EDGE_TOZ, 9});
    EXPECT_EQ(propertiesOf(designFrom(bytesOf(design_))->get_log_root()),
              "\"SETUP\" = RISE Pin 3, FALL (1, 2)\n");
}

TEST_F(Files, OfAnotherKindEndTheProcess) {
    const std::string bytes = presentDesignFile().bytes();
    EXPECT_FATAL(designFrom("some text"), "File is not an RNL!!");
    EXPECT_FATAL(designFrom(std::string(bytes).replace(4, 1, "3")),
                 "version is 3.16, expected 2.16.*status 1025");
    EXPECT_FATAL(designFrom(HandMadeNetlist(17, 0).bytes()), "version is 2.17, expected 2.16.*status 1025");
    EXPECT_FATAL(designFrom(presentDesignFile().with("type", "\1")), "status 1026");
    reading(presentDesignFile().with("type", "\7"),
            [&](UT_PTRFILE& file) { EXPECT_EQ(environment_.get_file_type(&file), 7); });
    EXPECT_EQ(statuses(), Statuses{RN_INVALID_DATA});
}

TEST_F(Files, ThatAreCutAnywhereLeaveNothingBehind) {
    const std::string design = presentDesignFile().bytes();
    for (std::size_t size = 0; size < design.size(); ++size) expectRefused(design.substr(0, size));
    RN_LIBRARY* const cells = environment_.create_library("cells", true);
    cells->create_design(designFrom(design));
    const std::string library = written([&](UT_PTRFILE& file) { environment_.write_library(&file, cells); });
    environment_.delete_library(cells);
    for (std::size_t size = 0; size < library.size(); ++size)
        expectRefused(library.substr(0, size), RN_LIBRARY_FILE);
}

TEST_F(Files, ThatMakeNoSenseLeaveNothingBehind) {
    enum : char { None, Abc, Top, Root, Chip, Local, LocalNet, Buffer, Global, Mapping, GlobalNet, Unknown };
    const std::string huge = "\xFF\xFF\xFF\xFF";
    const std::pair<const char*, std::string> damages[] = {
        {"name count", huge},
        {"name count", "\x7F\xFF\xFF\xFF"},
        {"block count", huge},
        {"signal count", huge},
        {"global count", huge},
        {"pin count", "\xFF\xFF"},
        {"block type", "\4"},
        {"property type", "\x09"},
        {"primitive type", "\x13"},
        {"primitive type", "\6"},  // which has other pins
        {"kind", "\3"},
        {"block name", number(Root)},
        {"own number", number(Root)},
        {"own number", number(None)},
        {"logical root", number(Chip)},
        {"logical root", number(Buffer)},
        {"physical root", number(None)},
        {"parent", number(Abc)},
        {"parent", number(Buffer)},
        {"parent", number(Chip)},
        {"parent", number(None)},
        {"parent", huge},
        {"root's parent", number(Buffer)},
        {"physical parent", number(Root)},
        {"physical parent", number(None)},  // although a pin is tied
        {"network", number(None)},
        {"network", number(Unknown)},
        {"network", number(GlobalNet)},  // which leaves one empty
        {"outer", number(LocalNet)},
        {"inner", number(Local)},
        {"other inner", number(Global)},
        {"root's outer", number(Global)},
        {"map signal", number(Local)},
        {"own map signal", number(None)},
    };
    for (const auto& [place, bytes] : damages) {
        SCOPED_TRACE(place);
        expectRefused(presentDesignFile().with(place, bytes));
    }
}

TEST_F(Files, OfLibrariesKeepTheirDesignsApart) {
    enum : std::uint32_t { None, Name, Root, FirstLink, SecondLink };
    const auto library = [](std::uint32_t secondRoot, std::uint32_t secondAlias) {
        HandMadeNetlist file(8, 1);  // without a byte for the case sense
        file.names({{Name, "cell"}})
            .object(Name)
            .u32(2)
            .object(Name)
            .u32(Root)
            .u32(None)
            .u32(1)
            .u32(0)
            .u32(0)
            .u32(1);
        file.u8(0).object(Name).u32(0).u32(Root).u32(None).u32(0).u32(None).u8(0).u8(0).u16(0).u32(0).u32(0);
        file.u32(99)
            .u32(FirstLink)
            .object(Name)
            .u32(secondRoot)
            .u32(None)
            .u32(0)
            .u32(0)
            .u32(0)
            .u32(0)
            .u32(0)
            .u32(0);
        return file.u32(0).u32(SecondLink).u32(2).text("a").u32(FirstLink).text("b").u32(secondAlias).bytes();
    };
    expectRefused(library(Root, SecondLink), RN_LIBRARY_FILE);
    expectRefused(library(None, FirstLink), RN_LIBRARY_FILE);  // nothing would find the second design
    RN_LIBRARY* const read = reading(library(None, SecondLink),
                                     [&](UT_PTRFILE& file) { return environment_.create_library(&file); });
    ASSERT_TRUE(read);
    EXPECT_TRUE(read->find_design("A")->get_log_root());
}

TEST_F(Files, MayNestBlocksDeeperThanAnyStack) {
    constexpr std::uint32_t kDepth = 100'000;
    HandMadeNetlist file(14, 0);
    file.names({}).object(0).names({}).u32(1).u32(0).u32(kDepth).u32(0).u32(0).u32(kDepth);
    for (std::uint32_t tag = 0; tag < kDepth; ++tag) {
        file.u8(0).object(0).u32(tag).u32(tag + 1).u32(tag).u32(0).u32(0).u8(0).u16(0);
    }
    RN_DESIGN* const deep = designFrom(file.u32(0).u32(0).bytes());
    ASSERT_TRUE(deep);
    RN_BLOCK* const copy = design_->copy_block(top_, deep->get_log_root(), true, true);
    EXPECT_TRUE(designFrom(bytesOf(design_)));
    EXPECT_TRUE(design_->delete_block(copy, nullptr));
}

// Each block's signal reaches the pin of the one inside.
TEST_F(Files, MayHoldANetworkThatGoesDownAsFar) {
    constexpr std::uint32_t kDepth = 100'000, kSignals = kDepth, kNetwork = 2 * kDepth + 1,
                            kName = kNetwork + 1;
    HandMadeNetlist file(12, 0);
    file.names({{kName, "pin"}}).object(0).names({}).u32(1).u32(0).u32(kDepth).u32(0).u32(1).u32(kDepth);
    for (std::uint32_t tag = 0; tag < kDepth; ++tag) {
        const std::uint32_t outer = tag == 0 ? 0 : kSignals + tag, inner = kSignals + tag + 1;
        file.u8(0).object(0).u32(tag).u32(tag + 1).u32(tag).u32(1).object(0).u32(inner).u32(kNetwork);
        file.u32(0).u8(0).u16(1).object(kName).u32(outer).u32(inner).u32(0).u8(0).u8(0);
    }
    RN_DESIGN* const deep = designFrom(file.u32(1).u16(0).u32(0).u32(kNetwork).u32(0).bytes());
    ASSERT_TRUE(deep);
    RN_SIGNAL* innermost = deep->get_log_root()->subtree().back()->signals().first();
    RN_SIGNAL* const global = wire(deep, nullptr, "global");
    deep->merge_signals(global, innermost, true, true);
    EXPECT_EQ(global->get_conn_count(), kDepth);
    EXPECT_EQ(deep->get_network_count(), 1U);
}

TEST_F(Files, FollowEachOtherInOneStream) {
    const std::string two = written([&](UT_PTRFILE& file) {
        environment_.write_design(&file, design_);
        environment_.write_design(&file, environment_.create_design("second", RN_SMALL_DESIGN));
    });
    const auto expectBoth = [&](UT_PTRFILE& file) {
        EXPECT_STREQ(environment_.create_design(&file, false)->get_name(), "demo");
        EXPECT_STREQ(environment_.create_design(&file, false)->get_name(), "second");
    };
    reading(two, expectBoth);

    const std::string pipe = folder_ / "pipe";
    ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
    const std::jthread writer([&] { std::ofstream(pipe) << two; });
    UT_PTRFILE file(Port::Stream::Read);
    Port::File::open(pipe, &file, false);
    expectBoth(file);
}

TEST_F(Files, ThatAreNotWrittenWholeSaySo) {
    RN_LIBRARY* const library = environment_.create_library("cells", true);
    UT_PTRFILE unopened(Port::Stream::Write);
    EXPECT_FALSE(environment_.write_design(&unopened, design_));
    {
        const platform::FullDisk full(20);
        written([&](UT_PTRFILE& file) { EXPECT_FALSE(environment_.write_design(&file, design_)); });
        written([&](UT_PTRFILE& file) { EXPECT_FALSE(environment_.write_library(&file, library)); });
    }
    EXPECT_EQ(statuses(), Statuses(3, RN_WRITE_FAILED));
}

// A reader couldn't tell the two designs apart, or would find one by the name of the other.
TEST_F(Files, OfLibrariesAreRefusedWhenTwoDesignsWouldShareAName) {
    RN_LIBRARY* const library = environment_.create_library("cells", true);
    const auto bytes = [&] {
        return written([&](UT_PTRFILE& file) { environment_.write_library(&file, library); });
    };
    library->create_design("top");
    library->alias_design("top", "TOP");
    library->set_case_sense(false);
    const std::string one = bytes();
    const RN_LIBRARY* const read =
        reading(one, [&](UT_PTRFILE& file) { return environment_.create_library(&file); });
    EXPECT_EQ(read->get_design_count(), 1U);
    library->create_design("Top");
    library->alias_design("Top", "other");
    EXPECT_EQ(bytes(), "");
    EXPECT_EQ(statuses(), Statuses{RN_BAD_NAME});
}

TEST_F(Files, MayBeCompressed) {
    UT_PTRFILE file(Port::Stream::Write | Port::Stream::Compressed);
    Port::File::open(folder_ / "packed", &file, true);
    EXPECT_TRUE(environment_.write_design(&file, design_));
    Port::File::close(&file);
    reading(folder_.read("packed"), [&](UT_PTRFILE& packed) {
        EXPECT_EQ(environment_.get_file_type(&packed), RN_DESIGN_FILE);
        EXPECT_EQ(sortedDumpOf(environment_.create_design(&packed, false)), sortedDumpOf(design_));
    });
}

}  // namespace
