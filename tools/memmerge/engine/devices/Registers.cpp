/*
 * Names the configuration registers, commands, parts of frame addresses and option and control
 * bits of the device families, and gathers them into eight vocabularies. Entries of the register
 * and command tables carry no number, so their position is their number and none may be moved or
 * left out. Fields carry their bits, the highest first, and valueOfField finds them by name. The
 * kind of a register says which role it has wherever it stands, so that the tables of different
 * families can be treated alike. Some tables are shared, and a change there reaches several
 * vocabularies.
 */
#include "tools/memmerge/engine/devices/Registers.h"

#include <algorithm>

namespace memmerge {
namespace {

using enum RegisterKind;

// Twelve registers, CRC at 0 to FLR at 11. There is none of the kind Identification, so a
// bitstream of these families can't be told by such a register. The text in front of the
// parenthesis is the short name, the rest an explanation.
constexpr ConfigRegister kTornelRegisters[] = {
    {"CRC (CRC Check)", Check},
    {"FAR (Frame Address)", FrameAddress},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output)", DaisyChain},
    {"COR (Configuration Option)", Options},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"FLR (Frame length)", FrameLength},
};
// The first twelve are those of Tornel at the same numbers. KEY and CBC take 12 and 13, which puts
// IDCODE at 14.
constexpr ConfigRegister kTornel2Registers[] = {
    {"CRC (CRC Check)", Check},
    {"FAR (Frame Address)", FrameAddress},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output)", DaisyChain},
    {"COR (Configuration Option)", Options},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"FLR (Frame length)", FrameLength},
    {"KEY (Initial key address)", Unrecognized},
    {"CBC (Initial CBC value)", Unrecognized},
    {"IDCODE (Product Identification)", Identification},
};
// There is no FLR and no KEY here, so what follows MFWR moves up: CBC is 11 instead of 13 and
// IDCODE 12 instead of 14. With the table of Tornel-II, a write of the identification would be
// shown as one to KEY.
constexpr ConfigRegister kTornel4Registers[] = {
    {"CRC (CRC Check)", Check},
    {"FAR (Frame Address)", FrameAddress},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output)", DaisyChain},
    {"COR (Configuration Option)", Options},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"CBC (Initial CBC value)", Unrecognized},
    {"IDCODE (Product Identification)", Identification},
    {"AXSS (User bitstream access)", Unrecognized},
};
// The last four are unknown to Tornel-6.
constexpr ConfigRegister kTornel5Registers[] = {
    {"CRC (CRC Check)", Check},
    {"FAR (Frame Address)", FrameAddress},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control 0)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output)", DaisyChain},
    {"COR (Configuration Option 0)", Options},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"CBC (Initial CBC value)", Unrecognized},
    {"IDCODE (Product Identification)", Identification},
    {"AXSS (User bitstream access)", Unrecognized},
    {"COR1 (Configuration option 1)", Options1},
    {"CSOB (Used for daisy chain parallel interface, similar to LOUT)", Unrecognized},
    {"WBSTAR (Warm boot start address)", BootAddress},
    {"TIMER (Watchdog timer register)", Timer},
    {"RBCRC0 (First read back CRC value)", Unrecognized},
    {"RBCRC1 (Pre-calculated read back CRC value)", ReadbackCheck},
    {"RBCRC2 (Subsequent read back CRC value)", Unrecognized},
    {"EFAR (Error Frame Address Register where the first ECC failure is detected)", Unrecognized},
    {"BOOTSTS (Boot history status)", Unrecognized},
    {"TESTMODE (Control internal test features)", Generic},
    {"CTL1 (Control 1)", Control1},
    {"MEMRD_PARAM (Memory read cycle parameters to make dcar & en_sa programmable)", Generic},
    {"DWC (Decrypt Word Count. Readable when CTL0[6]=0 (dec))", Generic},
    {"TRIM0 (E-Fuse Trim Bits)", Generic},
    {"TRIM1 (E-Fuse Trim Bits)", Generic},
};
// The two reserved entries hold the places 12 and 13, where Tornel-II has KEY and CBC. Without
// them IDCODE would slip from 14 to 12.
constexpr ConfigRegister kBrisca3Registers[] = {
    {"CRC (CRC Check)", Check},
    {"FAR (Frame Address)", FrameAddress},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output)", DaisyChain},
    {"COR (Configuration Option)", Options},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"FLR (Frame length)", FrameLength},
    {"Reserved", Unrecognized},
    {"Reserved", Unrecognized},
    {"IDCODE (Product Identification)", Identification},
    {"SNOWPLOW (Partial-reconfiguration)", Unrecognized},
    {"TEST (Test Pin)", Unrecognized},
};
// The frame address is split over two registers, which shifts FDRI and what follows by one: FDRI
// is 3 here and 2 in the older tables. The kind FrameAddress is at FAR_MAJ alone. COR1 has the
// kind Options and COR2 the kind Options1, so the numbers in their names are one higher than those
// in the kinds.
constexpr ConfigRegister kBrisca3aRegisters[] = {
    {"CRC (CRC Check)", Check},
    {"FAR_MAJ (Frame Address, Block and Major)", FrameAddress},
    {"FAR_MIN (Frame Address, Minor)", Unrecognized},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output for serial daisy chain)", DaisyChain},
    {"COR1 (Configuration Option 1)", Options},
    {"COR2 (Configuration Option 2)", Options1},
    {"PWRDN_REG (Power Down Option)", Generic},
    {"FLR (Frame Length)", FrameLength},
    {"IDCODE (Product Identification)", Identification},
    {"SNOWPLOW (Partial-reconfiguration)", Unrecognized},
    {"HC_OPT_REG (House Clean option)", Generic},
    {"Reserved", Unrecognized},
    {"CSBO (CSB output for parallel daisy chaining (just like the LOUT) )", Unrecognized},
    {"GENERAL1 (Rdbk  signature, Loadable program address)", Generic},
    {"GENERAL2 (Rdbk  signature, Loadable program address)", Generic},
    {"MODE_REG (Reboot mode)", Generic},
    {"PU_GWE (Gwe cycle during wakeup from power down)", Generic},
    {"PU_GTS (GTS cycle during wakeup from power down)", Generic},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"CCLK_FREQ (CCLK frequency select for master mode)", Generic},
    {"SEU_OPT (SEU option)", Generic},
    {"EXP_SIGN (32-bit pre-calculated SEU Readback signature)", Generic},
    {"RDBK_SIGN (32-bit accumulated Readback signature)", Unrecognized},
};
// Equal to Brisca-IIIa in number and kind up to IDCODE at 14. GENERAL3 to GENERAL5 then push the
// later ones back by three: MODE_REG goes from 21 to 24 and MFWR from 24 to 27. The last number is
// 34, more than five bits can hold.
constexpr ConfigRegister kBrisca6Registers[] = {
    {"CRC (CRC Check)", Check},
    {"FAR_MAJ (Frame Address, Block and Major)", FrameAddress},
    {"FAR_MIN (Frame Address, Minor)", Unrecognized},
    {"FDRI (Frame Data Input)", FrameData},
    {"FDRO (Frame Data Output)", Silent},
    {"CMD (Command)", Command},
    {"CTL (Control)", Control},
    {"MASK (Control Mask)", Mask},
    {"STAT (Status)", Silent},
    {"LOUT (Legacy Output for serial daisy chain)", DaisyChain},
    {"COR1 (Configuration Option 1)", Options},
    {"COR2 (Configuration Option 2)", Options1},
    {"PWRDN_REG (Power Down Option)", Generic},
    {"FLR (Frame Length)", FrameLength},
    {"IDCODE (Product Identification)", Identification},
    {"CWDT (Configuration Watchdog Timer)", Generic},
    {"HC_OPT_REG (House Clean option)", Generic},
    {"Reserved", Unrecognized},
    {"CSBO (CSB output for parallel daisy chaining (just like the LOUT) )", Unrecognized},
    {"GENERAL1 (Powerup self test or Loadable program address)", Generic},
    {"GENERAL2 (Powerup self test or Loadable program address or new spi opcode)", Generic},
    {"GENERAL3 (Golden bitstream address)", Generic},
    {"GENERAL4 (Golden bitstream address)", Generic},
    {"GENERAL5 (User defined register for fail-safe scheme)", Generic},
    {"MODE_REG (Reboot mode)", Generic},
    {"PU_GWE (Gwe cycle during wakeup from power down)", Generic},
    {"PU_GTS (GTS cycle during wakeup from power down)", Generic},
    {"MFWR (Multi-frame write)", MultiFrame},
    {"CCLK_FREQ (CCLK frequency select for master mode)", Generic},
    {"SEU_OPT (SEU option)", Generic},
    {"EXP_SIGN (32-bit pre-calculated SEU Readback signature)", Generic},
    {"RDBK_SIGN (32-bit accumulated Readback signature)", Unrecognized},
    {"BOOTSTS (Boot history)", Unrecognized},
    {"EYE_MASK (Mask for eye pins)", Generic},
    {"CBC_REG (Initial CBC Value)", Unrecognized},
};

