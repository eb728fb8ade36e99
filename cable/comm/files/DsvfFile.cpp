#include "cable/comm/files/DsvfFile.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <utility>

#include "cable/support/ErrorCode.h"
#include "cable/support/Messages.h"
#include "cable/support/commands/CommandSet.h"
#include "cable/support/exception/TamborException.h"
#include "cable/support/translator/Svf2Dsvf.h"
#include "cable/support/vectors/DsvfRecord.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/text/UT_STR.h"

namespace DorCommNS {
namespace {

using namespace TamborNS;

struct DeviceType {
    const char* name;
    const char* options;  // of the translator
};
constexpr DeviceType kDeviceTypes[] = {
    {"prom", "-r 0"},
    {"prom2", "-r 0 -extensions"},
    {"fpga", "-fpga -extensions -rlen 1024"},
    {"cpld", "-r 32"},
    {"cpld2", "-r 0 -extensions -dwait"},
    {"MPM", "-r 32"},
    {"ISC_DEVICE", "-extensions"},
};

const char* optionsFor(const std::string& deviceType) {
    for (const DeviceType& type : kDeviceTypes) {
        if (UT_STR::IMatch(deviceType.c_str(), type.name)) return type.options;
    }
    return "";
}

bool isPadding(std::uint8_t scanMode) {
    return scanMode == BS_HDR_SCAN || scanMode == BS_HIR_SCAN || scanMode == BS_TDR_SCAN ||
           scanMode == BS_TIR_SCAN;
}

bool endsWithZero(std::fstream& file) {
    return file.seekg(-1, std::ios::end).get() == static_cast<int>(DsvfRecord::DCOMPLETE);
}

// Turns the record that ends a file into a DREPEAT of 0, so that a player goes on behind it. False when the
// file is neither empty nor whole.
bool reopenEnd(const std::string& path) {
    std::error_code error;
    if (std::filesystem::file_size(path, error) == 0) return true;
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    if (!endsWithZero(file)) return false;
    return file.seekp(-1, std::ios::end).put(static_cast<char>(DsvfRecord::DREPEAT)).put(0).flush().good();
}

// Ends a file in the middle of a record, so that neither a player nor reopenEnd() takes it for whole. A zero
// at the end of one that isn't complete is an operand.
void spoilEnd(const std::string& path, bool isComplete) {
    std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
    if (!endsWithZero(file)) return;
    file.seekp(isComplete ? -1 : 0, std::ios::end).put(static_cast<char>(DsvfRecord::DREPEAT));
}

}  // namespace

bool DsvfFile::open(const char* path, int portNumber, int speed, MODE_TYPE, bool, bool) {
    close(false);
    if (!isFileNumber(portNumber)) return false;
    const std::string name = Port::FilePath(path).text();
    // The process may be in another folder when the file is translated.
    std::error_code ignored;
    const std::filesystem::path whole = std::filesystem::absolute(name, ignored);
    stem_ = std::filesystem::path(whole).replace_extension();
    hasRecords_ = portNumber == kAppendedFile;
    // Nobody else may open this file until close() has translated all: he would write the same text beside
    // it. What the file holds goes last, when nothing else can fail.
    using File = ReportedFile;
    if (!claim_.open(name, File::Start::AtItsEnd, File::Links::Follow, File::Writers::One) ||
        !openTemporaryFile(speed) ||
        !(hasRecords_ || File().open(name, File::Start::Empty, File::Links::Follow))) {
        if (svf_.isOpen()) dropTemporaryFile();
        claim_.close();
        return false;
    }
    remember(path, portNumber, speed);
    path_ = whole;
    end_ = End::Untouched;
    hasGap_ = false;
    paddings_.clear();
    endStates_.clear();
    return true;
}

bool DsvfFile::scanEndState(SCAN_MODE scanMode, TAP_STATE state) {
    const bool isWritten = svf_.scanEndState(scanMode, state);
    if (isWritten) endStates_[scanMode] = state;
    return isWritten;
}

bool DsvfFile::continueText() {
    if (!openTemporaryFile(0)) return false;
    const auto bytes = [](const std::optional<ScanValue>& value) {
        return value ? value->bytes().data() : nullptr;
    };
    for (const auto& [mode, padding] : paddings_) {
        const int bits = static_cast<int>(padding.tdi.size());
        svf_.write(mode, padding.tdi.bytes().data(), bits, bytes(padding.tdiMask), bytes(padding.tdo),
                   padding.tdo ? bits : 0, bytes(padding.tdoMask));
    }
    for (const auto& [scanMode, state] : endStates_) svf_.scanEndState(scanMode, state);
    svf_.takeNews();
    return !svf_.hasFailed();
}

bool DsvfFile::openTemporaryFile(int speed) {
    const bool isOpen = svf_.open(temporaryPath().c_str(), kNewFile, speed, MODE_BS, false, false);
    hasGap_ |= !isOpen;
    return isOpen;
}

void DsvfFile::dropTemporaryFile() {
    svf_.close(false);
    std::error_code ignored;
    std::filesystem::remove(temporaryPath(), ignored);
}

void DsvfFile::close(bool) {
    if (path_.empty()) return;
    convert();
    dropTemporaryFile();
    claim_.close();
    path_.clear();
}

bool DsvfFile::write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
                     const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) {
    const bool isWritten = svf_.write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask);
    if (isWritten && isPadding(scanMode)) {
        GatheredScan& padding = paddings_[scanMode] = {};
        padding.add({tdi, tdiMask, static_cast<std::uint64_t>(bits), tdo, tdoMask,
                     static_cast<std::uint64_t>(tdoBits)});
    }
    return isWritten;
}

