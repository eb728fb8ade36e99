/*
 * Gives tests of the merge engine a fixture that runs the whole merge from a line of options and
 * boils the outcome down to a short string. A test usually writes its input texts through run(),
 * compares the string, and then looks into the mapping that the merge has left in the fixture.
 */
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <memory>
#include <span>
#include <string>

#include "platform/bytes/HexDigits.h"
#include "tests/support/merging/MergeFixture.h"
#include "tests/support/merging/MergeSamples.h"
#include "tools/memmerge/engine/bmm/BmmParser.h"
#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/options/OptionParser.h"
#include "tools/memmerge/engine/output/InitOutputs.h"
#include "tools/memmerge/engine/translation/InitFiles.h"
#include "tools/memmerge/engine/translation/Translation.h"

namespace memmerge {

using samples::addressSpace;
using samples::busBlock;
using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Keeps the order of the bytes in memory, so that expected contents can be written as one string.
inline std::string hexOf(std::span<const std::uint8_t> bytes) {
    std::string digits;
    for (const std::uint8_t byte : bytes) platform::appendHexByte(digits, byte);
    return digits;
}

class EngineTest : public MergeFixture {
protected:
    EngineTest() {
        setMessageFilter(kUsualMessages);
        setIncludePath({});
    }

    // The result and the numbers of the messages: "3: 18 20", or "0".
    std::string outcomeOf(auto operation) {
        // The operation runs here, so the message numbers have to be fetched afterwards, in a
        // statement of their own.
        const std::string result = std::to_string(static_cast<int>(resultOf(operation)));
        const std::string numbers = messageNumbers();
        return numbers.empty() ? result : result + ": " + numbers;
    }

    // Everything from the options to the files.
    void merge(const std::string& text) {
        // The steps depend on each other: the mapping is built from the parsed options, and the
        // later steps dereference it.
        parseCommandOptions("test " + text, options);
        startLogFile();
        mapping = buildBmmMapping(options);
        // Initial contents go in before the data files are translated, and the outputs are written
        // last, from the finished mapping.
        if (options.loadsInitFiles) loadInitFiles(*mapping, options.defineText);
        unplaced = translateDataFileOptions(options, {*mapping, options.ignoresUndefinedRanges});
        writeInitOutputs(options, *mapping);
    }
    std::string run(const std::string& text) {
        return outcomeOf([&] { merge(text); });
    }
    // With these texts as map.bmm and, if there is one, data.mem.
    std::string run(const std::string& map, const std::string& data, const std::string& more = "") {
        folder.write("map.bmm", map);
        folder.write("data.mem", data);
        // Empty data still leaves an empty data.mem in the folder, but no option names it. With ""
        // as data and "-x" as more, the options are "-bm map -x".
        return run("-bm map " + std::string(data.empty() ? "" : "-bd data.mem ") + more);
    }

    // Needs a mapping, so a merge has to come first. The first lane of that name wins, in the
    // order of the address spaces; a missing one throws, so the test fails with the name.
    BitLaneType& lane(const std::string& name) const {
        for (AddressSpaceDefType* const space : mapping->spaces()) {
            for (BitLaneType* const found : space->lanes()) {
                if (found->name == name) return *found;
            }
        }
        throw std::runtime_error("no lane " + name);
    }

    CmdOptionsType options;
    // Null until a merge has got as far as building it.
    std::unique_ptr<AddressMappingType> mapping;
    std::vector<std::string> unplaced;  // what translateDataFileOptions() has answered
};

}  // namespace memmerge