// The index is the value written to the CMD register: 1 is WCFG, 7 is RCRC. The table ends at 9,
// so a value has to be compared with its size before it is used as an index.
constexpr const char* kTornelCommands[] = {
    "Reserved",
    "WCFG (Write Configuration Data)",
    "MFWR (Multi-Frame Write)",
    "LFRM (Last Frame)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "RCAP (Reset Capture)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B Signal)",
    "SWITCH (Switch CCLK Frequency)",
};
// Has four commands more than Tornel, GRESTORE at 10 to DESYNCH at 13. Number 3 is called DGHIGH
// here and LFRM there.
constexpr const char* kTornel2Commands[] = {
    "Reserved",
    "WCFG (Write Configuration Data)",
    "MFWR (Multi-Frame Write)",
    "DGHIGH (De-assertes GHIGH)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "RCAP (Reset Capture)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B Signal)",
    "SWITCH (Switch CCLK Frequency)",
    "GRESTORE (Pulse GRESTORE Signal)",
    "SHUTDOWN (Begin SHUTDOWN Sequence)",
    "GCAPTURE (Pulse GCAPTURE Signal, One Shot)",
    "DESYNCH (Force Realignment to 32 Bits)",
};
// Command 0 is NULL here, a real command, where Tornel-II has a reserved entry. DRTEST at 14 is
// new; 1 to 13 are those of Tornel-II.
constexpr const char* kTornel4Commands[] = {
    "NULL (Command Pipeline Shifting)",
    "WCFG (Write Configuration Data)",
    "MFWR (Multi-Frame Write)",
    "DGHIGH (De-asserts GHIGH)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "RCAP (Reset Capture)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B Signal)",
    "SWITCH (Switch CCLK Frequency)",
    "GRESTORE (Pulse GRESTORE Signal)",
    "SHUTDOWN (Begin SHUTDOWN Sequence)",
    "GCAPTURE (Pulse GCAPTURE Signal, One Shot)",
    "DESYNCH (Force Realignment to 32 Bits)",
    "DRTEST (Run Data-Retention test.)",
};
// Serves Tornel-6 as well. DRTEST keeps its place although it is no longer supported, because
// IPROG has to stay at 15, CRCC at 16 and LTIMER at 17.
constexpr const char* kTornel5Commands[] = {
    "NULL (Command Pipeline Shifting)",
    "WCFG (Write configuration data)",
    "MFW (Multi-frame write)",
    "DGHIGH/LFRM (De-asserts GHIGH)",
    "RCFG (Read configuration data)",
    "START (Begin STARTUP sequence)",
    "RCAP (Reset CAPTURE)",
    "RCRC (Reset CRC)",
    "AGHIGH (Asserts GHIGH)",
    "SWITCH (Switch CCLK frequency)",
    "GRESTORE (Pulse GRESTORE signal)",
    "SHUTDOWN (Begin SHUTDOWN sequence)",
    "GCAPTURE (Pulse GCAPTURE signal (one shot) )",
    "DESYNCH (Force Realignment to 32 Bits)",
    "DRTEST (No longer supported)",
    "IPROG (Internal PROG for triggering warm boot)",
    "CRCC (Rre-calculate first read back CRC value after reconfig)",
    "LTIMER (reload watchdog timer)",
};
// Ends with DESYNCH at 13 as in Tornel-II, but 0 is NULL and 3 is LFRM, so the table can't be
// shared.
constexpr const char* kBrisca3Commands[] = {
    "NULL (Command Pipeline Shifting)",
    "WCFG (Write Configuration Data)",
    "MFWR (Multi-Frame Write)",
    "LFRM (Last frame)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "RCAP (Reset Capture)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B Signal)",
    "SWITCH (Switch CCLK Frequency)",
    "GRESTORE (Pulse GRESTORE Signal)",
    "SHUTDOWN (Begin SHUTDOWN Sequence)",
    "GCAPTURE (Pulse GCAPTURE Signal, One Shot)",
    "DESYNCH (Force Realignment to 32 Bits)",
};
// The numbers up to 13 have the meaning that they have in Brisca-III, in part with other words;
// REBOOT at 14 comes on top.
constexpr const char* kBrisca3aCommands[] = {
    "NULL (Command Pipeline Shifting)",
    "WCFG (Write Configuration Data)",
    "MFW (Multi-Frame Write)",
    "LFRM (Last frame, release GHIGH)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "RCAP (Reset Capture)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B)",
    "SWITCH (Switch CCLK Frequency)",
    "GRESTORE (Pulse GRESTORE Signal)",
    "SHUTDOWN (Begin SHUTDOWN Sequence)",
    "GCAPTURE (Pulse GCAPTURE Signal)",
    "DESYNCH (Resets Internal Data Align Logic)",
    "REBOOT (Generate REBOOT_RST)",
};
// Number 6 is DESFW here and not RCAP as in the other tables, and SFW is added at 15. The table of
// Brisca-IIIa would therefore give a wrong text for 6 and none for 15.
constexpr const char* kBrisca6Commands[] = {
    "NULL (Command Pipeline Shifting)",
    "WCFG (Write Configuration Data)",
    "MFW (Multi-Frame Write)",
    "LFRM (Last frame, release GHIGH)",
    "RCFG (Read Configuration Data)",
    "START (Begin Startup Sequence)",
    "DESFW (Disable Super-Frame write and go back to normal frame write)",
    "RCRC (Reset CRC)",
    "AGHIGH (Assert GHIGH_B)",
    "SWITCH (Switch CCLK Frequency)",
    "GRESTORE (Pulse GRESTORE Signal)",
    "SHUTDOWN (Begin SHUTDOWN Sequence)",
    "GCAPTURE (Pulse GCAPTURE Signal)",
    "DESYNCH (Resets Internal Data Align Logic)",
    "REBOOT (Generate REBOOT_RST)",
    "SFW (Super-Frame write)",
};

