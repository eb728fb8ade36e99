#include "hostaccess/scaniogx/bitfile/Grammar.h"

namespace hostaccess {
namespace {

using enum Element::Content;

constexpr Element text(std::string_view name, Element::Keep keep = nullptr) { return {name, Text, {}, keep}; }

constexpr Element skipped(std::string_view name) { return {name, Anything}; }

constexpr Element parent(std::string_view name, std::span<const Element> children) {
    return {name, Sequence, children};
}

constexpr Element list(std::string_view name, std::span<const Element> items) {
    return {name, Mixture, items};
}

constexpr Element optional(Element element) {
    element.isOptional = true;
    return element;
}

constexpr Element named(Element element) {
    element.attributes = XmlScanner::Attributes::OnlyName;
    return element;
}

template <std::string_view BitfileDocument::*member>
void keep(BitfileDocument& document, std::string_view text) {
    document.*member = text;
}

void beginRegister(BitfileDocument& document, std::string_view name) {
    document.registers.push_back({name, {}});
}

void keepOffset(BitfileDocument& document, std::string_view offset) {
    document.registers.back().offset = offset;
}

// From the leaves to the root, which stands at the end.

constexpr Element kDocumentation[] = {text("BuildSpecVersion"), text("BuildSpecDescription")};

constexpr Element kRegister[] = {
    text("Name", beginRegister),
    text("Hidden"),
    text("Indicator"),
    skipped("Datatype"),
    text("FlattenedType"),
    skipped("Grouping"),
    text("Offset", keepOffset),
    text("SizeInBits"),
    text("Class"),
    text("Internal"),
    text("TypedefPath"),
    optional(text("TypedefRelativePath")),
    text("ID"),
    text("Bidirectional"),
    text("Synchronous"),
    text("MechanicalAction"),
    text("AccessMayTimeout"),
    text("RegisterNode"),
    skipped("SubControlList"),
};
constexpr Element kRegisters[] = {parent("Register", kRegister)};

constexpr Element kRectangle[] = {text("Left"), text("Top"), text("Right"), text("Bottom")};
constexpr Element kIcon[] = {
    text("ImageType"), text("ImageDepth"), text("Image"),
    text("Mask"),      text("Colors"),     parent("Rectangle", kRectangle),
};
constexpr Element kVi[] = {text("Name"), list("RegisterList", kRegisters), parent("Icon", kIcon)};

constexpr Element kOrvik[] = {text("BitstreamVersion")};
constexpr Element kQuadrel[] = {parent("Orvik", kOrvik)};

constexpr Element kDataType[] = {
    optional(text("Delta")),   optional(text("IntegerWordLength")),
    optional(text("Maximum")), optional(text("Minimum")),
    optional(text("Signed")),  text("SubType"),
    text("WordLength"),
};
constexpr Element kChannel[] = {
    optional(text("BaseAddress")),
    optional(text("BaseAddressTag")),
    optional(text("ControlSet")),
    parent("DataType", kDataType),
    optional(text("Direction")),
    optional(text("Implementation")),
    text("Number"),
    text("NumberOfElements"),
    optional(text("UserVisible")),
    optional(text("WriteWindowAddressTag")),
    optional(text("WriteWindowSize")),
};
constexpr Element kChannels[] = {named(parent("Channel", kChannel)), named(skipped("MultiplexedChannel"))};
constexpr Element kRegisterBlock[] = {text("Offset")};
constexpr Element kRegisterBlocks[] = {named(parent("RegisterBlock", kRegisterBlock))};
constexpr Element kFpga[] = {
    optional(text("BaseAddressOnDevice", keep<&BitfileDocument::baseAddress>)),
    list("DmaChannelAllocationList", kChannels),
    optional(list("RegisterBlockList", kRegisterBlocks)),
    optional(skipped("UsedBaseClockList")),
    text("version"),
};

constexpr Element kClip[] = {text("DriverName"), text("DriverNamespace")};
// A resource manager may begin with the two children of a clip, and anything may follow.
constexpr Element kVeskItems[] = {named(parent("Clip", kClip)), named(skipped("ResourceManager"))};
constexpr Element kVesk[] = {optional(text("Version")), list("", kVeskItems)};

constexpr Element kSlot[] = {
    optional(text("EnableHsInput")),    optional(text("EnableHsOutput")), optional(text("EnableInputFifo")),
    optional(text("EnableOutputFifo")), optional(text("number")),
};
constexpr Element kSlots[] = {named(parent("Slot", kSlot))};
constexpr Element kHybridVariable[] = {
    text("Direction"), text("FPGARegisterOffset"), text("Index"), optional(text("IntegerSizeInBits")),
    text("Signed"),    text("SizeInBits"),         text("Type"),
};
constexpr Element kHybridVariables[] = {named(parent("HybridVariable", kHybridVariable))};
constexpr Element kScanInterface[] = {
    optional(list("CartContSlotInfo", kSlots)),
    optional(list("HybridVariableInfo", kHybridVariables)),
    optional(text("NumSpecialtyDigitalBlocks")),
};

constexpr Element kResults[] = {
    optional(parent("HvQuadrel", kQuadrel)),
    optional(parent("HvFpga", kFpga)),
    optional(parent("HvVesk", kVesk)),
    optional(parent("HvVeskScanInterface", kScanInterface)),
};
constexpr Element kResultsTree[] = {parent("CompilationResults", kResults)};
constexpr Element kProject[] = {
    text("TargetClass", keep<&BitfileDocument::targetClass>),
    text("AutoRunWhenDownloaded", keep<&BitfileDocument::autoRun>),
    parent("CompilationResultsTree", kResultsTree),
    optional(text("MultipleUserClocks")),
    optional(text("AllowImplicitEnableRemoval")),
};

constexpr Element kBitfile[] = {
    text("BitfileVersion"),
    optional(parent("Documentation", kDocumentation)),
    optional(text("BitstreamEncoding", keep<&BitfileDocument::encoding>)),
    text("SignatureRegister", keep<&BitfileDocument::signature>),
    text("SignatureGuids"),
    text("SignatureNames"),
    text("TimeStamp"),
    text("CompilationStatus"),
    text("BitstreamVersion", keep<&BitfileDocument::bitstreamVersion>),
    parent("VI", kVi),
    parent("Project", kProject),
    skipped("ClientData"),
    text("Dedudivid", keep<&BitfileDocument::bitstream>),
};

}  // namespace

constinit const Element kRootElement = parent("Bitfile", kBitfile);

}  // namespace hostaccess
