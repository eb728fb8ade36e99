/*
 * Builds bitfiles as XML text by nesting strings. hostBitfile() wraps a given .bit file, its
 * signature and the control registers in a small document, while fullHostBitfile() puts the same
 * registers between two fixed halves full of optional elements. Both take the register offsets
 * from DesignRegisters, so the files follow when an address there changes.
 */
#include "tests/board/design/HostBitfile.h"

#include <initializer_list>
#include <string_view>

#include "tests/board/Journal.h"
#include "tests/board/design/DesignRegisters.h"

namespace board {
namespace {

// In lines of 76 characters.
std::string base64(std::span<const std::uint8_t> bytes) {
    constexpr char kDigits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    // 57 bytes make 19 groups of three and so 76 digits. It has to stay a multiple of 3, since the
    // line break is only looked for at the start of a group.
    constexpr std::size_t kLineBytes = 57;
    std::string digits;
    for (std::size_t first = 0; first < bytes.size(); first += 3) {
        if (first > 0 && first % kLineBytes == 0) digits += '\n';
        std::uint32_t group = 0;
        // Bytes beyond the end count as zero, which fills up the last group.
        for (std::size_t i = first; i < first + 3; ++i)
            group = group << 8 | (i < bytes.size() ? bytes[i] : 0);
        for (unsigned i = 0; i < 4; ++i) {
            // A group with n bytes left has n + 1 real digits. With one byte left, first + i
            // passes the size from i = 2 on, which gives two digits and two equals signs; a full
            // group gets none.
            digits += first + i <= bytes.size() ? kDigits[group >> (18 - 6 * i) & 63] : '=';
        }
    }
    return digits;
}

// The content goes in as it is, so that elements can be nested. Text with an ampersand or an angle
// bracket must be escaped by the caller.
std::string element(const std::string& name, const std::string& content) {
    return '<' + name + '>' + content + "</" + name + ">\n";
}

std::string empty(std::initializer_list<std::string> names) {
    std::string tags;
    for (const std::string& name : names) tags += '<' + name + "/>";
    return tags;
}

std::string registerEntry(const std::string& name, std::uint32_t offset) {
    // The offset is written in decimal: 0x1FF0 becomes 8176.
    return element(
        "Register",
        element("Name", name) + empty({"Hidden", "Indicator", "Datatype", "FlattenedType", "Grouping"}) +
            element("Offset", std::to_string(offset)) +
            empty({"SizeInBits", "Class", "Internal", "TypedefPath", "ID", "Bidirectional", "Synchronous",
                   "MechanicalAction", "AccessMayTimeout", "RegisterNode", "SubControlList"}));
}

// Both bitfiles need these three, and they stand directly inside a register list.
std::string controlRegisters() {
    return registerEntry("ViSignature", DesignRegisters::kSignature) +
           registerEntry("ViControl", DesignRegisters::kControl) +
           registerEntry("DiagramReset", DesignRegisters::kReset);
}

// The XML declaration has to be the very first text, so no line break may follow the opening
// parenthesis. The text stops inside the open register list, where controlRegisters() goes on. The
// signature mixes upper and lower case digits, and names and attributes hold escaped characters.
constexpr char kFullBeginning[] = R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?>
<Bitfile>
<BitfileVersion>4.0</BitfileVersion>
<Documentation><BuildSpecVersion/><BuildSpecDescription>a &amp; b</BuildSpecDescription></Documentation>
<BitstreamEncoding>base64</BitstreamEncoding>
<SignatureRegister>0000000A0000000b12345678FFFFFFFF</SignatureRegister>
<SignatureGuids/><SignatureNames/><TimeStamp/><CompilationStatus/>
<BitstreamVersion>2</BitstreamVersion>
<VI><Name>Full</Name><RegisterList>
<Register><Name>Count</Name><Hidden/><Indicator/><Datatype><U32 kind='a&lt;b'><Name/></U32></Datatype>
<FlattenedType/><Grouping><Group/></Grouping><Offset>16</Offset><SizeInBits/><Class/><Internal/><TypedefPath/>
<TypedefRelativePath/><ID>7</ID><Bidirectional/><Synchronous/><MechanicalAction/><AccessMayTimeout/><RegisterNode/>
<SubControlList><Sub/></SubControlList></Register>
)";

// Closes the register list that the first half left open. Some things are there to be told apart:
// a second BitstreamVersion of 9 deep in the results beside the 2 near the top, and channels and
// resource managers with and without a name. The client data mixes a character reference, a
// comment and a CDATA section, and the base64 text is broken by an escaped carriage return and a
// line break.
constexpr char kFullEnd[] = R"(</RegisterList>
<Icon><ImageType/><ImageDepth/><Image/><Mask/><Colors/><Rectangle><Left/><Top/><Right/><Bottom/></Rectangle></Icon>
</VI>
<Project><TargetClass>Bench</TargetClass><AutoRunWhenDownloaded>true</AutoRunWhenDownloaded>
<CompilationResultsTree><CompilationResults>
<HvQuadrel><Orvik><BitstreamVersion>9</BitstreamVersion></Orvik></HvQuadrel>
<HvFpga><BaseAddressOnDevice>4</BaseAddressOnDevice>
<DmaChannelAllocationList><MultiplexedChannel name="m"><Any/></MultiplexedChannel>
<Channel name="c"><BaseAddress/><BaseAddressTag/><ControlSet/>
<DataType><Delta/><IntegerWordLength/><Maximum/><Minimum/><Signed/><SubType/><WordLength/></DataType>
<Direction/><Implementation/><Number/><NumberOfElements/><UserVisible/><WriteWindowAddressTag/><WriteWindowSize/>
</Channel><MultiplexedChannel/></DmaChannelAllocationList>
<RegisterBlockList><RegisterBlock name="b"><Offset>0x10</Offset></RegisterBlock></RegisterBlockList>
<UsedBaseClockList><Clock name="40 MHz"/></UsedBaseClockList><version/></HvFpga>
<HvVesk><Version/><ResourceManager name="r"><DriverName/><DriverNamespace/><More/></ResourceManager>
<Clip name="c"><DriverName/><DriverNamespace/></Clip><ResourceManager/></HvVesk>
<HvVeskScanInterface><CartContSlotInfo><Slot name="1"><EnableHsInput/><EnableHsOutput/><EnableInputFifo/>
<EnableOutputFifo/><number/></Slot></CartContSlotInfo>
<HybridVariableInfo><HybridVariable name="h"><Direction/><FPGARegisterOffset/><Index/><IntegerSizeInBits/><Signed/>
<SizeInBits/><Type/></HybridVariable></HybridVariableInfo><NumSpecialtyDigitalBlocks/></HvVeskScanInterface>
</CompilationResults></CompilationResultsTree><MultipleUserClocks/><AllowImplicitEnableRemoval/></Project>
<ClientData><Note by="me">x &#60; y<!-- so --><![CDATA[<&]]></Note></ClientData>
<Dedudivid>AQID&#13;
BA==</Dedudivid>
</Bitfile>)";

}  // namespace

