#include "personality/detail/DeviceData.h"

#include "foundation/portability/components/UT_STATOBJ.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/files/Port_FileName.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/detail/KeptRecords.h"
#include "personality/detail/PMSpecImp.h"

namespace {

// The readers that objects for the same file, module, part and flags share, also invalid ones. They stay
// until the process ends.
class PM_INTDEVKEY_MGR : public UT_STATOBJ {
public:
    PM_INTDEVKEY_MGR()
        : UT_STATOBJ("PM_INTDEVKEY_MGR"),
          shares_(UT_STR::ICompare(Port_Env::GetEnv("PM_DEVKEY_CACHE"), "NO") != 0) {}

    template <class Open>
    StaticAcdRead findOrOpen(const std::string& key, Open open) {
        if (!shares_) return open();
        if (const auto kept = readers_.find(key)) return *kept;
        return *readers_.keep(key, std::make_shared<StaticAcdRead>(open()));
    }

private:
    const bool shares_;  // false with PM_DEVKEY_CACHE=NO
    KeptRecords<StaticAcdRead> readers_;
};

PM_INTDEVKEY_MGR& cache() {
    static PM_INTDEVKEY_MGR cache;
    return cache;
}

// "name.ext" with a module's name and "acd" in place of what is missing.
std::string completed(const std::string& file, const std::string& module) {
    Port::FileName name(file.c_str());
    if (!name.HasBase()) name.SetBase(module);
    if (!name.HasExtension()) name.SetExtension("acd");
    return std::string(name.GetTail());
}

// Where a module has the file. When it has none, where it would be: the reader then says what is missing.
std::string locate(const std::string& file, const PMSpecImp& module) {
    const std::string base(Port::FileName(file.c_str()).GetBase());
    const std::string name = base + ".acd";
    if (!module.pm().empty() && file.starts_with(module.pm())) {
        const std::string below = "unsupported/" + base + "/data/" + name;
        const std::string path = module.GetDatafileName(1, below, false, -1);
        if (Port::File::exist(path)) return path;
    }
    const std::string path = module.GetDatafileName(1, name, true, -1);
    return path.empty() ? module.GetDatafileName(1, name, false, -1) : path;
}

void merge(StaticAcdRead& reader, const std::string& file, const PMSpecImp& module) {
    const auto add = [&](const std::string& path) {
        if (!path.empty()) reader.ReadFile(path.c_str());
    };
    const auto& friends = module.friends();
    for (int i = 0; i < static_cast<int>(friends.size()); ++i) {
        add(module.GetDatafileName(1, completed(file, friends[static_cast<std::size_t>(i)].name), true, i));
    }
    add(module.GetDatafileName(0, completed(file, module.pm()), true, -2));
    if (reader.IsLoaded()) reader.Decode();
}

}  // namespace

StaticAcdRead openDeviceData(const std::string& file, const PMSpecImp& module, const PartKeys& part,
                             DeviceDataFlags flags) {
    const std::string name = completed(file, module.pm());
    const auto letter = [](bool flag) { return flag ? 't' : 'f'; };
    const std::string key = name + ':' + (module.pm().empty() ? "-" : module.pm()) + ':' + part.name + ':' +
                            letter(flags.quiet) + letter(flags.merge) + letter(flags.usecache) +
                            (module.isunsupported() ? ":unsupported" : "");
    const auto open = [&] {
        std::vector<const char*> searchKeys;
        for (const std::string& searchKey : part.searchKeys) searchKeys.push_back(searchKey.c_str());
        searchKeys.push_back(nullptr);
        StaticAcdRead reader(locate(name, module).c_str(), key.c_str(),
                             part.searchKeys.empty() ? nullptr : searchKeys.data(), flags.quiet, flags.merge,
                             false);
        if (flags.merge) merge(reader, file, module);
        return reader;
    };
    return flags.usecache ? cache().findOrOpen(key, open) : open();
}
