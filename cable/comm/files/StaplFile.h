#pragma once

#include "cable/comm/files/StaplCrc.h"
#include "cable/comm/files/StatementFile.h"

namespace DorCommNS {

// Writes a STAPL program (JESD71) of one procedure, which ends with 16 when a scan reads something else than
// it expects. The program is whole, with its CRC, once the file is closed. With TamborNS::kAppendedFile the
// procedure of such a program becomes longer; a file that has anything else than comments isn't opened then.
//
// After startOperation() with a number of retries, a wait behind a data scan begins a loop, which the next
// scan that compares ends: it repeats the scan before with a wait that is a quarter longer each time.
//
// Options beside those of StatementFile, each "true" or not:
//   "stapl_compression"           arrays are compressed where that is much shorter; on at first, unless
//                                 DOR_TAMBOR_ENV_STAPL_COMPRESS_DATA is "false"
//   "wait_with_retry"             waits begin loops; on after open()
//   "reset_wait_time"             a wait has its own time, not the grown one of the last; on after open()
//   "use_current_data_for_retry"  a loop repeats the comparing scan itself
class DORVEL_API StaplFile final : public StatementFile {
public:
    ~StaplFile() override { close(false); }

    bool open(const char* path, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;

    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    // The clocks always come in Run-Test/Idle, whatever the state that is asked for.
    bool waitTck(TamborNS::TAP_STATE, std::uint32_t count) override { return waitTck(count); }
    bool waitTck(std::uint32_t count) override;
    // If DOR_TAMBOR_ENV_STAPL_PRINT_COMMENT is "true", the program also prints the comment's first line,
    // without the "//" in front, when it runs.
    void writeComment(const char* text, int length) override;
    // Writes the text as it is, and then what begins the program or, within it, brings the chain to
    // Run-Test/Idle.
    bool writeHeader(const char* text, int length) override;
    bool startOperation(int retry) override;
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override;

private:
    void put(std::string_view text) override;
    void beginWrite(int bits) override;
    void putScan(Scan kind, GatheredScan& scan) override;
    void putCheck(const ScanValue& tdi);
    void putArray(const ScanValue& value);
    const char* endStateKeyword(TamborNS::SCAN_MODE scanMode) const override;
    bool wait(std::uint32_t amount, const std::string& statement);
    void endUnusedLoop();
    bool continueExistingText();

    StaplCrc crc_;
    bool compresses_ = !settingIs("DOR_TAMBOR_ENV_STAPL_COMPRESS_DATA", "false");
    bool printsComments_ = settingIs("DOR_TAMBOR_ENV_STAPL_PRINT_COMMENT", "true");
    bool waitsWithRetry_ = true;
    bool resetsWaitTime_ = true;
    bool retriesCurrentData_ = false;
    bool isBegun_ = false;  // the program, by its declarations
    int retries_ = 0;
    int turnsOfOpenLoop_ = 0;      // 0 while there is none
    bool wasInstruction_ = false;  // the last scan
    ScanValue previousTdi_;
};

}  // namespace DorCommNS
