// Family and core voltage of a bit file's part.
#include <span>

#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DEVKEY.h"
#include "tools/bitstream/bitfile/BS_BITFILE.h"
#include "tools/bitstream/detail/Messages.h"

namespace {

template <class Value>
struct Named {
    const char* name;
    Value value;
};

// What the device data say.
constexpr Named<FAMILY> kFamilyWords[] = {
    {"FT000", FAMILY_TORNEL},  {"FT2", FAMILY_TORNEL2},   {"FT4", FAMILY_TORNEL4}, {"FT5", FAMILY_TORNEL5},
    {"FB3E", FAMILY_BRISCA3E}, {"FB3A", FAMILY_BRISCA3A}, {"FT6", FAMILY_TORNEL6}, {"FB6", FAMILY_BRISCA6},
};
constexpr Named<VOLTS> kVoltageWords[] = {
    {"5", VOLTS_5_0},   {"5.5", VOLTS_5_0}, {"3.3", VOLTS_3_3}, {"2.5", VOLTS_2_5}, {"1.8", VOLTS_1_8},
    {"1.5", VOLTS_1_5}, {"1.2", VOLTS_1_2}, {"1", VOLTS_1_0},   {"1.0", VOLTS_1_0},
};

// Without device data: patterns for the architecture's name, of which the first that fits counts.
constexpr Named<FAMILY> kFamilyOfArchitecture[] = {
    {"dq2*", FAMILY_DQ2000},       {"dq3*", FAMILY_DQ3000},       {"dq47*", FAMILY_DQ47},
    {"dq4*", FAMILY_DQ4000},       {"brisca2*", FAMILY_TORNEL},   {"brisca3a", FAMILY_BRISCA3A},
    {"brisca3*", FAMILY_TORNEL2},  {"brisca4*", FAMILY_TORNEL2},  {"brisca*", FAMILY_DQ4000},
    {"dq52*", FAMILY_DQ5200},      {"dq62*", FAMILY_DQ6200},      {"tornel2*", FAMILY_TORNEL2},
    {"tornel5", FAMILY_TORNEL5},   {"tornel4", FAMILY_TORNEL4},   {"qtornel", FAMILY_TORNEL},
    {"qrtornel", FAMILY_TORNEL},   {"qtornele", FAMILY_TORNEL},   {"qtornel2", FAMILY_TORNEL2},
    {"qrtornel2", FAMILY_TORNEL2}, {"qtornel2p", FAMILY_TORNEL2}, {"tornel*", FAMILY_TORNEL},
    {"ravendel*", FAMILY_TORNEL2}, {"abrisca2e", FAMILY_TORNEL},  {"abrisca3", FAMILY_TORNEL2},
};
constexpr Named<VOLTS> kVoltageOfArchitecture[] = {
    {"dq3000", VOLTS_5_0},    {"dq3000a", VOLTS_5_0},   {"dq3100", VOLTS_5_0},   {"dq3100a", VOLTS_5_0},
    {"dq4000", VOLTS_5_0},    {"dq4000e", VOLTS_5_0},   {"dq4000ex", VOLTS_5_0}, {"brisca", VOLTS_5_0},
    {"dq5200", VOLTS_5_0},    {"dq3000l", VOLTS_3_3},   {"dq3100l", VOLTS_3_3},  {"dq4000l", VOLTS_3_3},
    {"dq4000xl", VOLTS_3_3},  {"dq4000xla", VOLTS_3_3}, {"briscaxl", VOLTS_3_3}, {"dq5200l", VOLTS_3_3},
    {"dq4000xv", VOLTS_2_5},  {"brisca2", VOLTS_2_5},   {"tornel", VOLTS_2_5},   {"qtornel", VOLTS_2_5},
    {"qrtornel", VOLTS_2_5},  {"brisca2e", VOLTS_1_8},  {"tornele", VOLTS_1_8},  {"qtornele", VOLTS_1_8},
    {"abrisca2e", VOLTS_1_8}, {"tornel2", VOLTS_1_5},   {"tornel2p", VOLTS_1_5}, {"qtornel2", VOLTS_1_5},
    {"qrtornel2", VOLTS_1_5}, {"qtornel2p", VOLTS_1_5}, {"tornel4", VOLTS_1_2},  {"brisca3", VOLTS_1_0},
    {"brisca3e", VOLTS_1_0},  {"brisca4", VOLTS_1_0},   {"ravendel", VOLTS_1_0}, {"abrisca3", VOLTS_1_0},
};

// How one property of a part is found.
template <class Value>
struct Property {
    const char* key;
    std::span<const Named<Value>> words;
    const char* wrongWord;  // message
    std::span<const Named<Value>> architectures;

    Value of(const PM_DEVKEY* data, const std::string& architecture) const {
        if (const auto word = data ? data->GetStringByKey(key) : ""; !word.empty()) {
            for (const auto& [name, value] : words) {
                if (word == name) return value;
            }
            BS_MESSAGE.issueFatal(bitimage::kFailure, wrongWord, word);
        }
        for (const auto& [pattern, value] : architectures) {
            if (UT_STR::IMatch(architecture.c_str(), pattern)) return value;
        }
        BS_MESSAGE.issueWarning("Unsupported device family <%s> for bitfile.\n", architecture);
        return Value();
    }
};

constexpr Property<FAMILY> kFamily = {"BSFAMILY", kFamilyWords, "Invalid family %s found in bsdata.acd\n",
                                      kFamilyOfArchitecture};
constexpr Property<VOLTS> kVoltage = {
    "BSVOLTAGE", kVoltageWords, "Invalid voltage string %s found in bsdata.acd\n", kVoltageOfArchitecture};

}  // namespace

FAMILY BS_BITFILE::getfamily() const { return kFamily.of(deviceData.get(), archName); }

VOLTS BS_BITFILE::getvoltage() const { return kVoltage.of(deviceData.get(), archName); }
