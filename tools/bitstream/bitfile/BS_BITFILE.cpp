#include "tools/bitstream/bitfile/BS_BITFILE.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "foundation/portability/process/UT_TIME.h"
#include "foundation/portability/text/UT_STR.h"
#include "personality/PM_DLM.h"
#include "tools/bitstream/detail/DeviceData.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"

using namespace bitimage;

namespace {

constexpr int kMissingFamily = 19;  // exit code

// By BS_BITFORMAT.
constexpr const char* kFormatNames[] = {"unknown", "neo", "rbt", "3k", "4k", "1532", "bin"};
// By Bs_ReadbackType.
constexpr const char* kReadbackKeys[] = {"READBACK_CONFIG_COUNT", "READBACK_BRAM_COUNT",
                                         "READBACK_CLOCK_COUNT", "READBACK_POSTCRC_COUNT"};
constexpr std::string_view kOptionsOfDesignName[] = {"STEPPING", "HW_TIMEOUT", "USERID"};

std::string textOf(const char* text) { return text ? text : ""; }

[[noreturn]] void needFamily() { BS_MESSAGE.issueFatal(kMissingFamily, "Invoked pure virtual.\n"); }

bool isInstalled(const std::string& architecture) {
    return PM_SPEC(nullptr, PM_BINDING_WITH_UNSUPPORTED).isvalidpmname(architecture.c_str());
}

// Null when neither the part's data nor those of its architecture name one.
BS_BITFILE::Factory factoryOf(const std::string& architecture, const std::string& part) {
    if (!isInstalled(architecture)) return nullptr;
    const PM_SPEC module(architecture.c_str(), PM_BINDING_WITH_UNSUPPORTED);
    const PM_DLM entries(&module);
    const auto data = bitstreamDataOf(identifyPart(part));
    PM_DLM::Function entry = data ? entries.get_ventrypoint("BS_BITFILE", data.get()) : nullptr;
    if (!entry && module.get_defdata()) entry = entries.get_ventrypoint("BS_BITFILE");
    return reinterpret_cast<BS_BITFILE::Factory>(entry);
}

// Of "design;NAME=value;...", empty when there is none.
std::string_view optionInDesignName(std::string_view designName, std::string_view name) {
    const std::string capitals = inCapitals(designName);
    const std::string label = ';' + inCapitals(name) + '=';
    for (std::size_t at = capitals.find(label); at != capitals.npos; at = capitals.find(label, at + 1)) {
        const std::string_view rest = designName.substr(at + label.size());
        if (const std::string_view value = rest.substr(0, rest.find(';')); !value.empty()) return value;
    }
    return {};
}

std::int64_t differingBits(const BS_BITSTREAM& a, const BS_BITSTREAM& b, bool verbose) {
    const std::int64_t common = std::min(a.getnumbits(), b.getnumbits());
    const auto first = a.bytes(), second = b.bytes();
    const std::int64_t storedBytes = std::min(std::ssize(first), std::ssize(second));
    std::int64_t count = 0;
    for (std::int64_t byte = 0; byte * 8 < common; ++byte) {
        if (byte < storedBytes && first[byte] == second[byte]) continue;
        for (std::int64_t i = byte * 8; i < std::min(common, byte * 8 + 8); ++i) {
            if (a.getbit(i) == b.getbit(i)) continue;
            ++count;
            if (verbose) BS_MESSAGE.issueStatus("bit %d is %d and %d\n", i, a.getbit(i), b.getbit(i));
        }
    }
    return count;
}

// Why the maps can't be compared; null when they can.
const char* obstacleToComparing(const BS_BITFILE& one, const BS_BITFILE* other, const BS_BITFILE* mask) {
    if (!other) return "Comparison bitfile is missing.\n";
    if (!one.configMap || !other->configMap || (mask && !mask->configMap))
        return "At least one bitfile has no configuration data.\n";
    const auto differs = [&](const BS_BITFILE* file) {
        return file->rows != one.rows || file->cols != one.cols;
    };
    return differs(other) || (mask && differs(mask)) ? "Can't compare different size devices.\n" : nullptr;
}

}  // namespace

BS_BITFILE::BS_BITFILE() = default;

BS_BITFILE::BS_BITFILE(const char* design, const char* architecture, const char* part, int rows, int cols)
    : designName(textOf(design)),
      partName(textOf(part)),
      archName(textOf(architecture)),
      dateText(dateTextOf(UT_TIME::Time())),
      rows(rows),
      cols(cols) {}

BS_BITFILE::~BS_BITFILE() = default;

std::unique_ptr<BS_BITFILE> BS_BITFILE::newbitfile(const char* design, const char* architecture,
                                                   const char* part, int rows, int cols) {
    const Factory create = factoryOf(textOf(architecture), textOf(part));
    std::unique_ptr<BS_BITFILE> file(create ? create() : nullptr);
    if (!file) file.reset(new BS_BITFILE);
    file->init(design, architecture, part, rows, cols);
    return file;
}

std::unique_ptr<BS_BITFILE> BS_BITFILE::loadnewbitfile(const char* file) {
    auto header = loadHeader(file);
    return header ? loadIntoFamily(std::move(header)) : nullptr;
}

