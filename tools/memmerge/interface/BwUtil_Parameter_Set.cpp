#include "tools/memmerge/interface/BwUtil_Parameter_Set.h"

#include "foundation/portability/Port_StartUp.h"
#include "tools/memmerge/engine/bmm/BmmInfo.h"
#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/interface/detail/State.h"

using namespace memmerge;
using Results = BwUtil_Parameter_Set::Results;

namespace {

// The first letters of the lines in each group.
constexpr std::string_view kInfoGroups[] = {"cmnr", "t", "aijp"};

// The statement that tells where an instance stands: its name, and the path that leads to it.
std::string hierarchyOf(const std::string& name, std::string path) {
    if (name.empty()) return {};
    if (const std::size_t position = path.rfind(name); position != path.npos) {
        path.resize(position);
        path.resize(path.find_last_not_of("./") + 1);
    }
    return " h " + name + ' ' + (path.empty() ? "/" : path);
}

void check(const BwUtil_Parameter_Set_impl::Pending& file) {
    if (!file.hasName) fail(Result::BadOption, Message::UnexpectedSymbol, "start", "a command switch");
    if (file.hasSecondStart) fail(Result::BadOption, Message::SecondStart);
    for (const std::string& tag : file.data.tags) {
        if (!isOneWord(tag)) fail(Result::BadOption, Message::UnknownDataClause, tag);
    }
}

}  // namespace

BwUtil_Parameter_Set_impl::~BwUtil_Parameter_Set_impl() {
    if (!options.logFile.empty()) closeLogFile();
}

BwUtil_Parameter_Set::BwUtil_Parameter_Set() : impl_(std::make_shared<BwUtil_Parameter_Set_impl>()) {
    impl_->options.loadsInitFiles = true;
    setMessageFilter(kUsualMessages);
}

BwUtil_Parameter_Set::~BwUtil_Parameter_Set() = default;

Results BwUtil_Parameter_Set::AddBMMFile(const char* fileNames) {
    return publicResultOf([&] {
        const std::string names = required(fileNames);
        for (std::size_t start = 0; start <= names.size();) {
            const std::string name = names.substr(start, names.find(',', start) - start);
            addBmmFile(impl_->options, unquoted(name.c_str()));
            start += name.size() + 1;
        }
    });
}

const char* BwUtil_Parameter_Set::GetBMMFile() const {
    const std::vector<BmmEntry>& entries = impl_->options.bmmFiles;
    return entries.empty() ? nullptr : entries.front().text.c_str();
}

Results BwUtil_Parameter_Set::AddDataFile(const char* fileName) {
    return publicResultOf([&] {
        impl_->pending.push_back({{unquoted(fileName)}});
        ++impl_->dataFileCount;
    });
}

Results BwUtil_Parameter_Set::AddDataFileStartAddress(std::uint32_t address) {
    return publicResultOf([&] {
        if (impl_->pending.empty()) impl_->pending.push_back({.data = {}, .hasName = false});
        auto& file = impl_->pending.back();
        file.hasSecondStart = file.data.startAddress.has_value();
        file.data.startAddress = address;
    });
}

Results BwUtil_Parameter_Set::AddDataFileTagName(const char* name) {
    return publicResultOf([&] {
        if (!impl_->pending.empty()) impl_->pending.back().data.tags.push_back(required(name));
    });
}

Results BwUtil_Parameter_Set::FinalizeDataFile() {
    return publicResultOf([&] {
        for (auto& file : std::exchange(impl_->pending, {})) {
            check(file);
            impl_->options.dataFiles.push_back(std::move(file.data));
        }
    });
}

std::uint32_t BwUtil_Parameter_Set::GetDataFileCount() const { return impl_->dataFileCount; }

std::uint32_t BwUtil_Parameter_Set::ResetNextDataFile() {
    impl_->presentDataFile.reset();
    impl_->tags.assign({});
    return impl_->dataFileCount = static_cast<std::uint32_t>(impl_->options.dataFiles.size());
}

const char* BwUtil_Parameter_Set::GetNextDataFile() {
    const std::vector<BDSwitchDataType>& files = impl_->options.dataFiles;
    if (files.empty()) return nullptr;
    std::optional<std::size_t>& present = impl_->presentDataFile;
    present = present ? std::min(*present + 1, files.size() - 1) : 0;
    impl_->tags.assign(files[*present].tags);
    return files[*present].file.c_str();
}

