#include "engine/fpga/detail/DeviceCodes.h"

#include <cstdlib>
#include <sstream>
#include <string>

#include "engine/fpga/detail/FamilyTable.h"
#include "engine/util/Pel_Util.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace PelRT {
namespace {

std::string makersValue(const char* key) {
    for (const std::string& folder :
         {Pel_Util::getDataDirPath(), Pel_Util::getEngineLibDirPath("libPelFpga") + "/../../data/pel/"}) {
        const StaticAcdRead maker((folder + "maker.acd").c_str(), nullptr, nullptr, true, false, false);
        if (const char* const value = maker.getkeyeddata(key)) return value;
    }
    return {};
}

bool isListed(const char* key, std::uint32_t code) {
    std::istringstream list(makersValue(key));
    for (std::string number; std::getline(list, number, ',');) {
        if (std::strtoull(number.c_str(), nullptr, 16) == code) return true;
    }
    return false;
}

}  // namespace

bool startsByDisable(std::uint32_t idcode) {
    constexpr std::uint32_t kFamilyCode = 32, kFirstGoodRevision = 2;
    return idcodeFamilyCode(idcode) == kFamilyCode && (idcode >> 17 & 0xF) == 1 &&
           idcode >> 28 < kFirstGoodRevision && isListed("MANUFACTURER", idcode & 0xFFF);
}

bool isEngineeringSample(std::uint32_t idcode) { return isListed("ENGINEERING_SAMPLES", idcode); }

}  // namespace PelRT
