#include "cable/support/translator/detail/DsvfWriter.h"

#include <algorithm>
#include <cstring>

#include "platform/bytes/BitCopy.h"

namespace translator {
namespace {

using DorCommNS::ScanValue;

using enum DsvfRecord;

constexpr std::size_t kPieceSize = 1 << 15;
constexpr std::uint64_t kLongestShortInstruction = 0xFF;
constexpr std::uint64_t kLongestInstruction = 0xFFFF;

struct Layout {
    DsvfRecord record;
    const char* name;
    unsigned numberBytes = 0;
    const char* numberFormat = "";
};
constexpr Layout kLayouts[] = {
    {DCOMPLETE, "DCOMPLETE"},
    {DTDOMASK, "DTDOMASK"},
    {DSIR, "DSIR", 1, " 0x%02X"},
    {DSDR, "DSDR"},
    {DRUNTEST, "DRUNTEST", 4, " 0x%08X"},
    {DREPEAT, "DREPEAT", 1, " 0x%02X"},
    {DSDRSIZE, "DSDRSIZE", 4, " 0x%08X"},
    {DSDRTDO, "DSDRTDO"},
    {DSDRB, "DSDRB"},
    {DSDRC, "DSDRC"},
    {DSDRE, "DSDRE"},
    {DSDRTDOB, "DSDRTDOB"},
    {DSDRTDOC, "DSDRTDOC"},
    {DSDRTDOE, "DSDRTDOE"},
    {DSTATE, "DSTATE", 1, " 0x%02x"},
    {DENDIR, "DENDIR", 1, " 0x%02X"},
    {DENDDR, "DENDDR", 1, " 0x%02X"},
    {DSIR2, "DSIR2", 2, " 0x%04X"},
    {DCOMMENT, "DCOMMENT"},
    {DWAIT, "DWAIT"},
};

const Layout& layoutOf(DsvfRecord record) { return *std::ranges::find(kLayouts, record, &Layout::record); }

}  // namespace

DsvfWriter::DsvfWriter(platform::OutputFile file, platform::OutputFile listing, Report& report)
    : file_(std::move(file)), listing_(std::move(listing)), report_(report) {}

DsvfWriter::~DsvfWriter() {
    file_.flush();
    listing_.flush();
}

void DsvfWriter::list(const char* format, const auto&... values) {
    if (listing_.isOpen()) listing_.write(Port::formatted(format, values...));
}

void DsvfWriter::number(DsvfRecord record, std::uint32_t value) {
    const Layout& layout = layoutOf(record);
    begin(record);
    put(value, layout.numberBytes);
    list(layout.numberFormat, value);
    end();
}

void DsvfWriter::values(DsvfRecord record, const SparseValue& value, const SparseValue* expected) {
    begin(record);
    put(value);
    if (expected) put(*expected);
    end();
}

void DsvfWriter::piece(DsvfRecord record, const ScanValue& value, const ScanValue* expected) {
    report_.goOn();
    begin(record);
    for (const ScanValue* const part : {&value, expected}) {
        if (!part) continue;
        list(" 0x");
        putDigits(*part);
    }
    end();
}

void DsvfWriter::emptyMask(std::uint64_t bits) {
    begin(DTDOMASK);
    putZeros(bits);
    end();
}

void DsvfWriter::uncomparedScan(const SparseValue& tdi) {
    begin(DSDRTDO);
    put(tdi);
    putZeros(tdi.size());
    end();
}

void DsvfWriter::instruction(const SparseValue& tdi) {
    if (tdi.size() > kLongestInstruction) {
        report_.error("[%s] range[%ld <= %ld <= %ld]", "SIR length", 1, tdi.size(), kLongestInstruction);
    }
    const Layout& layout = layoutOf(tdi.size() > kLongestShortInstruction ? DSIR2 : DSIR);
    begin(layout.record);
    put(static_cast<std::uint32_t>(tdi.size()), layout.numberBytes);
    list(layout.numberFormat, tdi.size());
    put(tdi);
    end();
}

void DsvfWriter::emptyScan() {
    begin(DSDRSIZE);
    put(0, layoutOf(DSDRSIZE).numberBytes);
    list(" 00000000\n");
    begin(DSDR);
    end();
}

void DsvfWriter::wait(TAP_STATE state, TAP_STATE endState, std::uint32_t count) {
    begin(DWAIT);
    put(static_cast<std::uint32_t>(state), 1);
    put(static_cast<std::uint32_t>(endState), 1);
    put(count, sizeof count);
    list(" 0x%02X 0x%02X 0x%08X", state, endState, count);
    end();
}

void DsvfWriter::comment(std::string_view text) {
    begin(DCOMMENT);
    file_.write(text);
    put(0, 1);
    list(" %s", std::string(text));
    end();
}

void DsvfWriter::complete() {
    // A file that ends so must not belong to a translation that failed: first all the rest has to be safe.
    list("%s\n", layoutOf(DCOMPLETE).name);
    listing_.close();
    check(listing_);
    file_.settle();
    check(file_);
    put(static_cast<std::uint32_t>(DCOMPLETE), 1);
    file_.close();
    check(file_);
}

void DsvfWriter::begin(DsvfRecord record) {
    put(static_cast<std::uint32_t>(record), 1);
    if (listing_.isOpen()) listing_.write(layoutOf(record).name);
}

void DsvfWriter::put(std::uint32_t number, unsigned bytes) {
    piece_.clear();
    while (bytes-- > 0) piece_ += static_cast<char>(number >> 8 * bytes);
    file_.write(piece_);
}

void DsvfWriter::put(const SparseValue& value) {
    list(" 0x");
    for (std::uint64_t end = value.size(); end > 0;) {
        report_.goOn();
        const std::uint64_t begin = (end - 1) / (8 * kPieceSize) * (8 * kPieceSize);
        putDigits(value.slice(begin, end - begin));
        end = begin;
    }
}

void DsvfWriter::putDigits(const ScanValue& value) {
    const auto bytes = value.bytes();
    piece_.resize(bytes.size());
    std::ranges::reverse_copy(bytes, piece_.begin());
    file_.write(piece_);
    if (!listing_.isOpen()) return;
    piece_.clear();
    DorCommNS::appendHexDigits(piece_, bytes);
    listing_.write(piece_);
}

void DsvfWriter::putZeros(std::uint64_t bits) {
    list(" 0x");
    for (std::uint64_t left = platform::bytesOfBits(bits); left > 0;) {
        report_.goOn();
        const std::size_t count = std::min(left, kPieceSize);
        left -= count;
        file_.write(piece_.assign(count, '\0'));
        if (listing_.isOpen()) listing_.write(piece_.assign(2 * count, '0'));
    }
}

void DsvfWriter::end() {
    list("\n");
    check(file_);
    check(listing_);
}

void DsvfWriter::check(const platform::OutputFile& file) {
    if (file.error() != 0) report_.error("%s file error: %s", "Output", std::strerror(file.error()));
}

}  // namespace translator
