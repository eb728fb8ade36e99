#pragma once

#include <array>
#include <optional>
#include <utility>

#include "cable/comm/files/StatementFile.h"

namespace DorCommNS {

// Writes the Serial Vector Format. With DOR_TAMBOR_SHOWSVFINLOG every statement is a status message, too.
//
// Options beside those of StatementFile: "svf_no_freq_statement" with any value but "true" writes a FREQUENCY
// of 1 MHz. "write_spi_data", or DOR_TAMBOR_ENV_SHOW_SPI_DATA, makes the text one for programmers of serial
// memories: each piece of a scan is a statement, and a wait is a WAITTIME.
class DORVEL_API SvfFile final : public StatementFile {
public:
    // The frequency is written on request only, so the flag changes nothing.
    explicit SvfFile(bool /*noFrequency*/ = false) {}
    ~SvfFile() override { close(false); }

    bool open(const char* path, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;

    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool flag) override;
    bool waitTime(std::uint32_t microseconds, bool flag) override;
    bool waitTck(TamborNS::TAP_STATE state, std::uint32_t count) override;
    bool waitTck(std::uint32_t count) override;
    // Writes the text as it is, so it has to bring its own "//". A line that it leaves open is ended before
    // the next statement.
    void writeComment(const char* text, int length) override;
    // Writes a comment in the same way, and the statements that bring the chain to Run-Test/Idle.
    bool writeHeader(const char* text, int length) override;
    bool setCableOption(const char* key, const char* value) override;

    // Whether statements were written since the last call, or since the file was opened.
    bool takeNews() { return std::exchange(hasNews_, false); }

private:
    struct KeptMask {
        std::optional<ScanValue> last;  // while it needn't be written again
        bool hidesBits = false;
    };
    // What a reader keeps from the last statement of a kind for as long as their length stays.
    struct KeptMasks {
        std::uint64_t length = 0;
        KeptMask ofTdi, ofTdo;
    };

    bool runTest(std::optional<TamborNS::TAP_STATE> state, const std::string& amount);
    void putComment(std::string_view text);
    void endComment();
    void putStatement(std::string_view text) override;
    void continueScan(GatheredScan& scan) override;
    void putScan(Scan kind, GatheredScan& scan) override;
    void putMask(std::string& line, std::string_view name, std::uint64_t length,
                 std::optional<ScanValue> mask, KeptMask& kept);
    void putValue(std::string& line, std::string_view name, const ScanValue& value);
    const char* endStateKeyword(TamborNS::SCAN_MODE scanMode) const override;
    void show(std::string_view text) const;

    bool showsStatements_ = setting("DOR_TAMBOR_SHOWSVFINLOG") != nullptr;
    bool writesSpiData_ = settingIs("DOR_TAMBOR_ENV_SHOW_SPI_DATA", "true");
    std::array<KeptMasks, kKindsOfScans> kept_;
    // Where a player waits when RUNTEST names no state; nothing when an older part of the file decides.
    std::optional<TamborNS::TAP_STATE> runState_;
    bool isInComment_ = false;  // whose last line has no end yet
    bool hasNews_ = false;
};

}  // namespace DorCommNS