std::string hostBitfile(std::span<const std::uint8_t> bitFile, const Signature& signature, bool autoRuns) {
    std::string signatureDigits;
    // Eight digits for every word, leading zeros included, because nothing separates the words:
    // 0xA becomes 0000000A, and four words make 32 digits.
    for (const std::uint32_t word : signature) signatureDigits += text("%08X", word);
    const std::string design =
        element("Name", "Sample") + element("RegisterList", controlRegisters()) + "<Icon/>";
    const std::string results = element(
        "HvFpga", element("BaseAddressOnDevice", "0") + empty({"DmaChannelAllocationList", "version"}));
    // The flag only tells the host what to expect. Whether the simulated registers run by
    // themselves is set apart from it, in RegisterOptions, and the two have to agree.
    const std::string project = element("TargetClass", "Simulated board") +
                                element("AutoRunWhenDownloaded", autoRuns ? "true" : "false") +
                                element("CompilationResultsTree", element("CompilationResults", results));
    return element("Bitfile",
                   "<BitfileVersion/>" + element("SignatureRegister", signatureDigits) +
                       empty({"SignatureGuids", "SignatureNames", "TimeStamp", "CompilationStatus"}) +
                       element("BitstreamVersion", "2") + element("VI", design) +
                       element("Project", project) + "<ClientData/>" + element("Dedudivid", base64(bitFile)));
}

std::string fullHostBitfile() { return kFullBeginning + controlRegisters() + kFullEnd; }

}  // namespace board
