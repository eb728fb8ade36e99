#include "personality/detail/DeviceFiles.h"

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "personality/detail/KeptRecords.h"
#include "utilities/files/UT_IFILE.h"
#include "utilities/staticreaders/Switches.h"

namespace {

constexpr int kRestricted = 1;  // type of a segment that stands for such a package

// Hands each segment of a file to `take`. False for a missing or empty file.
template <class Take>
bool forEachSegment(const std::string& path, const char* failure, Take take) {
    if (!Port::File::canread(path) || Port::File::getsize_noopen(path) == 0) return false;
    UT_IFILE file;
    if (!file.load(path.c_str())) PORT_MESSAGE("DeviceTraits").issueFatal(30, failure, path);
    UT_IFILESEGINFO segment;
    while (file.getnextseginfo(segment)) take(segment);
    return true;
}

}  // namespace

std::shared_ptr<const DeviceTraits::PkgInfo> DeviceTraits::GetPkgInfo(const std::string& path) {
    static KeptRecords<PkgInfo> records;
    if (const auto kept = records.find(path)) return kept;
    const auto packages = std::make_shared<PkgInfo>();
    packages->loaded =
        forEachSegment(path, "Can't read package file %s\n", [&](const UT_IFILESEGINFO& segment) {
            if (segment.gettype() == kRestricted && !Port_Env::GetEnv(DataSwitches::kRestrictedPackages))
                return;
            packages->names.emplace_back(segment.getname());
        });
    return packages->loaded ? records.keep(path, packages) : packages;
}

std::shared_ptr<const DeviceTraits::SpdInfo> DeviceTraits::GetSpdInfo(const std::string& path) {
    static KeptRecords<SpdInfo> records;
    if (const auto kept = records.find(path)) return kept;
    const auto speeds = std::make_shared<SpdInfo>();
    speeds->loaded = forEachSegment(path, "Can't read speed file %s\n", [&](const UT_IFILESEGINFO& segment) {
        const std::string name = segment.getname();
        if (name == "-0") {
            speeds->minimum = true;
        } else if (name == "-411") {
            speeds->is411 = true;
        } else if (name != "-0P") {
            speeds->names.push_back(name);
        }
    });
    return records.keep(path, speeds);
}