// Shared by Tornel, Tornel-II and Brisca-III, and just the block type is named. Block RAM, type 1
// in bits 26 and 25, is 1 << 25 = 0x02000000. The blanks at the end belong to the name, so a
// search by name would have to include them.
constexpr ConfigFieldType kTornelAddress[] = {{"Block type (CLB 0 or BRAM 1)   ", 26, 25}};
// Bits 28 to 26 lie outside a word of 16 bits, so the address has to be seen as one value of 32
// bits. Type 1 is 1 << 26 = 0x04000000.
constexpr ConfigFieldType kBrisca3aAddress[] = {{"Block type (CLB 0 or BRAM 1)   ", 28, 26}};
// Three bits that start at 28, so type 1 is 0x10000000 and PCFG, type 3, is 0x30000000.
constexpr ConfigFieldType kBrisca6Address[] = {{"Block type (CLB 0, BRAM 1, IOB 2 or PCFG 3)", 30, 28}};
// The order is that of the listing and not of the bits: the half in bit 22 comes second but lies
// above the block type. For 0x104103 the type is 2, the half 0, the row 1, the major address 4 and
// the minor address 3. The names are filled with blanks to one length.
constexpr ConfigFieldType kTornel4Address[] = {
    {"Block type (CLB 0, BRAM interconnect 1, or BRAM 2) ", 21, 19},
    {"Top/Botton half rows (Top 0 or Bottom 1)           ", 22, 22},
    {"Row address (Row group address)                    ", 18, 14},
    {"Major address (Column address)                     ", 12, 6},
    {"Minor address (Frame address)                      ", 5, 0},
};
// The type moves above the half here, to bits 23 to 21, and the major address is eight bits wide.
// For 0x310185 the type is 1, the half 1, the row 2, the major address 3 and the minor address 5.
// Tornel-6 uses the table too.
constexpr ConfigFieldType kTornel5Address[] = {
    {"Block type (CLB 0 or BRAM 1)             ", 23, 21},
    {"Top/Botton half rows (Top 0 or Bottom 1) ", 20, 20},
    {"Row address (Row group address)          ", 19, 15},
    {"Major address (Column address)           ", 14, 7},
    {"Minor address (Frame address)            ", 6, 0},
};

