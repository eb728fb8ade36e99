#include "engine/fpga/detail/Pel_ConfigStatus.h"

namespace PelRT {

// How the families differ in their status registers and in the way to them.
struct Pel_ConfigStatus::Layout {
    std::uint32_t algorithmId;
    std::uint32_t bits;
    std::uint32_t doneBit;
    std::uint32_t mustBeZero;                  // bits that no such register has
    std::uint32_t clocksBefore, clocksBehind;  // in Test-Logic-Reset
    const char* request;                       // packets that ask for the register
    const char* closing;                       // packets to send afterwards, or null
    const char* fieldNames;
};

namespace {

// The first generation has its packets aligned and gives one bit before the register.
constexpr std::uint32_t kFirstAlgorithm = 1;

constexpr std::uint32_t kAbsentBits = 3u << 16;

// The digits at the end of these names are algorithm ids.
//
// Words of 32 bits: dummy ffffffff, sync aa995566, one word of register 7 2800e001, command 7 (resets the
// check) 30008001 00000007. Words of 16 bits: ffff, aa99 or aa995566, 2901, 30a1 0007.
constexpr char kRequest1[] = "ffffffffaa9955662800e00100000000";
constexpr char kRequest2[] = "ffffffffaa9955662800e001000000002800e001000000000000000000000000";
constexpr char kRequest5[] = "ffffffffaa995566400000002800e00100000000";
constexpr char kRequest16[] = "ffffaa99290100000000";
constexpr char kRequest16Long[] = "ffffaa995566290100000000";
constexpr char kClosing[] = "30008001000000070000000000000000";
constexpr char kClosing16[] = "30a1000700000000";

constexpr char kNames1[] =
    "CRC_ERROR,LOCK,LOCK,LOCK,LOCK,IN_ERROR,GTS_CFG,GWE_B,GSR_B,GHIGH_B,MODE M0,MODE M1,MODE M2,INIT,"
    "DONE,RESERVED";
constexpr char kNames2[] =
    "CRC_ERROR,RESERVED,DCM_LOCK,DCI_MATCH,IN_ERROR,GTS_CFG_B,GWE,GHIGH_B,MODE M0,MODE M1,MODE M2,INIT_B,"
    "DONE,ID_ERROR,RESERVED,RESERVED";
constexpr char kNames4[] =
    "CRC_ERROR,ID_ERROR,DCM_LOCK,GTS_CFG_B,GWE,GHIGH_B,VS0,VS1,VS2,MODE M0,MODE M1,MODE M2,INIT_B,DONE, ,"
    "SYNC_TIMEOUT";
constexpr char kNames5[] =
    "CRC_ERROR,PART_SECURED,DCM_LOCK,DCI_MATCH,EOS,GTS_CFG_B,GWE,GHIGH_B,MODE M0,MODE M1,MODE M2,"
    "INIT_COMPLETE,INIT,RELEASE_DONE,DONE,ID_ERROR,DEC_ERROR,MON_OT_ALARM";
constexpr char kNames6[] =
    "CRC_ERROR,PART_SECURED,DCM_LOCK,DCI_MATCH,EOS,GTS_CFG_B,GWE,GHIGH_B,MODE M0,MODE M1,MODE M2,"
    "INIT_COMPLETE,INIT_B,RELEASE_DONE,DONE,ID_ERROR,DEC_ERROR, ,STARTUP_STATE,STARTUP_STATE,"
    "STARTUP_STATE, ,FS,FS,FS,BUS_WIDTH,BUS_WIDTH, ,WRAP_ERROR,IPROG_EVENT,RBCRC_ERROR, ";
constexpr char kNames7[] =
    "CRC_ERROR,ID_ERROR,DCM_LOCK,GTS_CFG_B,GWE,GHIGH_B,DEC_ERROR,PART_SECURED,HSWAP_EN,MODE M0,MODE M1, ,"
    "INIT_B,DONE,SUSPEND,FALLBACK";
constexpr char kNames8[] =
    "CRC_ERROR,PART_SECURED,DCM_LOCK,DCI_MATCH,EOS,GTS_CFG_B,GWE,GHIGH_B,MODE M0,MODE M1,MODE M2,"
    "INIT_COMPLETE,INIT_B,RELEASE_DONE,DONE,ID_ERROR,SEC_VIOLATION,MON_OT_ALARM,STARTUP_STATE,"
    "STARTUP_STATE,STARTUP_STATE, ,FS,FS,FS,BUS_WIDTH,BUS_WIDTH, ,HSWAP_EN,BAD_PACKET, ,EFUSE_BUSY";

}  // namespace

const Pel_ConfigStatus::Layout Pel_ConfigStatus::kLayouts[] = {
    {1, 32, 14, kAbsentBits, 10, 10, kRequest1, nullptr, kNames1},
    {2, 32, 12, kAbsentBits, 0, 10, kRequest2, kClosing, kNames2},
    {3, 32, 12, kAbsentBits, 0, 10, kRequest2, kClosing, kNames2},
    {4, 16, 13, 0, 0, 10, kRequest16, kClosing16, kNames4},
    {5, 32, 14, 0, 0, 0, kRequest5, nullptr, kNames5},
    {6, 32, 14, 0, 0, 0, kRequest5, nullptr, kNames6},
    {7, 16, 13, 0, 0, 10, kRequest16Long, kClosing16, kNames7},
    {8, 32, 14, 0, 0, 0, kRequest5, nullptr, kNames8},
};

Pel_ConfigStatus::Pel_ConfigStatus(const FpgaDevice& device, std::uint32_t algorithmId) : device_(device) {
    for (const Layout& layout : kLayouts) {
        if (layout.algorithmId == algorithmId) layout_ = &layout;
    }
    if (!layout_) device_.fail("Reading Config status register not supported for device");
}

void Pel_ConfigStatus::read() {
    const bool isFirst = layout_->algorithmId == kFirstAlgorithm;
    status_ = 0;
    device_.reset(layout_->clocksBefore);
    device_.load(Pel_IRCommand::CFG_IN);
    if (isFirst) device_.alignDataRegister(32);
    device_.sendPackets(layout_->request);
    device_.load(Pel_IRCommand::CFG_OUT);
    if (isFirst) device_.clockDataRegister(1);
    status_ = device_.readWord(layout_->bits);
    if (layout_->closing) {
        device_.load(Pel_IRCommand::CFG_IN);
        device_.sendPackets(layout_->closing);
    }
    device_.reset(layout_->clocksBehind);
    // No device that takes packets shows none of these bits, or all.
    if (status_ == 0 || status_ == UINT32_MAX >> (32 - layout_->bits) || status_ & layout_->mustBeZero) {
        device_.fail("Failed reading Configuration Register.");
    }
}

bool Pel_ConfigStatus::isDone() const { return (status_ >> layout_->doneBit & 1) != 0; }

void Pel_ConfigStatus::copyTo(std::uint8_t* destination, std::uint32_t bitCount) const {
    if ((std::uint64_t{bitCount} + 7) / 8 < layout_->bits / 8) {
        device_.fail("Buffer size not big enough for config status");
    }
    for (std::uint32_t i = 0; i < layout_->bits / 8; ++i) {
        destination[i] = static_cast<std::uint8_t>(status_ >> 8 * i);
    }
}

const char* Pel_ConfigStatus::getFieldNames() const { return layout_->fieldNames; }

}  // namespace PelRT
