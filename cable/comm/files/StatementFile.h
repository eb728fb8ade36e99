#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "cable/comm/files/GatheredScan.h"
#include "cable/comm/files/ReportedFile.h"
#include "cable/comm/files/VectorFile.h"

namespace DorCommNS {

// What the text formats SVF and STAPL have in common: a scan is one statement, however many writes bring it,
// and a way through the states is one statement that ends in a stable state.
//
// Options: "set_shift_mode" = "shift_ir" makes a scan that begins with BS_CONTINUE_SCAN or BS_EXIT_SCAN an
// instruction scan; "use_state_statement" = "true" forgets the states that gotoState() hasn't written yet.
class DORVEL_API StatementFile : public VectorFile {
public:
    // The files that the library names by itself, which therefore mustn't be symbolic links.
    static constexpr char kMirrorName[] = "TEMP_SVF.svf";
    static constexpr std::string_view kTemporaryEnding = "_tempTambor.svf";

    // Fails for the scan modes of serial configuration and of the wide port (SS_... and SM_...).
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override;
    // Fails for a state that isn't stable, in which a scan can't end.
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override;
    bool setCableOption(const char* key, const char* value) override;
    // Writes only a reset and the step from there to Run-Test/Idle, from where gotoState() may go on: a scan
    // statement finds its own way from state to state. A scan that is under way ends here.
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override;
    // Adds the state to a way, which is written once it has come to a stable state.
    bool gotoState(TamborNS::TAP_STATE state) override;

    bool isOpen() const { return file_.isOpen(); }
    // Whether something could not be written since it was opened.
    bool hasFailed() const { return file_.hasFailed(); }

protected:
    enum class Scan { Instruction, Data, InstructionHeader, DataHeader, InstructionTrailer, DataTrailer };
    static constexpr std::size_t kKindsOfScans = 6;

    bool openFile(const char* path, int portNumber, int speed);
    void closeFile() { file_.close(); }
    const std::string& path() const { return file_.path(); }

    // Brings what was put into the file. Each operation that writes ends with it and returns its answer.
    bool flush() { return file_.flush(); }
    bool writeStatement(std::string_view text);
    void endOpenScan();
    static std::string_view bytesOf(const char* text, int length) {
        return text && length > 0 ? std::string_view(text, static_cast<std::size_t>(length)) : "";
    }
    // Where the chain stands for its player, and so where it waits when the call names no state: in
    // Run-Test/Idle behind a scan, since only there the data take effect.
    TamborNS::TAP_STATE restState() const { return restState_; }
    // A statement leaves the chain in this state, or in Run-Test/Idle for one that isn't stable.
    void rest(TamborNS::TAP_STATE state);
    static std::string nameOf(TamborNS::TAP_STATE state);

    // All text of the file passes through this function.
    virtual void put(std::string_view text) { file_.write(text); }
    // Statements pass through this one first, comments don't.
    virtual void putStatement(std::string_view text) { put(text); }
    // Called by each write() before it takes the bits.
    virtual void beginWrite(int /*bits*/) {}
    // Called after a BS_CONTINUE_SCAN with all that the scan has so far.
    virtual void continueScan(GatheredScan& /*scan*/) {}
    virtual void putScan(Scan kind, GatheredScan& scan) = 0;
    virtual const char* endStateKeyword(TamborNS::SCAN_MODE scanMode) const = 0;

private:
    struct ModeMeaning;

    void putOpenScan();

    ReportedFile file_;
    std::optional<Scan> openKind_;
    GatheredScan openScan_;
    bool continuesInstructions_ = false;
    std::string statePath_;
    TamborNS::TAP_STATE restState_ = TamborNS::STATE_RUN_TEST_IDLE;
};

}  // namespace DorCommNS