std::unique_ptr<BS_BITFILE> BS_BITFILE::getnewbitfile(const char* file) {
    auto header = loadHeader(file);
    if (!header) BS_MESSAGE.issueFatal(kFailure, "Cannot load bitfile.\n");
    return loadIntoFamily(std::move(header));
}

std::unique_ptr<BS_BITFILE> BS_BITFILE::loadHeader(const char* file) {
    std::unique_ptr<BS_BITFILE> header(new BS_BITFILE);
    if (header->load(file, true, true)) return nullptr;
    // The reader of the older binary form takes the file's word for both.
    if (isInstalled(header->archName) && identifyPart(header->partName).get_device()) return header;
    BS_MESSAGE.issueError("Invalid architecture/part in bitfile %s\n", file);
    return nullptr;
}

std::unique_ptr<BS_BITFILE> BS_BITFILE::loadIntoFamily(std::unique_ptr<BS_BITFILE> file) {
    const std::string path = file->fileName;
    if (const Factory create = factoryOf(file->archName, file->partName)) file.reset(create());
    if (!file || file->load(path.c_str(), false, true)) return nullptr;
    file->stream2map();
    file->init(file->designName.c_str(), file->archName.c_str(), file->partName.c_str(), file->rows,
               file->cols);
    return file;
}

void BS_BITFILE::init(const char* design, const char* architecture, const char* part, int rows, int cols) {
    designName = textOf(design);
    archName = textOf(architecture);
    partName = textOf(part);
    this->rows = rows;
    this->cols = cols;
    if (dateText.empty()) dateText = dateTextOf(UT_TIME::Time());
    if (!deviceData) options.empty();
    if (!openDeviceData()) return;
    addOptions("OPTIONS");
    addOptions("QUERIES");
}

bool BS_BITFILE::openDeviceData() {
    if (!deviceData) deviceData = bitstreamDataOf(identifyPart(partName));
    return deviceData != nullptr;
}

// Each record is a name and its legal values.
void BS_BITFILE::addOptions(const char* key) {
    for (const Fields& record : recordsOf(*deviceData, key, 1)) {
        const char* const name = record.front().c_str();
        if (*name == '-' || *name == '\0') continue;
        options.addmanipulator(name, deviceData.get(), this);
        if (!getoption(name)) continue;
        options.addoption(std::make_unique<Bs_Option>(name, Fields(record.begin() + 1, record.end()), this));
    }
}

bool BS_BITFILE::setoption(const char* name, const char* value) {
    if (const Bs_Manipulate* const rule = options.getmanipulator(name))
        return rule->setvalue(configMap.get(), value);
    if (!name || !value || std::ranges::count(kOptionsOfDesignName, inCapitals(name)) == 0) return false;
    const std::string option = Port::formatted(";%s=%s", name, value);
    // An empty value couldn't be found again, and one with a semicolon would set other options.
    if (*value == '\0' || optionInDesignName(option, name) != value) return false;
    if (stream.getnumbits() != 0 || getoption(name)) return false;
    designName += option;
    return true;
}

const char* BS_BITFILE::getoption(const char* name) {
    if (const Bs_Manipulate* const rule = options.getmanipulator(name))
        return rule->getvalue(configMap.get());
    const std::string_view found = name ? optionInDesignName(designName, name) : "";
    if (found.empty()) return nullptr;
    static std::string value;
    return value.assign(found).c_str();
}

void BS_BITFILE::stream2map() { needFamily(); }
void BS_BITFILE::map2stream() { needFamily(); }
void BS_BITFILE::addmap2stream(BS_BITSTREAM&) { needFamily(); }

void BS_BITFILE::setexpressmode(bool on) {
    if (on && !expressCompatible)
        return BS_MESSAGE.issueWarning("Express Mode not supported for <%s> family bitfile.\n", archName);
    expressMode = on;
}

void BS_BITFILE::setpartial(bool on) {
    if (on && !partial_compatible())
        return BS_MESSAGE.issueWarning("Architecture %s does not support partial bitstreams.\n", archName);
    partialMode = on;
}

struct BS_BITFILE::MapBit {
    int row;
    int col;
    bool value;
};

std::optional<BS_BITFILE::MapBit> BS_BITFILE::lengthCountBit() {
    if (!configMap || !openDeviceData()) return std::nullopt;
    const Fields fields = fieldsOf(*deviceData, "DISABLE_LC");
    if (fields.size() != 3) return std::nullopt;
    const auto number = [&](int index) { return UT_STR::AToI(fields[index].c_str()); };
    const MapBit bit{number(0), number(1), number(2) != 0};
    return configMap->holds(bit.row, bit.col) ? std::optional(bit) : std::nullopt;
}

bool BS_BITFILE::disable_lc() {
    const auto bit = lengthCountBit();
    if (bit) configMap->set(bit->row, bit->col, bit->value);
    return bit.has_value();
}

bool BS_BITFILE::lc_disabled() {
    const auto bit = lengthCountBit();
    return bit && configMap->get(bit->row, bit->col) == bit->value;
}

