#pragma once

#include <map>
#include <string>
#include <vector>

#include "cable/comm/files/SvfFile.h"

namespace DorCommNS {

// Writes DSVF: SVF into a temporary file beside it, which is translated when it is closed. A microsecond of a
// wait is one clock.
//
// Options beside those of SvfFile:
//   "device_type"  how to translate: "fpga" splits long scans, which a player can't take otherwise; "prom",
//                  "prom2", "cpld", "cpld2", "MPM" and "ISC_DEVICE" choose retries, end states and waits
//   "flush_dsvf"   translates what there is so far; the chain is reset behind it
//   "save_svf"     "true" keeps the SVF, under the same name with ".svf"
// With DOR_TAMBOR_DEBUGDSVF each record is followed by the statement that it comes from.
class DORVEL_API DsvfFile final : public VectorFile {
public:
    ~DsvfFile() override { close(false); }

    bool open(const char* path, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;

    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    bool setCableOption(const char* key, const char* value) override;

    bool getInfo(CableInfo& info) override;
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool) override {
        return waitTck(state, microseconds);
    }
    bool waitTime(std::uint32_t microseconds, bool) override { return waitTck(microseconds); }
    bool waitTck(TamborNS::TAP_STATE state, std::uint32_t count) override {
        return svf_.waitTck(state, count);
    }
    bool waitTck(std::uint32_t count) override { return svf_.waitTck(count); }
    void writeComment(const char* text, int length) override { svf_.writeComment(text, length); }
    bool writeHeader(const char* text, int length) override { return svf_.writeHeader(text, length); }
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override;
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override { return svf_.navigateTAP(from, to); }
    bool gotoState(TamborNS::TAP_STATE state) override { return svf_.gotoState(state); }

private:
    // What the translations since open() have left at the end of the file.
    enum class End { Untouched, Complete, Broken };

    std::string temporaryPath() const { return stem_ + std::string(SvfFile::kTemporaryEnding); }
    std::string savedPath() const { return stem_ + ".svf"; }
    bool openTemporaryFile(int speed);
    void dropTemporaryFile();
    bool continueText();
    bool convert();
    bool translate();

    ReportedFile claim_;  // the DSVF file, so that nobody else opens it before close()
    SvfFile svf_;
    std::string path_;  // empty while it is closed
    std::string stem_;  // the same without its extension
    // What holds for the scans behind it until something else is said, however often the text begins anew.
    std::map<std::uint8_t, GatheredScan> paddings_;
    std::map<TamborNS::SCAN_MODE, TamborNS::TAP_STATE> endStates_;
    std::string deviceType_;
    bool copiesSource_ = setting("DOR_TAMBOR_DEBUGDSVF") != nullptr;
    bool savesSvf_ = false;
    bool hasRecords_ = false;  // that the next translation has to continue
    End end_ = End::Untouched;
    bool hasGap_ = false;  // something is lost, so the file must never be completed
};

}  // namespace DorCommNS