// Has no CRC_BYPASS, so valueOfField gives 0 for it with this family. SHUTDOWN is an option bit
// here; the later option tables have none of that name.
constexpr ConfigFieldType kTornelOptions[] = {
    {"DONE_PIPE", 30, 30}, {"DRIVE_DONE", 29, 29}, {"SINGLE", 28, 28},   {"OSCFSEL", 26, 22},
    {"SSCLKSRC", 21, 20},  {"LOCK_WAIT", 19, 16},  {"SHUTDOWN", 15, 15}, {"DONE_CYCLE", 14, 12},
    {"LOCK_CYCLE", 11, 9}, {"GTS_CYCLE", 8, 6},    {"GWE_CYCLE", 5, 3},  {"GSR_CYCLE", 2, 0}};
// SBITS lies in bits 8 and 7, but in 5 and 4 in the other control tables. That is why code should
// ask for a field by name and not use a fixed mask.
constexpr ConfigFieldType kTornelControl[] = {{"SBITS", 8, 7},    {"PERSIST", 6, 6},  {"BCLK_TEST", 5, 5},
                                              {"VGG_TEST", 4, 4}, {"GPWRDN", 3, 3},   {"DSPMP2", 2, 2},
                                              {"DSPMP1", 1, 1},   {"GST_USR_B", 0, 0}};