std::uint32_t BwUtil_Parameter_Set::GetDataFileTagNameList(const char* const*& names) {
    return impl_->tags.show(names);
}

Results BwUtil_Parameter_Set::AddBITFile(const char* fileName) {
    return publicResultOf([&] { impl_->options.bitInput = unquoted(fileName); });
}

const char* BwUtil_Parameter_Set::GetBitFile() const { return nullIfEmpty(impl_->options.bitInput); }

Results BwUtil_Parameter_Set::AddMEMFilePath(const char* folder) {
    return publicResultOf([&] { impl_->options.memPaths.push_back({unquoted(folder)}); });
}

const char* BwUtil_Parameter_Set::GetMEMFilePath() const {
    const std::vector<BDSwitchDataType>& paths = impl_->options.memPaths;
    return paths.empty() ? nullptr : paths.front().file.c_str();
}

Results BwUtil_Parameter_Set::AddFileOutputFormats(const char* fileName, const char* formatLetters) {
    return publicResultOf([&] { setOutputs(impl_->options, required(formatLetters), unquoted(fileName)); });
}

Results BwUtil_Parameter_Set::AddGeneratedBMMInfo(const char* line, const char* hierarchyName,
                                                  const char* instancePath) {
    return publicResultOf([&] {
        std::string text = required(line);
        text.erase(0, text.find_first_not_of(" \t\f\v\r\n"));
        if (text.empty()) return;
        const std::string prefix =
            hierarchyOf(hierarchyName ? hierarchyName : "", instancePath ? instancePath : "");
        for (std::size_t group = 0; group < std::size(kInfoGroups); ++group) {
            if (kInfoGroups[group].find(text.front()) != text.npos)
                impl_->infoGroups[group] += ' ' + prefix + ' ' + text;
        }
    });
}

Results BwUtil_Parameter_Set::AddGeneratedBMMProcessorSpace(const char*, MemoryType, std::uint32_t,
                                                            const char*, const char*) {
    return BwUtil_BramMapping::kSuccess;
}

Results BwUtil_Parameter_Set::AddGeneratedBMMAddressSpace(const char*, MemoryType, std::uint32_t,
                                                          std::uint32_t, const char*, const char*) {
    return BwUtil_BramMapping::kSuccess;
}

Results BwUtil_Parameter_Set::FinalizeGeneratedBMMInfo() {
    return publicResultOf([&] {
        std::string statements;
        for (std::string& group : impl_->infoGroups) statements += std::exchange(group, {});
        addBmmInfo(impl_->options, statements);
        finishBmmInfo(impl_->options);
    });
}

const char* BwUtil_Parameter_Set::GetGeneratedBMMInfo() const {
    return nullIfEmpty(impl_->options.generatedBmmText);
}

Results BwUtil_Parameter_Set::AddPartName(const char* partName) {
    return publicResultOf([&] { setPartName(impl_->options, unquoted(partName)); });
}

const char* BwUtil_Parameter_Set::GetPartName() const { return nullIfEmpty(impl_->options.partName); }

Results BwUtil_Parameter_Set::AddIgnoreUndefinedDataRanges() {
    impl_->options.ignoresUndefinedRanges = true;
    return BwUtil_BramMapping::kSuccess;
}

Results BwUtil_Parameter_Set::AddAutoInitalizeFromMEMFiles(bool on) {
    impl_->options.loadsInitFiles = on;
    return BwUtil_BramMapping::kSuccess;
}

Results BwUtil_Parameter_Set::AddOptionCommandFile(const char* fileName) {
    const Results result = publicResultOf([&] { readOptionFile(impl_->options, unquoted(fileName)); });
    startLogFile();
    return result;
}

Results BwUtil_Parameter_Set::AddOverwriteProtection(unsigned char) { return BwUtil_BramMapping::kSuccess; }

Results BwUtil_Parameter_Set::AddOutputMessageFiltering(const char* classLetters) {
    return publicResultOf([&] { setMessageClasses(impl_->options, required(classLetters)); });
}

Results BwUtil_Parameter_Set::AddLogFile(const char* fileName) {
    return publicResultOf([&] {
        setLogFile(impl_->options, unquoted(fileName));
        startLogFile();  // one that can't be opened is an error that ends nothing
    });
}
