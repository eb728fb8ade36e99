#include "personality/PM_DEVKEY.h"

#include <array>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_PIC.h"
#include "personality/detail/DeviceData.h"
#include "personality/detail/PMPicImp.h"

namespace {

using Text = PM_DEVKEY::Text;

char first(const char* separator) { return separator ? *separator : 0; }

// Keeps a field for the thread that asked, until it has asked for four more.
const char* keep(const Text& field) {
    static thread_local std::array<Text, 4> kept;
    static thread_local std::size_t last = 0;
    if (field.empty()) return nullptr;
    last = (last + 1) % kept.size();
    return (kept[last] = field).c_str();
}

std::int32_t toNumber(const Text& field) { return UT_STR::AToI(field.c_str()); }

StaticAcdRead openFor(const char* file, const PMSpecImp* module, const PartKeys& part,
                      DeviceDataFlags flags) {
    if (module) return openDeviceData(file, *module, part, flags);
    if (!flags.quiet) PORT_MESSAGE("DeviceTraits").issueInternal("No PM_SPEC specified.\n");
    return {nullptr, nullptr, nullptr, true, false, false};
}

}  // namespace

constinit thread_local short PM_DEVKEY::myret1 = 0;
constinit thread_local short PM_DEVKEY::myret2 = 0;

PM_DEVKEY::PM_DEVKEY(const char* file, const PM_SPEC* module, bool quiet, bool merge, bool usecache)
    : PM_DEVKEY(openFor(file, module ? &module->imp() : nullptr, kNoPart, {quiet, merge, usecache}),
                usecache) {}

PM_DEVKEY::PM_DEVKEY(const char* file, const PM_PIC* part, bool quiet, bool merge, bool usecache)
    : PM_DEVKEY(openFor(file, part ? &part->imp() : nullptr,
                        part ? static_cast<const PMPicImp&>(part->imp()).partKeys() : kNoPart,
                        {quiet, merge, usecache}),
                usecache) {}

Text PM_DEVKEY::GetStringByKey(const char* key, char sep1, short index1, char sep2, short index2) const {
    return GetStringByString(reader_.getkeyeddata(key), sep1, index1, sep2, index2);
}

Text PM_DEVKEY::GetStringByString(const char* text, char sep1, short index1, char sep2, short index2) const {
    return StaticAcdRead::GetStringFromString(text, sep1, index1, sep2, index2);
}

Text PM_DEVKEY::GetArchStringByKey(const char* key, char sep1, short index1, char sep2, short index2) const {
    const Text archKey = Text(key) + "_" + GetStringByKey("ARCH_NAME");
    return GetStringByKey(archKey.c_str(), sep1, index1, sep2, index2);
}

const char* PM_DEVKEY::getstringbykey(const char* key, const char* sep1, short index1, const char* sep2,
                                      short index2) const {
    return getstringbystring(reader_.getkeyeddata(key), sep1, index1, sep2, index2);
}

const char* PM_DEVKEY::getstringbystring(const char* text, const char* sep1, short index1, const char* sep2,
                                         short index2) const {
    return keep(reader_.GetStringByString(text, sep1, index1, sep2, index2));
}

std::int32_t PM_DEVKEY::GetInt32ByKey(const char* key, const char* sep1, short index1, const char* sep2,
                                      short index2) const {
    return toNumber(GetStringByKey(key, first(sep1), index1, first(sep2), index2));
}

std::int32_t PM_DEVKEY::GetInt32ByString(const char* text, const char* sep1, short index1, const char* sep2,
                                         short index2) const {
    return toNumber(GetStringByString(text, first(sep1), index1, first(sep2), index2));
}

std::int32_t PM_DEVKEY::GetInt32ByKeyFatal(const char* key, const char* sep1, short index1, const char* sep2,
                                           short index2) const {
    const Text field = GetStringByKey(key, first(sep1), index1, first(sep2), index2);
    if (field.empty()) {
        PORT_MESSAGE("DeviceTraits")
            .issueFatal(
                1, "search for key %s in acd file %s encountered NULL ptr.Make sure this file is correct\n",
                key, getlocation());
    }
    return toNumber(field);
}

std::int32_t PM_DEVKEY::GetInt32ByStringFatal(const char* text, const char* sep1, short index1,
                                              const char* sep2, short index2) const {
    const Text field = GetStringByString(text, first(sep1), index1, first(sep2), index2);
    if (field.empty()) {
        PORT_MESSAGE("DeviceTraits")
            .issueFatal(
                1,
                "search for string %s in acd file %s encountered NULL ptr.Make sure this file is correct\n",
                text, getlocation());
    }
    return toNumber(field);
}

void PMDumpDevkeyMgr() {}