// CRC_BYPASS is bit 29, so a register value of 0x20000000 has this option set and no other.
// MATCH_CYCLE is new between DONE_CYCLE and LOCK_CYCLE, which moves the three lower cycles down by
// three bits: LOCK_CYCLE goes from 11 to 9 down to 8 to 6.
constexpr ConfigFieldType kTornel2Options[] = {
    {"CRC_BYPASS", 29, 29}, {"PWRDWN_STAT", 28, 28}, {"SHUT_RST_DCI", 27, 27}, {"SHUT_RST_DCM", 26, 26},
    {"DONE_PIPE", 25, 25},  {"DRIVE_DONE", 24, 24},  {"SINGLE", 23, 23},       {"OSCFSEL", 22, 17},
    {"SSCLKSRC", 16, 15},   {"DONE_CYCLE", 14, 12},  {"MATCH_CYCLE", 11, 9},   {"LOCK_CYCLE", 8, 6},
    {"GTS_CYCLE", 5, 3},    {"GWE_CYCLE", 2, 0}};
// SBITS is also what the family takes as the flag of encryption, since there is no separate bit
// for that. Its two bits together make the value, so 0x10 gives 1 and 0x30 gives 3.
constexpr ConfigFieldType kTornel2Control[] = {{"DISABLE_POR", 6, 6}, {"SBITS", 5, 4},
                                               {"PERSIST", 3, 3},     {"BCLK_TEST_B", 2, 2},
                                               {"VGG_TEST", 1, 1},    {"GST_USR_B", 0, 0}};
// CRC_BYPASS is bit 28, one below its place in Tornel-II. The fields from SHUT_RST_DCI at bit 27
// downwards are where Tornel-II has them.
constexpr ConfigFieldType kTornel4Options[] = {
    {"CRC_BYPASS", 28, 28}, {"SHUT_RST_DCI", 27, 27}, {"SHUT_RST_DCM", 26, 26}, {"DONE_PIPE", 25, 25},
    {"DRIVE_DONE", 24, 24}, {"SINGLE", 23, 23},       {"OSCFSEL", 22, 17},      {"SSCLKSRC", 16, 15},
    {"DONE_CYCLE", 14, 12}, {"MATCH_CYCLE", 11, 9},   {"LOCK_CYCLE", 8, 6},     {"GTS_CYCLE", 5, 3},
    {"GWE_CYCLE", 2, 0}};
// DEC at bit 6 is the flag of encryption for this family, apart from SBITS in bits 5 and 4. In
// Tornel-II bit 6 is DISABLE_POR, which is at 7 here, so reading a value with the wrong table
// would mix up the two.
constexpr ConfigFieldType kTornel4Control[] = {{"ICAP_SELECT", 30, 30},
                                               {"READ_DLINEB", 29, 29},
                                               {"ENABLE_CLAMP", 28, 28},
                                               {"VBGSEL", 27, 23},
                                               {"VBGDLLSEL", 22, 18},
                                               {"VGGSEL", 17, 13},
                                               {"EN_OT_PWRDWN", 12, 12},
                                               {"DIS_VGG", 11, 11},
                                               {"START_RSR_BOT", 10, 10},
                                               {"START_RSR_TOP", 9, 9},
                                               {"GLUTMASK_B", 8, 8},
                                               {"DISABLE_POR", 7, 7},
                                               {"DEC", 6, 6},
                                               {"SBITS", 5, 4},
                                               {"PERSIST", 3, 3},
                                               {"VGG_TEST", 2, 2},
                                               {"EN_VTEST", 1, 1},
                                               {"GTS_USR_B", 0, 0}};
// PWRDWN_STAT takes bit 27, which is SHUT_RST_DCI in Tornel-4. Bit 26 has no name, so nothing is
// told about it when it is set.
constexpr ConfigFieldType kTornel5Options[] = {
    {"CRC_BYPASS", 28, 28}, {"PWRDWN_STAT", 27, 27}, {"DONE_PIPE", 25, 25}, {"DRIVE_DONE", 24, 24},
    {"SINGLE", 23, 23},     {"OSCFSEL", 22, 17},     {"SSCLKSRC", 16, 15},  {"DONE_CYCLE", 14, 12},
    {"MATCH_CYCLE", 11, 9}, {"LOCK_CYCLE", 8, 6},    {"GTS_CYCLE", 5, 3},   {"GWE CYCLE", 2, 0}};
// Describes CTL0; the second control register has a table of its own. Bit 29 has no name here, and
// bits 10 and 9 are DIS_FALLBACK and DIS_ABORT, where Tornel-4 has the two START_RSR bits. DEC
// stays at 6.
constexpr ConfigFieldType kTornel5Control[] = {{"EFUSE_KEY", 31, 31},
                                               {"ICAP_SELECT", 30, 30},
                                               {"ENABLE_CLAMP", 28, 28},
                                               {"VBGSEL", 27, 23},
                                               {"VBGDLLSEL", 22, 18},
                                               {"VGGSEL", 17, 13},
                                               {"EN_OT_PWRDWN", 12, 12},
                                               {"DIS_VGG", 11, 11},
                                               {"DIS_FALLBACK", 10, 10},
                                               {"DIS_ABORT", 9, 9},
                                               {"GLUTMASK_B", 8, 8},
                                               {"DISABLE_POR", 7, 7},
                                               {"DEC", 6, 6},
                                               {"SBITS", 5, 4},
                                               {"PERSIST", 3, 3},
                                               {"VGG_TEST", 2, 2},
                                               {"EN_VTEST", 1, 1},
                                               {"GTS_USR_B", 0, 0}};