bool DsvfFile::setCableOption(const char* key, const char* value) {
    const bool isTaken = svf_.setCableOption(key, value);
    const std::string_view name = orEmpty(key);
    if (equalWithoutCase(name, "device_type")) deviceType_ = orEmpty(value);
    if (equalWithoutCase(name, "flush_dsvf") && !path_.empty()) {
        const bool isConverted = convert();
        return continueText() && isConverted;
    }
    if (equalWithoutCase(name, "save_svf")) {
        savesSvf_ = isTrue(value);
        std::error_code ignored;
        if (savesSvf_ && portNumber_ == kNewFile) std::filesystem::remove(savedPath(), ignored);
    }
    return isTaken;
}

bool DsvfFile::getInfo(CableInfo& info) {
    svf_.getInfo(info);
    info.setPortNumber(portNumber_);
    return true;
}

bool DsvfFile::convert() {
    svf_.close(false);
    hasGap_ |= svf_.hasFailed();
    const bool hasNews = svf_.takeNews();
    if (hasNews && !hasGap_) hasGap_ = !translate();
    if (hasGap_) {
        if (end_ != End::Untouched) spoilEnd(path_, end_ == End::Complete);
        CABLE_MESSAGE.issueError("The DSVF file %s is incomplete.\n", path_);
        return failWith(kTransferFailed);
    }
    if (!hasNews || !savesSvf_) return true;
    // Nobody has named this file, so nobody has checked where a link of its name leads.
    std::error_code ignored;
    const bool isLink = std::filesystem::is_symlink(savedPath(), ignored);
    if (!isLink && Port::File::append(temporaryPath(), savedPath())) return true;
    CABLE_MESSAGE.issueError("Cannot write %s: %s. The file is incomplete.\n", savedPath(),
                             isLink ? "it is a link" : std::strerror(Port::File::geterror()));
    return failWith(kTransferFailed);
}

bool DsvfFile::translate() {
    const bool continues = std::exchange(hasRecords_, true);
    if (continues && !reopenEnd(path_)) return false;
    end_ = End::Broken;
    const auto words = CommandSet::string2CommandSet(
        Port::formatted("svf2dsvf %s %s %s", copiesSource_ ? "-dprintsrc 3" : "", continues ? "-c" : "-d",
                        optionsFor(deviceType_))
            .c_str());
    for (const std::string& word : std::initializer_list<std::string>{"-i", temporaryPath(), "-o", path_}) {
        words->addCommand(word.c_str());
    }
    try {
        // A text that it doesn't know takes the next statement with it.
        const bool knewAll = svf2DsvfInterface(words->getNumberCommands(), words->getCommands()) == 1;
        end_ = End::Complete;
        return knewAll;
    } catch (const TamborException& problem) {
        problem.generateReport();
        return false;
    }
}

}  // namespace DorCommNS
