#include "tools/bitstream/generator/detail/Request.h"

#include <bit>
#include <utility>

#include "foundation/portability/text/UT_STR.h"
#include "tools/bitstream/detail/Messages.h"
#include "tools/bitstream/detail/Texts.h"
#include "tools/bitstream/generator/BS_TESSEL.h"
#include "tools/bitstream/prom/Bs_PromList.h"
#include "tools/bitstream/prom/Bs_UserTemplate.h"

namespace bitimage {
namespace {

// By BS_PROMFORMAT.
constexpr std::string_view kFormatWords[] = {"mcs", "exo", "tek", "hex", "bin", "ieee1532", "ufp"};
constexpr std::uint32_t kMostKilobytes = 1048576;

// Nothing turns this back.
bool processChainsTheOldWay = false;

// In bytes, 0 after an error message.
std::int64_t parsepromsize(const std::string& text) {
    const int kilobytes = UT_STR::AToI(text.c_str());
    if (kilobytes == 0) {
        BS_MESSAGE.issueError("Invalid prom size.\n");
    } else if (!std::has_single_bit<std::uint32_t>(kilobytes)) {
        BS_MESSAGE.issueError("Prom size %dK is not a power of 2.\n", kilobytes);
    } else if (static_cast<std::uint32_t>(kilobytes) > kMostKilobytes) {
        BS_MESSAGE.issueError("Prom size %dK is greater than maximum size of 1048576K.\n", kilobytes);
    } else {
        return kilobytes * kKilobyte;
    }
    return 0;
}

BS_DATAWIDTH widthOf(int bits, BS_DATAWIDTH otherwise) {
    return bits == 16 ? BS_WIDTH_16 : bits == 32 ? BS_WIDTH_32 : otherwise;
}

class RequestReader {
public:
    RequestReader(const UT_CMDARGS& args, BS_TESSEL& generator) : args_(args), generator_(generator) {}

    std::optional<Request> read() {
        readFormat();
        if (!failed_) readControlFile();
        if (failed_) return std::nullopt;
        readFlags();
        if (has("-x")) knownProms_.load("");
        if (has("-g")) generator_.loadOptionsData(nullptr);
        for (int i = 0; i < args_.getnumsw() && !failed_; ++i) visit(*args_.getsw(i));
        checkProms();
        if (request_.hasVersions) checkVersions();
        return failed_ ? std::nullopt : std::optional(request_);
    }

private:
    bool has(const char* name) const { return args_.findsw(name); }
    // The first argument of a switch, null when it wasn't given so often.
    const char* valueOf(const char* name, int occurrence = 0) const {
        const UT_CMDSWINFO* const given = args_.getsw(name, occurrence);
        return given ? given->getargtxt(0) : nullptr;
    }
    void refuse(const char* format, const auto&... values) {
        BS_MESSAGE.issueError(format, values...);
        failed_ = true;
    }

    void readFormat() {
        const char* const word = valueOf("-p");
        if (!word) return;
        const auto found =
            std::ranges::find_if(kFormatWords, [&](auto known) { return equalWithoutCase(known, word); });
        if (found == std::end(kFormatWords)) return refuse("Invalid prom format <%s>.\n", word);
        request_.format = static_cast<BS_PROMFORMAT>(found - kFormatWords);
        if (const char* const second = valueOf("-p", 1)) {
            refuse("Only 1 \"-p\" option may be specified.\n");
            refuse("Switch \"-p %s\" is already used, \"-p %s\" is excluded.\n", word, second);
        }
    }

    void readControlFile() {
        request_.controlFile = valueOf("-t");
        if (request_.controlFile && Bs_UserTemplate().parse_template(request_.controlFile) != 0)
            refuse("Unable to parse control file %s.\n", request_.controlFile);
    }

    // Those that count wherever they stand.
    void readFlags() {
        request_.commandLine = args_.getcmdline();
        request_.fillsToEnd = has("-all");
        request_.spi = has("-spi");
        request_.reversesBits = !has("-b") && !request_.spi;
        request_.overwrites = has("-w");
        request_.disablesLengthCount = has("-l");
        request_.usesBitCounter = !has("-a");
        request_.hasVersions = has("-ver");
        request_.chainsTheOldWay = processChainsTheOldWay |= has("-y");
        if (const char* const wiring = valueOf("-bpi_dc"))
            request_.chainType =
                equalWithoutCase(wiring, "serial") ? BS_CHAIN_BPI_SERIAL : BS_CHAIN_BPI_PARALLEL;
    }

    void visit(const UT_CMDSWINFO& given) {
        static constexpr std::pair<std::string_view, void (RequestReader::*)(const UT_CMDSWINFO&)>
            kSwitches[] = {
                {"-c", &RequestReader::takeChecksums},      {"-config_mode", &RequestReader::takeConfigMode},
                {"-g", &RequestReader::takeGeneralOption},  {"-data_width", &RequestReader::takeDataWidth},
                {"-i", &RequestReader::takeDefaultVersion}, {"-o", &RequestReader::takeOutputNames},
                {"-s", &RequestReader::takeSizes},          {"-x", &RequestReader::takePromNames},
                {"-z", &RequestReader::takeCompression},
            };
        for (const auto& [name, take] : kSwitches) {
            if (name == given.getswname()) (this->*take)(given);
        }
    }

    void takeChecksums(const UT_CMDSWINFO& given) {
        request_.checksums = true;
        const char* const text = given.getargtxt(0);
        if (!text) return;
        char* end = nullptr;
        const int fill = UT_STR::StrToINT32(text, &end, 16);
        if (*end != '\0' || fill < 0 || fill > UINT8_MAX)
            return refuse("Invalid PROM fill value '%s'.\n", text);
        request_.fill = static_cast<std::uint8_t>(fill);
    }

