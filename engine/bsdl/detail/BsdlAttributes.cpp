/*
 * Reads the values of BSDL attributes into the model. The tables at the end pair an attribute's
 * name with its reading function; the grammar finds the name, hands the function the tokens of the
 * value and checks afterwards that nothing is left. A function takes its tokens strictly in order
 * and throws at the first that doesn't fit, so the model may then be half filled. Parts of a value
 * that the model has no use for are still read, which checks their syntax.
 */
#include "engine/bsdl/detail/BsdlAttributes.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr std::string_view kTapPrefix = "EFPGA_";

// In the order of their enumerations.
constexpr std::string_view kCellFunctions[] = {"INPUT",    "OUTPUT2", "OUTPUT3", "CONTROL",     "CONTROLR",
                                               "INTERNAL", "CLOCK",   "BIDIR",   "OBSERVE_ONLY"};
constexpr std::string_view kDisableResults[] = {"Z", "WEAK0", "WEAK1", "PULL0", "PULL1", "KEEPER"};

void readNames(BsdlTokens& in, BsdlStorage&) {
    in.list([&] { in.name(); });
}

void readPortReferences(BsdlTokens& in, BsdlStorage&) {
    in.list([&] { in.portReference(); });
}

void readName(BsdlTokens& in, BsdlStorage&) { in.name(); }

// Takes groups such as DIFFERENTIAL_VOLTAGE((P1,N1),(P2,N2)) and keeps nothing of them.
void readPortGrouping(BsdlTokens& in, BsdlStorage&) {
    in.list([&] {
        if (!in.accept("DIFFERENTIAL_VOLTAGE")) in.expect("DIFFERENTIAL_CURRENT");
        in.expect("(");
        in.list([&] {
            in.expect("(");
            in.portReference();
            in.expect(",");
            in.portReference();
            in.expect(")");
        });
        in.expect(")");
    });
}

void readCompliancePatterns(BsdlTokens& in, BsdlStorage& model) {
    in.expect("(");
    readPortReferences(in, model);
    in.expect(")", "(");
    in.list([&] { in.maskedBits(); });
    in.expect(")");
}

void readInstructionLength(BsdlTokens& in, BsdlStorage& model) {
    model.instructionLength = static_cast<std::uint32_t>(in.number(BsdlTokens::kHighestNumber));
}

void readOpcodes(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        std::vector<std::string>& opcodes = model.instructions[in.name()];
        // An instruction that is listed again replaces its earlier opcodes instead of adding to
        // them.
        opcodes.clear();
        in.expect("(");
        in.list([&] { opcodes.push_back(in.maskedBits()); });
        in.expect(")");
        // The one written last is the one that callers get first.
        std::ranges::reverse(opcodes);
    });
}

void readCapture(BsdlTokens& in, BsdlStorage& model) {
    // The attribute may come more than once, as the grammar takes instruction attributes in any
    // number; the last one counts.
    model.instructionCapture.clear();
    in.list([&] { model.instructionCapture += in.maskedBits(); });
}

// A code may have alternatives; the first one counts.
std::string firstCode(BsdlTokens& in) {
    std::string code = in.maskedBits();
    while (in.accept(",")) in.maskedBits();
    return code;
}

void readIdcode(BsdlTokens& in, BsdlStorage& model) { model.idcode = firstCode(in); }

void readUsercode(BsdlTokens& in, BsdlStorage& model) { model.usercode = firstCode(in); }

void readRegisterAccess(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        RegisterAccess access;
        access.name = in.name();
        // Without brackets, or with "*" in them, the length keeps its default.
        if (in.accept("[")) {
            // The length of a register that is put together elsewhere is "*".
            if (!in.accept("*")) access.length = static_cast<std::uint32_t>(in.number());
            in.expect("]");
        }
        in.expect("(");
        in.list([&] {
            access.instructions.push_back(in.name());
            // The pattern that an instruction captures is checked and dropped.
            if (in.accept("CAPTURES")) in.maskedBits();
        });
        in.expect(")");
        // As with opcodes, callers get the last one first.
        std::ranges::reverse(access.instructions);
        model.addRegisterAccess(std::move(access));
    });
}

void readBoundaryLength(BsdlTokens& in, BsdlStorage& model) {
    model.bscanRegLength = static_cast<std::uint32_t>(in.number());
}

