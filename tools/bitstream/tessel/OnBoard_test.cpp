// PROM files against the engine's own reader and the simulated board.
#include "engine/api/PelFpga.h"
#include "tests/support/engine/BoardSession.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/tessel/testing/Tessel.h"

namespace {

constexpr std::uint32_t kDone = PELFPGA_INSTRUCTION_DONE | PELFPGA_STATUS_DONE;

std::vector<std::string> configurableTypes() {
    std::vector<std::string> names;
    for (const board::DeviceType& type : board::deviceTypes()) {
        if (type.algorithm != 0) names.emplace_back(type.name);
    }
    return names;
}

class TesselOnBoard : public Tessel, public testing::WithParamInterface<std::string> {
protected:
    TesselOnBoard() { succeeds("simboard --device=" + GetParam() + " --design=d.bit"); }

    // DONE and CRC error as the device shows them afterwards; nothing when the engine refuses the file.
    std::optional<std::uint32_t> configureWith(const std::string& file) const {
        const BoardSession session({GetParam().c_str()});
        constexpr std::uint32_t kOptions = PELFPGA_PROGRAM | PELFPGA_CHECK_INSTRUCTION_DONE |
                                           PELFPGA_CHECK_STATUS_DONE | PELFPGA_CHECK_STATUS_CRC;
        std::uint32_t flags = 0;
        if (PelFpga_configureDeviceWithFile(session, 0, (folder / file).c_str(), kOptions, &flags, nullptr) !=
            0)
            return {};
        return flags & (kDone | PELFPGA_STATUS_CRC_ERROR);
    }
};

TEST_P(TesselOnBoard, FilesConfigureTheDevice) {
    tessel("-u 0 d.bit");
    EXPECT_EQ(configureWith("d.mcs"), kDone);
    tessel("-b -o unreversed -u 0 d.bit");
    EXPECT_NE(configureWith("unreversed.mcs"), kDone);

    const auto design = BS_BITFILE::loadnewbitfile((folder / "d.bit").c_str());
    design->dump((folder / "d.rbt").c_str(), BS_RBT);
    EXPECT_EQ(configureWith("d.rbt"), kDone);
}

// The engine takes no more than one design for a device of the first family.
TEST_P(TesselOnBoard, AChainOfTwoConfiguresItsFirstDevice) {
    tessel("-u 0 d.bit d.bit");
    const bool isFirstFamily = board::findDeviceType(GetParam())->algorithm == 1;
    EXPECT_EQ(configureWith("d.mcs"), isFirstFamily ? std::nullopt : std::optional(kDone));
}

INSTANTIATE_TEST_SUITE_P(Type, TesselOnBoard, testing::ValuesIn(configurableTypes()),
                         [](const auto& info) { return info.param; });

}  // namespace
