/*
 * Turns the bytes of a netlist file into a design or a library. The header comes first, because
 * the minor version it leaves in the environment decides, through isBefore, which fields the later
 * steps expect. Next come the names, entered in references_ under the numbers by which later
 * records ask for them, then the record of the design or library itself, and then its blocks and
 * signals, which HierarchyReader takes from the same input and the same table of numbers. Each
 * step consumes what the next one starts behind, so their order is that of the file.
 */
#include "tools/netlist/database/files/detail/FileReader.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/NetDb.h"
#include "tools/netlist/database/detail/ShortLists.h"
#include "tools/netlist/database/files/detail/HierarchyReader.h"
#include "tools/netlist/database/files/detail/OldProperties.h"
#include "utilities/text/UT_NCH_CACHE.h"

namespace netlist {
namespace {

constexpr std::size_t kLongestVersion = 14;
constexpr int kShortTimeUnit = 100;

// -1, after a message, for a version that can't be read.
int minorVersionOf(const std::string& major, const std::string& minor) {
    const bool isOurMajor = major == kMajorVersion;
    const int number = UT_STR::AToI(minor.c_str());
    // Minor versions from 0 to kMinorVersion are readable, newer ones are not. The length counts
    // too: a longer text is refused whatever number it gives.
    if (isOurMajor && minor.size() <= kLongestVersion && number >= 0 && number <= kMinorVersion)
        return number;
    PORT_MESSAGE(kApplication)
        .issueError("RNL file version is %s.%s, expected %s.%s\n", major, minor, kMajorVersion,
                    kMinorVersionText);
    return -1;
}

}  // namespace

RN_FILE_TYPE FileReader::readHeader() {
    if (input_.u32() != kMagicNumber) {
        PORT_MESSAGE(kApplication).issueError("File is not an RNL!!\n");
        endProcess();
    }
    const std::string major = input_.text(kLongestVersion);
    const std::string minor = input_.text(kLongestVersion);
    // It is stored even when it is -1, which the next line turns into RN_VERSION_MISMATCH before
    // isBefore can be asked about it.
    environment_.readMinorVersion_ = minorVersionOf(major, minor);
    expect(environment_.readMinorVersion_ >= 0, RN_VERSION_MISMATCH);
    return static_cast<RN_FILE_TYPE>(input_.u8());
}

Name FileReader::readText() {
    const std::size_t longest = environment_.get_namecache()->getMaxNameLength();
    const std::string text = input_.text(longest);
    require(text.size() <= longest);
    return text.c_str();
}

// Each is marked, for the check value. The file's counts of their uses aren't believed.
void FileReader::readNames() {
    const std::int32_t count = input_.i32();
    require(count >= 0);
    for (std::int32_t done = 0; done < count; ++done) {
        const Reference number = input_.u32();
        input_.i32();
        Name name = readText();
        // The mark has to precede the move in the next line, which leaves this name empty.
        name.mark();
        references_.add(number, std::move(name));
    }
}

RN_PROP_TIMING_DATA FileReader::readTiming() {
    RN_PROP_TIMING_DATA timing;
    // Old times have 16 bits and a unit of 100, so a stored 25 becomes 2500. The greatest, 65535,
    // becomes 6553500 and still fits.
    for (std::int32_t* const time : {&timing.first, &timing.second}) {
        *time = isBefore(kLongTimes) ? input_.u16() * kShortTimeUnit : input_.i32();
    }
    // Without an edge byte the default stays, unless moveEdgeIntoValue finds the edge in the
    // property's name.
    if (!isBefore(kEdges)) timing.edge = static_cast<RN_TIMING_EDGE>(input_.u8());
    return timing;
}

RN_PROP_PINREF_DATA FileReader::readPinReference() {
    // The file has the pin and its edge before the times, the result has them behind, so they are
    // read into locals first.
    const std::uint16_t pin = input_.u16();
    const auto pinEdge = isBefore(kEdges) ? RN_EDGE_UNKNOWN : static_cast<RN_TIMING_EDGE>(input_.u8());
    const RN_PROP_TIMING_DATA timing = readTiming();
    return {timing.first, timing.second, timing.edge, pin, pinEdge};
}

RN_PROPERTY::Value FileReader::readValue(std::uint8_t type) {
    switch (type) {
        case RN_PROP_NODATA:
            return {};
        case RN_PROP_INTEGER:
            return input_.i32();
        case RN_PROP_FLOAT:
            return input_.f64();
        case RN_PROP_STRING:
            return RN_PROPERTY::Text{readName()};
        case RN_PROP_OBJECT:
            // The number has to be consumed to reach the next property, but the object it names is
            // not looked up.
            input_.u32();
            return static_cast<RN_OBJECT*>(nullptr);
        case RN_PROP_TIMING:
            return readTiming();
        case RN_PROP_PINREF:
            return readPinReference();
        case RN_PROP_PARAMETER:
            return RN_PROPERTY::Parameter{readName()};
        case RN_PROP_TIMINGSTR:
            // The braces guarantee that the timing is read before the name, which parentheses
            // would not.
            return RN_PROPERTY::TimingText{readTiming(), readName()};
    }
    // The length of an unknown type is unknown too, so it can't be skipped.
    throw DamagedFile();
}

ObjectRecord FileReader::readObject(bool hasName) {
    ObjectRecord record;
    if (hasName) record.name = readName();
    for (std::uint16_t left = input_.u16(); left > 0; --left) {
        const std::uint8_t type = input_.u8();
        Name name = readName();
        require(static_cast<bool>(name));
        RN_PROPERTY::Value value = readValue(type);
        moveEdgeIntoValue(name, value);
        if (isBefore(kScrambledProperties)) scrambleIfReserved(name, value);
        record.properties.emplace_back(std::move(name), std::move(value));
    }
    return record;
}

void FileReader::giveProperties(RN_OBJECT& object, const ObjectRecord& record) {
    // The file's own count has 16 bits, but readFamilyCode and readPinPart can append to a record
    // after it has been read.
    require(record.properties.size() <= kShortListLimit);  // conversions may have added some
    for (const auto& [name, value] : record.properties) object.append(name, value);
}

Owned<RN_DESIGN> FileReader::readDesignObject() {
    const ObjectRecord record = readObject();
    Owned<RN_DESIGN> design(new RN_DESIGN(record.name));
    giveProperties(*design, record);
    return design;
}

Owned<RN_DESIGN> FileReader::readDesign(bool topOnly) {
    expect(readHeader() == RN_DESIGN_FILE, RN_BAD_FILE_TYPE);
    UT_NCH_CACHE& names = *environment_.get_namecache();
    // Marks left from earlier work would otherwise mix with those that readNames sets for the
    // check value.
    names.clear_marks();
    readNames();
    Owned<RN_DESIGN> design = readDesignObject();
    if (!isBefore(kTwoNameSections)) {
        // The first section of names is enough for the design's own record. A file with a single
        // section has no such early end and is read whole, even for topOnly.
        if (topOnly) return design;
        readNames();
    }
    // The value stands before the hierarchy and must be taken here. A mismatch is reported only
    // after the hierarchy has been read, so damage that throws there comes out as that exception
    // instead.
    const bool namesFit = isBefore(kCheckValues) || input_.u32() == checkValueOf(names);
    HierarchyReader(*this, *design).read();
    if (!namesFit) PORT_MESSAGE(kApplication).issueFatal(kExitCode, "RNL file is corrupt.");
    design->check();
    return design;
}

Owned<RN_LIBRARY> FileReader::readLibrary() {
    expect(readHeader() == RN_LIBRARY_FILE, RN_BAD_FILE_TYPE);
    readNames();
    const ObjectRecord record = readObject();
    const bool caseSensitive = !isBefore(kCaseSense) && input_.u8() != 0;
    Owned<RN_LIBRARY> library(new RN_LIBRARY(record.name, caseSensitive));
    giveProperties(*library, record);
    for (std::uint32_t left = input_.u32(); left > 0; --left) {
        RN_LIBLINK* const link = library->adopt(readDesignObject());
        HierarchyReader(*this, *link->design).read();
        input_.i32();  // the number of its aliases, which are counted as they come
        references_.add(input_.u32(), link);
    }
    for (std::uint32_t left = input_.u32(); left > 0; --left) {
        const Name alias = readText();
        auto* const link = references_.find<RN_LIBLINK*>(input_.u32());
        // The number 0 finds null, and an alias has to name a design.
        require(link);
        library->names_.add(alias.text(), link);
    }
    // A link that is still at 0 after the aliases has no name by which it could be found.
    require(!library->links_.find_if([](const RN_LIBLINK* link) { return link->count == 0; }));
    expect(library->check(), RN_LIBRARY_CHECK_FAILED);
    return library;
}

}  // namespace netlist