// Of a register of several segments that can be switched off: the length after a reset, and the whole one.
void readAssembledBoundaryLength(BsdlTokens& in, BsdlStorage& model) {
    in.expect("(");
    // Of "(100, 250)" the model gets 100.
    readBoundaryLength(in, model);
    in.expect(",");
    in.number();
    in.expect(")");
}

// A pattern that starts with neither 0 nor 1, such as "X", means that any value will do.
SafeValue safeValue(BsdlTokens& in) {
    switch (in.maskedBits().front()) {
        case '0':
            return SafeValue::Zero;
        case '1':
            return SafeValue::One;
        default:
            return SafeValue::Any;
    }
}

bool disableValue(BsdlTokens& in) {
    if (in.accept("ZERO")) return false;
    // The number is read when neither word is there; 1 gives true and any other number false.
    return in.accept("ONE") || in.number() == 1;
}

// A cell such as "5 (BC_1, D0, OUTPUT3, X, 4, 1, Z)" becomes number 5 with safe value Any, control
// cell 4, disable value true and result Z. One that ends after the safe value keeps the defaults
// of the last three.
void readBoundaryCell(BsdlTokens& in, BsdlStorage& model) {
    BoundaryCell cell;
    cell.number = in.number();
    in.expect("(");
    cell.cellName = in.name();
    in.expect(",");
    cell.portName = in.accept("*") ? "*" : in.portReference();
    in.expect(",");
    cell.function = static_cast<CellFunction>(in.oneOf(kCellFunctions, "the function of a cell"));
    in.expect(",");
    cell.safeValue = safeValue(in);
    const bool hasMore = in.accept(",");
    // Behind the safe value a name and a number mean different things, so the kind of token
    // decides.
    if (hasMore && in.isName()) {
        in.name();  // what an input reads when nothing drives it, such as "OPEN1"
    } else if (hasMore) {
        cell.controlCell = in.number();
        in.expect(",");
        cell.disableValue = disableValue(in);
        in.expect(",");
        cell.disableResult =
            static_cast<DisableResult>(in.oneOf(kDisableResults, "what disabling the cell results in"));
    }
    in.expect(")");
    // The hint fits cells listed by rising number; for others the map searches for the place
    // itself.
    model.cells.emplace_hint(model.cells.end(), cell.number, std::move(cell));
}

void readBoundaryRegister(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] { readBoundaryCell(in, model); });
}

// How long a self test runs and what the pins show meanwhile.
void readTestConditions(BsdlTokens& in) {
    // For example "WAIT_DURATION (1.0E-3, TCK 100) OBSERVING HIGHZ AT_PINS": a time, pairs of a
    // clock port and its cycles, or both. The commas after them are taken if they are there.
    in.expect("WAIT_DURATION", "(");
    if (in.isReal()) {
        in.real();
        in.accept(",");
    }
    while (in.isName()) {
        in.portReference();
        in.number();
        in.accept(",");
    }
    in.expect(")");
    in.accept(",");
    in.expect("OBSERVING");
    if (!in.accept("HIGHZ")) in.expect("BOUNDARY");
    in.expect("AT_PINS");
}

void readRunBist(BsdlTokens& in, BsdlStorage&) {
    readTestConditions(in);
    in.expect(",", "EXPECT_DATA");
    in.bits();
}

void readInTest(BsdlTokens& in, BsdlStorage&) { readTestConditions(in); }

void readEmbeddedTaps(BsdlTokens& in, BsdlStorage& model) {
    in.expect("(");
    in.list([&] { model.embeddedTapIRLengths.push_back(static_cast<std::uint32_t>(in.number())); });
    in.expect(")", "(");
    model.tapAccessCode = in.number();
    in.expect(")");
}

// The number behind the prefix of the name that comes next; 0 without one.
int tapNumber(const BsdlTokens& in) {
    const std::string_view name = in.peek().text;
    // substr() throws for a start behind the end, hence the min() for names shorter than the
    // prefix.
    const std::string_view digits = name.substr(std::min(kTapPrefix.size(), name.size()));
    int number = 0;
    // "EFPGA_12" gives 12. Without digits from_chars() leaves the number at 0, and it does so too
    // for one that is too large, so that case has to be told by the error.
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error == std::errc::result_out_of_range || number > BsdlTokens::kHighestNumber)
        in.fail("a TAP's number");
    return number;
}

