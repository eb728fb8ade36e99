#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "cable/support/translator/detail/Report.h"
#include "cable/support/translator/detail/SparseValue.h"
#include "cable/support/vectors/DsvfRecord.h"
#include "cable/support/vectors/SvfStates.h"
#include "platform/files/OutputFile.h"

namespace translator {

using DorCommNS::DsvfRecord;
using DorCommNS::TamborNS::TAP_STATE;
using enum TAP_STATE;

// Writes records into a DSVF file and, one a line, into its listing. What doesn't reach them is an error of
// the report.
class DsvfWriter {
public:
    // The listing need not be open.
    DsvfWriter(platform::OutputFile file, platform::OutputFile listing, Report& report);
    // What was written before an error stays.
    ~DsvfWriter();

    // The records whose only operand is one number.
    void number(DsvfRecord record, std::uint32_t value);
    // Those that have nothing but values; `expected` only for the ones that compare.
    void values(DsvfRecord record, const SparseValue& value, const SparseValue* expected = nullptr);
    // The same for a short piece of a value.
    void piece(DsvfRecord record, const DorCommNS::ScanValue& value, const DorCommNS::ScanValue* expected);
    // DTDOMASK and DSDRTDO with zeros for the mask and for TDO.
    void emptyMask(std::uint64_t bits);
    void uncomparedScan(const SparseValue& tdi);
    void instruction(const SparseValue& tdi);
    // Shifts nothing, but makes the player wait.
    void emptyScan();
    void wait(TAP_STATE state, TAP_STATE endState, std::uint32_t count);
    void comment(std::string_view text);
    void complete();

private:
    void begin(DsvfRecord record);
    void put(std::uint32_t number, unsigned bytes);
    void put(const SparseValue& value);
    void putDigits(const DorCommNS::ScanValue& value);
    void putZeros(std::uint64_t bits);
    void list(const char* format, const auto&... values);
    void end();
    void check(const platform::OutputFile& file);

    platform::OutputFile file_;
    platform::OutputFile listing_;
    Report& report_;
    std::string piece_;
};

}  // namespace translator
