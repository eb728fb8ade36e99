/*
 * Passes the calls of a cable on to the writer_ that holds the current vector file. While there is
 * no writer, scans, waits and state changes answer false, comments are dropped silently, and
 * writeHeader() and scanEndState() answer true. On the way through, write(), gotoState() and
 * navigateTAP() first note what the call means for the chain, and only then forward it. Callbacks
 * go to the owner instead of the writer.
 */
#pragma once

#include <memory>

#include "cable/comm/CommIo.h"
#include "cable/comm/Communications.h"
#include "platform/Export.h"

namespace DorCommNS {

// The vector file of a CommManager. The extension of its name chooses the class that writes it.
class DORVEL_API FileManager : public CommIo {
public:
    // Only a reference is kept, so the owner has to outlive this object.
    explicit FileManager(Communications& owner) : owner_(owner) {}

    bool open(const char* path, int portNumber, int speed, TamborNS::MODE_TYPE mode, bool exclusive,
              bool flag) override;
    void close(bool appExit) override;

    bool read(std::uint8_t scanMode, std::uint8_t* data, int bits) override {
        return writer_ && writer_->read(scanMode, data, bits);
    }
    bool getInfo(CableInfo& info) override { return writer_ && writer_->getInfo(info); }
    // A vector file has no pins. Only one thing that is done with them gets into it: five clocks in one
    // pulsePin() become a reset of the chain when a cable would have TMS high.
    bool setPin(int pin, int value) override;
    std::uint8_t readPin(int) override { return 0; }
    bool pulsePin(int pin, int count) override;
    bool updatePins(TamborNS::MODE_TYPE, bool) override { return false; }
    bool waitTime(TamborNS::TAP_STATE state, std::uint32_t microseconds, bool) override {
        // The caller's flag is ignored: the writer gets true in both waitTime() overloads.
        return writer_ && writer_->waitTime(state, microseconds, true);
    }
    bool waitTime(std::uint32_t microseconds, bool) override {
        return writer_ && writer_->waitTime(microseconds, true);
    }
    void setWaitTimeAndRetries(std::uint32_t microseconds, std::uint8_t retries) override {
        if (writer_) writer_->setWaitTimeAndRetries(microseconds, retries);
    }
    void writeComment(const char* text, int length) override {
        if (writer_) writer_->writeComment(text, length);
    }
    bool writeHeader(const char* text, int length) override {
        // Without a writer there is nothing to put the header into, and that counts as success,
        // unlike in write().
        return !writer_ || writer_->writeHeader(text, length);
    }
    bool write(std::uint8_t scanMode, const std::uint8_t* tdi, int bits, const std::uint8_t* tdiMask,
               const std::uint8_t* tdo, int tdoBits, const std::uint8_t* tdoMask) override {
        // Noted before the writer is asked, so it holds even when the write fails or there is no
        // writer. BS_EXIT_SCAN is the only mode that sets it here.
        if (scanMode == TamborNS::BS_EXIT_SCAN) isTmsHigh_ = true;
        return writer_ && writer_->write(scanMode, tdi, bits, tdiMask, tdo, tdoBits, tdoMask);
    }
    bool startOperation(int retry) override { return writer_ && writer_->startOperation(retry); }
    bool callCallbackFunction(Callback& record) override { return owner_.callCallbackFunction(record); }
    bool scanEndState(TamborNS::SCAN_MODE scanMode, TamborNS::TAP_STATE state) override {
        return !writer_ || writer_->scanEndState(scanMode, state);
    }
    // "svf_no_freq_statement" is kept for the next file, too.
    bool setCableOption(const char* key, const char* value) override;
    const char* getCableOption(const char* key) override {
        return writer_ ? writer_->getCableOption(key) : "";
    }
    bool navigateTAP(std::uint8_t from, std::uint8_t to) override {
        // Runs before the call is forwarded, so the arrival is noted even if the writer then
        // refuses the way.
        noteArrival(to);
        return writer_ && writer_->navigateTAP(from, to);
    }
    bool gotoState(TamborNS::TAP_STATE state) override {
        noteArrival(state);
        return writer_ && writer_->gotoState(state);
    }
    bool waitTck(TamborNS::TAP_STATE state, std::uint32_t count) override {
        return writer_ && writer_->waitTck(state, count);
    }
    bool waitTck(std::uint32_t count) override { return writer_ && writer_->waitTck(count); }

private:
    std::unique_ptr<CommIo> writerFor(std::string_view extension) const;
    void noteArrival(int state);

    std::unique_ptr<CommIo> writer_;
    Communications& owner_;
    bool isTmsHigh_ = false;
    bool omitsFrequency_ = false;
};

}  // namespace DorCommNS