int BS_BITFILE::getReadbackLength(Bs_ReadbackType type) {
    if (static_cast<std::size_t>(type) >= std::size(kReadbackKeys) || !openDeviceData()) return -1;
    const auto length = deviceData->GetStringByKey(kReadbackKeys[type]);
    return length.empty() ? -1 : UT_STR::AToI(length.c_str());
}

std::int64_t BS_BITFILE::compare(const BS_BITFILE* other, bool verbose) {
    const std::int64_t here = getnumstreambits(), there = other->getnumstreambits();
    if (here != there)
        BS_MESSAGE.issueStatus("Number of bits differs: %d bits in file 1, %d bits in file 2.\n", here,
                               there);
    return std::abs(here - there) + differingBits(stream, other->stream, verbose);
}

std::int64_t BS_BITFILE::MaskAndCompare(const BS_BITFILE* other, const BS_BITFILE* mask,
                                        std::int8_t verbose) {
    if (const char* const obstacle = obstacleToComparing(*this, other, mask)) {
        if (verbose != 0) BS_MESSAGE.issueError(obstacle);
        return -1;
    }
    std::int64_t count = 0;
    for (int row = 0; row < configMap->getrows(); ++row) {
        for (int col = 0; col < configMap->getcols(); ++col) {
            const bool here = configMap->get(row, col), there = other->configMap->get(row, col);
            if (here == there || (mask && mask->configMap->get(row, col))) continue;
            ++count;
            if (verbose >= 0) continue;
            BS_MESSAGE.issueStatus("bit (%d, %d) is %s and %s\n", row, col, here ? "1" : "0",
                                   there ? "1" : "0");
        }
    }
    if (count > 0 && verbose != 0) BS_MESSAGE.issueError("There are %d differences.\n", count);
    return count;
}

bool BS_BITFILE::prom_chain(BS_BITFILE* next, BS_CHAINTYPE type, int, bool) {
    if (!next) return true;
    if (type != BS_CHAIN_PLAIN) {
        refuseChainType();
        return false;
    }
    stream.addstream(&next->stream);
    return true;
}

void BS_BITFILE::refuseChainType() const {
    BS_MESSAGE.issueError("%s devices do not support this type of chain.\n", archName);
}

bool BS_BITFILE::ChangeBitOrder(BS_DATAWIDTH width) {
    if (width == BS_WIDTH_8) return true;
    BS_MESSAGE.issueError("Current value of data width is not supported for %s architecture.\n", archName);
    return false;
}

void BS_BITFILE::setoldbitfile(std::unique_ptr<BS_BITFILE> old) {
    if (old) {
        const PM_PIC part = identifyPart(partName), oldPart = identifyPart(old->partName);
        if (!part.get_device() || !oldPart.get_device() || !part.matches_device(oldPart.get_device())) {
            BS_MESSAGE.issueUserFatal(kFailure,
                                      "Device %s in design %s does not match device %s in bitfile %s.\n",
                                      partName, designName, old->partName, old->fileName);
        }
    }
    oldBitfile = std::move(old);
}

void BS_BITFILE::printinfo() {
    BS_MESSAGE.issueStatus("Dorvel Dedudivid (%s)\n", kFormatNames[format]);
    BS_MESSAGE.issueStatus("File:    %s\n", fileName);
    BS_MESSAGE.issueStatus("Design:  %s\n", designName);
    BS_MESSAGE.issueStatus("Arch:    %s\n", archName);
    BS_MESSAGE.issueStatus("Part:    %s\n", partName);
    if (!typeText.empty()) BS_MESSAGE.issueStatus("Type:    %s\n", typeText);
    BS_MESSAGE.issueStatus("Date:    %s", dateText);
    BS_MESSAGE.issueStatus("Bits:    %d\n", getnumstreambits());
    BS_MESSAGE.issueStatus("Map:     (%d, %d)\n", rows, cols);
    if (!configMap) stream2map();
    BS_MESSAGE.issueStatus(expressMode ? "Express: TRUE\n" : "Express: FALSE\n");
    BS_MESSAGE.issueStatus(expressCompatible ? "Compat:  TRUE\n" : "Compat:  FALSE\n");
    if (const char* const text = getcor()) BS_MESSAGE.issueStatus("COR:     %s\n", text);
    if (const char* const text = getctl()) BS_MESSAGE.issueStatus("CTL:     %s\n", text);
    for (int i = 0; i < getNumOptions(); ++i) {
        const Bs_Option* const option = getOption(i);
        BS_MESSAGE.issueStatus("Option:  %s = %s\n", option->getOptionName(), option->getOptionValue());
    }
    BS_MESSAGE.issueStatus("All:     %d\n", getReadbackLength(RDBK_ALL));
    BS_MESSAGE.issueStatus("Config:  %d\n", getReadbackLength(RDBK_CONFIG));
    BS_MESSAGE.issueStatus("BRAM:    %d\n", getReadbackLength(RDBK_BRAM));
    BS_MESSAGE.issueStatus("PostCRC: %d\n", getReadbackLength(RDBK_POSTCRC));
}