void readEmbeddedTapIdcodes(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        // tapNumber() only peeks, so it has to come before name() takes the token.
        std::string& code = model.tapIdcodes[tapNumber(in)];
        in.name();
        in.expect("(");
        code = in.maskedBits();
        in.expect(")");
    });
}

void readEmbeddedTapOpcodes(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        if (in.peek().text.starts_with(kTapPrefix)) {
            // Numbers count from 0: "EFPGA_2" makes at least 3 cores, and a lower number later
            // doesn't reduce them.
            model.numberCores = std::max(model.numberCores, tapNumber(in) + 1);
        }
        const std::string name = in.name();
        in.expect("(");
        // The opcode is written as bits or as a name, and is kept as text in both cases.
        model.tapOpcodes[name] = in.is(TokenKind::Bits) ? in.bits() : in.name();
        in.expect(")");
    });
}

// Names with a null function are still accepted, but their strings aren't looked into. The rows
// marked true are read directly from the file, as their values aren't quoted.
constexpr BsdlAttribute kInstructionRows[] = {
    {"INSTRUCTION_LENGTH", readInstructionLength, true},
    {"INSTRUCTION_OPCODE", readOpcodes},
    {"INSTRUCTION_CAPTURE", readCapture},
    {"INSTRUCTION_PRIVATE", readNames},
    {"INSTRUCTION_DISABLE", nullptr},
    {"INSTRUCTION_GUARD", nullptr},
    {"IDCODE_REGISTER", readIdcode},
    {"USERCODE_REGISTER", readUsercode},
    {"REGISTER_ACCESS", readRegisterAccess},
};
constexpr BsdlAttribute kBoundaryRows[] = {
    {"BOUNDARY_CELLS", readPortReferences},
    {"BOUNDARY_LENGTH", readBoundaryLength, true},
    {"BOUNDARY_REGISTER", readBoundaryRegister},
    {"ASSEMBLED_BOUNDARY_LENGTH", readAssembledBoundaryLength, true},
    {"BOUNDARY_SEGMENT", nullptr},
};
// Looked up by name among the extensions before the entity's end, where an unknown name is no
// error.
constexpr BsdlAttribute kEmbeddedTapRows[] = {
    {"EFPGA_TAPS", readEmbeddedTaps},
    {"EFPGA_TAPS_IDCODE_REGISTER", readEmbeddedTapIdcodes},
    {"EFPGA_TAPS_OPCODES", readEmbeddedTapOpcodes},
};

}  // namespace

void readDefaultPinMap(BsdlTokens& in, BsdlStorage& model) { model.defaultPinMap = in.name(); }

void readPinMap(BsdlTokens& in, BsdlStorage& model) {
    // A pin may be called "12" or "A1", so numbers are taken as text.
    const auto pin = [&] {
        return in.is(TokenKind::Bits) || in.is(TokenKind::Decimal) ? in.takeText() : in.name();
    };
    in.list([&] {
        const std::string port = in.name();
        in.expect(":");
        if (!in.accept("(")) {
            model.pinMap[port] = pin();
            return;
        }
        std::vector<std::string> pins;
        in.list([&] { pins.push_back(pin()); });
        in.expect(")");
        model.addPinMapList(port, pins);
    });
}

// The header's extern declarations give these constants external linkage, which const would
// otherwise deny them. constinit makes sure that they are ready before any dynamic initialization.
constinit const BsdlAttribute kConformance = {"COMPONENT_CONFORMANCE", readName};
constinit const BsdlAttribute kPortGrouping = {"PORT_GROUPING", readPortGrouping};
constinit const BsdlAttribute kCompliancePatterns = {"COMPLIANCE_PATTERNS", readCompliancePatterns};
constinit const BsdlAttribute kRunBist = {"RUNBIST_EXECUTION", readRunBist};
constinit const BsdlAttribute kInTest = {"INTEST_EXECUTION", readInTest};
constinit const std::span<const BsdlAttribute> kInstructionAttributes = kInstructionRows;
constinit const std::span<const BsdlAttribute> kBoundaryAttributes = kBoundaryRows;
constinit const std::span<const BsdlAttribute> kEmbeddedTapAttributes = kEmbeddedTapRows;