// Belongs to COR1, the register of the kind Options1. The bits between the fields, such as 24, 23
// and 16 to 13, are left without a name.
constexpr ConfigFieldType kTornel5Options1[] = {{"ERROR_STAT_NON_STICKY", 25, 25},
                                                {"EFUSE_VPP_SEL", 22, 19},
                                                {"BSPI_KEEP", 18, 18},
                                                {"PERSISIT_DEASSERT_AT_DESYNCH", 17, 17},
                                                {"EFUSE_RIGHT", 12, 12},
                                                {"EFUSE_LEFT", 11, 11},
                                                {"EN_VPP_GEN_EFUSE", 10, 10},
                                                {"RBCRC_NO_PIN", 9, 9},
                                                {"RBCRC_EN", 8, 8},
                                                {"RBCRC_SEL", 7, 7},
                                                {"CFG_MCLK_OFF", 5, 5},
                                                {"BPI_1ST_READ_CYCLES", 3, 2},
                                                {"BPI_PAGE_SIZE", 1, 0}};
// Belongs to CTL1. The lower ten bits are two numbers of five bits, VBGVGGSEL in 9 to 5 and
// VGGSEL2 in 4 to 0: 0x25 is 1 in the first and 5 in the second.
constexpr ConfigFieldType kTornel5Control1[] = {{"ADRV_SPLY_ENABLE", 12, 12},
                                                {"EN_TALL_MFW", 11, 11},
                                                {"VGGSEL3", 10, 10},
                                                {"VBGVGGSEL", 9, 5},
                                                {"VGGSEL2", 4, 0}};
// As for Tornel-5 but without CRC_BYPASS: bit 28 has no name, and a search for the field ends with
// 0 whatever the register holds.
constexpr ConfigFieldType kTornel6Options[] = {
    {"PWRDWN_STAT", 27, 27}, {"DONE_PIPE", 25, 25}, {"DRIVE_DONE", 24, 24}, {"SINGLE", 23, 23},
    {"OSCFSEL", 22, 17},     {"SSCLKSRC", 16, 15},  {"DONE_CYCLE", 14, 12}, {"MATCH_CYCLE", 11, 9},
    {"LOCK_CYCLE", 8, 6},    {"GTS_CYCLE", 5, 3},   {"GWE CYCLE", 2, 0}};
// DEC, SBITS and PERSIST keep their places from Tornel-5, so the flag of encryption is found in
// the same way. ENABLE_CLAMP, VGGSEL and DIS_VGG are gone from here; they are in the second
// control register of this family.
constexpr ConfigFieldType kTornel6Control[] = {
    {"EFUSE_KEY", 31, 31},     {"ICAP_SELECT", 30, 30},  {"SEC_ALL", 29, 29},   {"SEC_STATUS", 14, 14},
    {"ERROR_NO_INIT", 17, 13}, {"EN_OT_PWRDWN", 12, 12}, {"SEC_ERROR", 11, 11}, {"DIS_FALLBACK", 10, 10},
    {"DIS_ABORT", 9, 9},       {"GLUTMASK_B", 8, 8},     {"ECC_FAR_SEL", 7, 7}, {"DEC", 6, 6},
    {"SBITS", 5, 4},           {"PERSIST", 3, 3},        {"GTS_USR_B", 0, 0}};
// Fields that exist in Tornel-5 too may have another width: EFUSE_VPP_SEL has five bits, 23 to 19,
// instead of four. Bit 25 is TYP3SUE_DIS here and ERROR_STAT_NON_STICKY there, so the tables can't
// stand in for each other.
constexpr ConfigFieldType kTornel6Options1[] = {{"SMON_PARTIAL_RECONFIG", 31, 31},
                                                {"SWECC_SEL", 30, 30},
                                                {"RBCRC_FREQ", 29, 27},
                                                {"RBCRC_INT_OSC", 26, 26},
                                                {"TYP3SUE_DIS", 25, 25},
                                                {"EN_CGF_PULSE", 24, 24},
                                                {"EFUSE_VPP_SEL", 23, 19},
                                                {"BSPI_KEEP", 18, 18},
                                                {"PERSISIT_DEASSERT_AT_DESYNCH", 17, 17},
                                                {"RBCRC_ACTION", 16, 15},
                                                {"FUSE_TPREF_SEL", 14, 13},
                                                {"EFUSE_PRG_RED", 12, 12},
                                                {"EFUSE_PRG_PRI", 11, 11},
                                                {"EN_VPP_GEN_EFUSE", 10, 10},
                                                {"RBCRC_NO_PIN", 9, 9},
                                                {"RBCRC_EN", 8, 8},
                                                {"SWCRC_SEL", 7, 7},
                                                {"CFG_MCLK_OFF", 5, 5},
                                                {"FUSE_NO_CDR", 4, 4},
                                                {"BPI_1ST_READ_CYCLES", 3, 2},
                                                {"BPI_PAGE_SIZE", 1, 0}};