    void takeConfigMode(const UT_CMDSWINFO& given) {
        int bits = 0;
        UT_STR::SScanf(given.getargtxt(0), "wideport%d", &bits);
        request_.configWidth = widthOf(bits, request_.configWidth);
    }

    void takeDataWidth(const UT_CMDSWINFO& given) {
        const int bits = UT_STR::AToI(given.getargtxt(0));
        request_.dataWidth = widthOf(bits, request_.dataWidth);
        if (request_.spi && request_.dataWidth != BS_WIDTH_8) {
            BS_MESSAGE.issueWarning(
                "SPI PROMs can only have data width of 8 bits. \"-data_width %d\" will be ignored.\n", bits);
            request_.dataWidth = BS_WIDTH_8;
        }
        if (!has("-config_mode")) request_.configWidth = request_.dataWidth;
    }

    // "name:value"
    void takeGeneralOption(const UT_CMDSWINFO& given) {
        const std::string text = given.getargtxt(0);
        const std::string name = text.substr(0, text.find(':'));
        const std::string rest = text.substr(std::min(name.size() + 1, text.size()));
        const std::string value = rest.substr(0, rest.find(':'));
        if (name.empty() || value.empty())
            return refuse("\"-g %s\" is not a supported general option.\n", name);
        failed_ = !generator_.setGeneralOption(name.c_str(), value.c_str());
        if (!failed_) BS_MESSAGE.issueDebug("Setting general option %s to %s\n", name, value);
    }

    void takeDefaultVersion(const UT_CMDSWINFO& given) { request_.defaultVersion = given.getargnum(0); }
    void takeOutputNames(const UT_CMDSWINFO& given) { request_.outputNames = argumentsOf(given); }

    void takeCompression(const UT_CMDSWINFO& given) {
        request_.compresses = true;
        if (given.hasargs()) request_.compressedVersion = given.getargnum(0);
    }

    void takeSizes(const UT_CMDSWINFO& given) {
        for (const std::string& text : argumentsOf(given)) {
            const std::int64_t size = parsepromsize(text);
            failed_ |= size == 0;
            if (size != 0) request_.proms.push_back({size});
            hasPromWithoutBanks_ = true;
        }
        if (request_.format == BS_PROM_IEEE) refuseIeeeFormat();
    }

    void refuseIeeeFormat() {
        refuse("The \"-p %s\" option is only valid for Dorvel PROMs.\n", valueOf("-p"));
    }

    void takePromNames(const UT_CMDSWINFO& given) {
        for (const std::string& name : argumentsOf(given)) {
            if (const Bs_PromDevice* const device = knownProms_.find(name)) {
                takeProm(*device, name);
            } else {
                refuse("Don't know about prom <%s>.\n", name);
            }
        }
    }

    void takeProm(const Bs_PromDevice& device, const std::string& name) {
        const bool hasBanks = device.getnumbanks() > 0;
        if (device.isserial()) {
            if (has("-b")) refuse("Bytewide (-b) specified for serial prom <%s>.\n", name);
            if (request_.spi) refuse("SPI option (-spi) specified for serial prom <%s>.\n", name);
            if (request_.chainType != BS_CHAIN_PLAIN && !hasBanks)
                refuse("BPI daisy chain option (-bpi_dc) specified for serial prom <%s>.\n", name);
        } else if (request_.format == BS_PROM_IEEE) {
            refuse("The \"-p %s\" option is not valid for the \"%s\" PROM.\n", valueOf("-p"), name);
        }
        request_.proms.push_back({device.getsize(), device.isserial() ? device.getname().c_str() : ""});
        request_.namesSerialProm |= device.isserial();
        request_.namesDqf128x |= equalWithoutCase(name, "dqf128x");
        hasPromWithoutBanks_ |= !hasBanks;
    }

    void checkProms() {
        if (request_.format == BS_PROM_IEEE && !has("-x") && !has("-s")) refuseIeeeFormat();
        if (request_.spi && request_.proms.size() > 1)
            refuse("SPI option (-spi) can only be used with one PROM.\n");
        if (!request_.namesDqf128x) return;
        if (request_.dataWidth != BS_WIDTH_16) refuse("DQF128X PROM only supports data_width 16\n");
        if (request_.configWidth <= request_.dataWidth && request_.proms.size() != 1)
            refuse("DQF128X PROM cannot be cascaded in serial and so cannot be used with other PROMs.\n");
    }

    void checkVersions() {
        if (hasPromWithoutBanks_ || request_.proms.empty())
            refuse("The \"-ver\" option is only valid for Dorvel Banked PROMs.\n");
        if (has("-u") || has("-d") || has("-n") || has("-r"))
            refuse(
                "The \"-ver\" option is not compatible with the \"-u\", \"-d\", \"-n\", and \"-r\" "
                "options.\n");
        if (has("-bd") || has("-data_file"))
            refuse("The \"-ver\" option is not compatible with the \"-bd\" and \"-data_file\" options.\n");
    }

    const UT_CMDARGS& args_;
    BS_TESSEL& generator_;
    Bs_PromList knownProms_;
    Request request_;
    bool hasPromWithoutBanks_ = false;
    bool failed_ = false;
};

}  // namespace

std::optional<Request> readRequest(const UT_CMDARGS& args, BS_TESSEL& generator) {
    return RequestReader(args, generator).read();
}

std::vector<std::string> argumentsOf(const UT_CMDSWINFO& given, int first) {
    std::vector<std::string> arguments;
    for (int i = first; i < given.getnumargs(); ++i) arguments.emplace_back(given.getargtxt(i));
    return arguments;
}

}  // namespace bitimage