// VGGSEL2 lies in bits 10 to 6, while Tornel-5 has it in 4 to 0. The value 0x40 is thus 1 in this
// field, but would be 0 with the table of Tornel-5.
constexpr ConfigFieldType kTornel6Control1[] = {{"ICAP_ENCRYPT", 20, 20},
                                                {"ICAP_SWITCH_AUTO", 19, 19},
                                                {"ICAP_SWITCH_EN", 18, 18},
                                                {"VGGSEL", 17, 13},
                                                {"ADRV_SPLY_ENABLE", 12, 12},
                                                {"EN_TALL_MFW", 11, 11},
                                                {"VGGSEL2", 10, 6},
                                                {"VGG_T4_OPT", 5, 5},
                                                {"VGG_OPT_DRV", 4, 4},
                                                {"ENABLE_CLAMP", 3, 3},
                                                {"DIS_VGG", 2, 2}};
// Bits 22 to 17, a single OSCFSEL in Tornel-II, are divided into CCLKFSEL with four bits and
// BCLKFSEL with two. CRC_BYPASS is bit 29 as there, and the cycles are in the same places.
constexpr ConfigFieldType kBrisca3Options[] = {
    {"VRDSEL", 31, 30},     {"CRC_BYPASS", 29, 29}, {"SHUT_RST_DCM", 26, 26}, {"DONE_PIPE", 25, 25},
    {"DRIVE_DONE", 24, 24}, {"SINGLE", 23, 23},     {"CCLKFSEL", 22, 19},     {"BCLKFSEL", 18, 17},
    {"SSCLKSRC", 16, 15},   {"DONE_CYCLE", 14, 12}, {"MATCH_CYCLE", 11, 9},   {"LOCK_CYCLE", 8, 6},
    {"GTS_CYCLE", 5, 3},    {"GWE_CYCLE", 2, 0}};
// The control fields of Tornel-II without DISABLE_POR, so bit 6 has no name.
constexpr ConfigFieldType kBrisca3Control[] = {
    {"SBITS", 5, 4}, {"PERSIST", 3, 3}, {"BCLK_TEST_B", 2, 2}, {"VGG_TEST", 1, 1}, {"GST_USR_B", 0, 0}};
// These fields fit into 16 bits. Those for the cycles of the start-up aren't among them but in the
// second option register, and CRC_BYPASS is bit 4. Brisca6 uses this table too, so a change has to
// suit both.
constexpr ConfigFieldType kBrisca3aOptions[] = {
    {"DRIVE_AWAKE", 15, 15}, {"VGG_SOURCE", 13, 12}, {"VGG_LEVEL", 11, 8}, {"VRDSEL", 7, 5},
    {"CRC_BYPASS", 4, 4},    {"DONE_PIPE", 3, 3},    {"DRIVE_DONE", 2, 2}, {"SSCLKSRC", 1, 0}};
// Bit 6 is called ENCRYPT, and the family names it that way for its flag. A new name here has to
// be changed in the device table as well, or the search would give 0.
constexpr ConfigFieldType kBrisca3aControl[] = {{"EN_MBOOT", 7, 7}, {"ENCRYPT", 6, 6}, {"SBITS", 5, 4},
                                                {"PERSIST", 3, 3},  {"ICAP", 2, 2},    {"VGG_TEST", 1, 1},
                                                {"GTS_USR_B", 0, 0}};
// Holds the cycles in bits 11 to 0, three bits each: 0x0200 is a DONE_CYCLE of 1, with the other
// cycles at 0.
constexpr ConfigFieldType kBrisca3aOptions1[] = {
    {"ICAP_BYPASS", 15, 15}, {"GLUTMASK", 14, 14}, {"BPI_DIV8", 13, 13}, {"SINGLE", 12, 12},
    {"DONE_CYCLE", 11, 9},   {"LCK_CYCLE", 8, 6},  {"GTS_CYCLE", 5, 3},  {"GWE_CYCLE", 2, 0}};
// Bit 6 has the place of ENCRYPT in Brisca-IIIa but the name DEC, so the two families need
// different flag names. Bits 2 and 1 also have another meaning, USE_EFUSE_KEY and
// CRC_EXTSTAT_DISABLE.
constexpr ConfigFieldType kBrisca6Control[] = {{"EN_MBOOT", 7, 7},      {"DEC", 6, 6},
                                               {"SBITS", 5, 4},         {"PERSIST", 3, 3},
                                               {"USE_EFUSE_KEY", 2, 2}, {"CRC_EXTSTAT_DISABLE", 1, 1},
                                               {"GTS_USR_B", 0, 0}};
// The cycles are those of Brisca-IIIa. Of the upper four bits, BPI_DIV8 at 13 is the one that
// stays the same; bit 12 is DIS_VRD_REG and no longer SINGLE.
constexpr ConfigFieldType kBrisca6Options1[] = {
    {"RESET_ON_ERROR", 15, 15}, {"BPI_DIV16", 14, 14}, {"BPI_DIV8", 13, 13}, {"DIS_VRD_REG", 12, 12},
    {"DONE_CYCLE", 11, 9},      {"LCK_CYCLE", 8, 6},   {"GTS_CYCLE", 5, 3},  {"GWE_CYCLE", 2, 0}};

// 29 registers less 4 leaves 25, the numbers 0 to 24, so CTL1 is the last one that Tornel-6 has.
// This holds as long as the four stay at the end: a register added behind TRIM1 would bring
// MEMRD_PARAM into the list.
constexpr std::size_t kTornel6Registers = std::size(kTornel5Registers) - 4;

}  // namespace

// The tables are given by position: registers, commands, address, options, control. Two of one
// type, such as options and control, could be exchanged without an error from the compiler.
const Vocabulary kTornelVocabulary = {
    14, kTornelRegisters, kTornelCommands, kTornelAddress, kTornelOptions, kTornelControl};
// Takes the address table of Tornel, but registers, commands and bits of its own.
const Vocabulary kTornel2Vocabulary = {
    4, kTornel2Registers, kTornel2Commands, kTornelAddress, kTornel2Options, kTornel2Control};
// Registers of the kinds Options1 and Control1 don't occur in this family, so the last two tables
// are left out.
const Vocabulary kTornel4Vocabulary = {
    4, kTornel4Registers, kTornel4Commands, kTornel4Address, kTornel4Options, kTornel4Control};
// Has registers of the kinds Options1 and Control1, at 14 and 24, and so fills the last two places
// as well.
const Vocabulary kTornel5Vocabulary = {5,
                                       kTornel5Registers,
                                       kTornel5Commands,
                                       kTornel5Address,
                                       kTornel5Options,
                                       kTornel5Control,
                                       kTornel5Options1,
                                       kTornel5Control1};
// The inner pair is the start of the shared register table and the number of entries to use, so
// the last four are cut off without a copy. Commands and addresses are those of Tornel-5; the four
// tables of bits are its own.
const Vocabulary kTornel6Vocabulary = {5,
                                       {kTornel5Registers, kTornel6Registers},
                                       kTornel5Commands,
                                       kTornel5Address,
                                       kTornel6Options,
                                       kTornel6Control,
                                       kTornel6Options1,
                                       kTornel6Control1};
// The address table is that of Tornel, with the block type in bits 26 and 25.
const Vocabulary kBrisca3Vocabulary = {
    4, kBrisca3Registers, kBrisca3Commands, kTornelAddress, kBrisca3Options, kBrisca3Control};
// There is a second option table for COR2 but none for a second control register, because no
// register here has the kind Control1.
const Vocabulary kBrisca3aVocabulary = {6,
                                        kBrisca3aRegisters,
                                        kBrisca3aCommands,
                                        kBrisca3aAddress,
                                        kBrisca3aOptions,
                                        kBrisca3aControl,
                                        kBrisca3aOptions1};
// The options are those of Brisca-IIIa, as COR1 has the same fields in both; COR2 and the control
// register differ and have tables of their own.
const Vocabulary kBrisca6Vocabulary = {6,
                                       kBrisca6Registers,
                                       kBrisca6Commands,
                                       kBrisca6Address,
                                       kBrisca3aOptions,
                                       kBrisca6Control,
                                       kBrisca6Options1};

// Lets callers use one field name for families that keep it in different bits, such as CRC_BYPASS
// at 29, 28 or 4. The fields have to be those of the register that the value was written to.
std::uint32_t valueOfField(std::span<const ConfigFieldType> fields, std::string_view name,
                           std::uint32_t value) {
    // Names are compared in full and with their case. If a name occurred twice, the first entry
    // would be taken.
    const auto field = std::ranges::find(fields, name, &ConfigFieldType::name);
    // A missing field and a field that holds 0 give the same result. Where the difference matters,
    // the caller has to search the table itself.
    return field == fields.end() ? 0 : field->of(value);
}

}  // namespace memmerge
