/*
 * Reads the values of the ISC attributes from tokens into a BsdlStorage; kRows pairs each
 * attribute name with its reader. Small readers build update and capture fields, which make up
 * records, loops, blocks and at last flows. Procedures then look their flows up in model.isc, and
 * actions their procedures, so definitions must be read in that order. A wrong token ends the
 * reading with UnexpectedToken, while an unknown name is just reported and skipped.
 */
#include "engine/bsdl/detail/IscAttributes.h"

#include <algorithm>
#include <charconv>
#include <iterator>

#include "foundation/portability/messages/Port_MsgManData.h"

using namespace BsdlParserNS;

namespace {

// Operators that need a number after them. "=" takes a literal and "~" takes nothing, so
// readVariableOperation() handles these two itself.
constexpr struct {
    std::string_view symbol;
    OPERATOR_TYPE type;
} kArithmetic[] = {
    {"+", OP_PLUS},
    {"-", OP_MINUS},
    {"<<", OP_SHIFT_LEFT},
    {">>", OP_SHIFT_RIGHT},
};

// "(ARRAY)"; empty without one.
std::string optionalRegister(BsdlTokens& in) {
    if (!in.accept("(")) return "";
    std::string name = in.name();
    in.expect(")");
    return name;
}

// The name under which a flow or procedure is kept.
std::string reference(BsdlTokens& in) {
    // The name needs a statement of its own: as two arguments of one call, name and register could
    // be read in either order.
    const std::string name = in.name();
    return iscName(name, optionalRegister(in));
}

bool isLiteral(const BsdlTokens& in) {
    return in.is(TokenKind::Hexadecimal) || in.is(TokenKind::Bits) || in.is(TokenKind::Decimal) ||
           in.is(TokenKind::ExponentReal);
}

bool beginsValue(const BsdlTokens& in) { return isLiteral(in) || in.is(TokenKind::Variable) || in.is("?"); }

std::string literal(BsdlTokens& in) {
    if (!isLiteral(in)) in.fail("a value");
    return in.takeText();
}

void readVariableOperation(BsdlTokens& in, DataExpression& field) {
    // "$A=1.5E3" sets OP_EQUAL and keeps the literal's text, "$ADDR<<1" sets OP_SHIFT_LEFT with
    // operand 1, and a variable with nothing behind it leaves the operator as it was.
    if (in.accept("=")) {
        field.op = OP_EQUAL;
        field.hexString = literal(in);
    } else if (in.accept("~")) {
        field.op = OP_COMPLEMENT;
    } else {
        const auto* const found =
            std::ranges::find_if(kArithmetic, [&](const auto& row) { return in.accept(row.symbol); });
        if (found == std::end(kArithmetic)) return;
        field.op = found->type;
        field.operand = in.number();
    }
}

void readValue(BsdlTokens& in, DataExpression& field) {
    // Past this check and the literal, either a variable or a "?" is certain to come. An operation
    // is therefore read just after a variable.
    if (!beginsValue(in)) in.fail("a value");
    if (isLiteral(in)) {
        field.hexString = in.takeText();
        return;
    }
    if (in.is(TokenKind::Variable)) field.var = in.takeText();
    if (in.accept("?")) {
        field.op = OP_INPUT;
        // A "!" behind the "?" marks input and output together; one in front of a value is taken
        // by readCapturedValue() and sets `output` instead. "$D?!" gives the variable $D, OP_INPUT
        // and inputOutput.
        field.inputOutput = in.accept("!");
    } else {
        readVariableOperation(in, field);
    }
}

// The expected data or the mask: "!", a value, or both, or nothing.
void readCapturedValue(BsdlTokens& in, DataExpression& field) {
    field.output = in.accept("!");
    if (beginsValue(in)) readValue(in, field);
}

DataExpression updateField(BsdlTokens& in) {
    DataExpression field;
    // The value may be missing: "8" alone gives a field of size 8 with no data.
    field.fieldSize = in.number();
    if (in.accept(":")) readValue(in, field);
    return field;
}

CaptureField captureField(BsdlTokens& in) {
    CaptureField field;
    field.capture.fieldSize = in.number();
    // Unlike in an update field, the colon is required here, even if nothing follows it, as in
    // "3:*".
    in.expect(":");
    readCapturedValue(in, field.capture);
    if (in.accept("*")) {
        // The mask comes into being with the "*", so an empty mask can be told from none. It has
        // no size of its own in the text and takes over that of the captured data.
        field.mask.emplace().fieldSize = field.capture.fieldSize;
        readCapturedValue(in, *field.mask);
    }
    if (in.accept(":")) {
        field.capture.crc = in.accept("CRC");
        // After the colon comes "CRC", "OST" or "CRC:OST". Without CRC it has to be OST; after
        // CRC, a second colon decides whether OST must follow.
        field.capture.ost = !field.capture.crc || in.accept(":");
        if (field.capture.ost) in.expect("OST");
    }
    return field;
}

// Cycles of a clock ("TCK 5"), a time in seconds, or both.
void readTiming(BsdlTokens& in, WaitItem& wait) {
    in.list([&] {
        // Numbers are tried first, so in "TCK 5, 2" the 2 is a time although it is whole. A later
        // entry of the same sort overwrites the earlier one.
        if (in.isReal()) {
            const std::string_view text = in.peek().text;
            // The token is taken after the conversion, so that for a time out of range, such as
            // 1.0E999, the exception names that token.
            if (std::from_chars(text.data(), text.data() + text.size(), wait.time).ec != std::errc()) {
                in.fail("a time");
            }
            in.take();
        } else {
            // The clock's name is checked and dropped; the record keeps the number of cycles
            // alone.
            in.portReference();
            wait.tck = in.number();
        }
    });
}

WaitItem waitItem(BsdlTokens& in) {
    in.expect("WAIT");
    WaitItem wait;
    readTiming(in, wait);
    // Of a shortest and a longest time, the longest is kept.
    if (in.accept("MIN") && in.accept(",")) {
        // This writes into the same item: "TCK 5, 1.0 MIN, TCK 7, 3.0 MAX" ends with 7 cycles and
        // 3 seconds. If the longest time gives just one of the two, the other stays from the
        // shortest.
        readTiming(in, wait);
        in.expect("MAX");
    }
    return wait;
}

DataRecord instruction(BsdlTokens& in) {
    in.expect("(");
    DataRecord record(in.name());
    // WAIT divides the record: fields before it are shifted in, fields after it are captured. Both
    // lists may be missing, WAIT may not.
    if (!in.is("WAIT")) in.list([&] { record.addUpdateField(updateField(in)); });
    record.addWait(waitItem(in));
    if (!in.is(")")) in.list([&] { record.addCaptureField(captureField(in)); });
    in.expect(")");
    return record;
}

LoopBlock loop(BsdlTokens& in) {
    LoopBlock loop;
    if (in.accept("MIN")) loop.min = in.number();
    in.expect("MAX");
    loop.max = in.number();
    in.expect("(");
    do {
        loop.records.push_back(instruction(in));
    } while (!in.accept(")"));
    // The loop above has read at least one record, so there is a last one to mark.
    loop.records.back().setLast();
    return loop;
}

BSDLBlock block(BsdlTokens& in, const char* name) {
    BSDLBlock block{.name = name, .repeatCount = 0, .loops = {}};
    // A count is read for REPEAT alone. Without one it stays 0, which IscTables treats as a single
    // pass.
    const bool counts = block.name == "REPEAT" && (in.is(TokenKind::Bits) || in.is(TokenKind::Decimal));
    if (counts) block.repeatCount = in.number();
    do {
        if (in.accept("LOOP")) {
            block.loops.push_back(loop(in));
        } else {
            // A record outside LOOP gets a loop of its own, so that a block holds nothing but
            // loops: "(R0 ...)(R1 ...)" becomes two loops with one record each. Such a record
            // isn't marked as last.
            block.loops.emplace_back().records.push_back(instruction(in));
        }
    } while (in.is("(") || in.is("LOOP"));
    return block;
}

Flow flow(BsdlTokens& in) {
    const std::string name = in.name();
    Flow flow(name, optionalRegister(in));
    flow.setUnprocessed(in.accept("UNPROCESSED"));
    flow.setExitOnError(in.accept("EXIT_ON_ERROR"));
    // The blocks may be missing but can't change places: each word is tried once, in this order. A
    // flow without any block is accepted.
    for (const char* const part : {"INITIALIZE", "REPEAT", "TERMINATE"}) {
        if (in.accept(part)) flow.addBlock(block(in, part));
    }
    return flow;
}

void readPinBehavior(BsdlTokens& in, BsdlStorage& model) {
    if (!in.is("HIGHZ") && !in.is("CLAMP")) in.fail("HIGHZ or CLAMP");
    // Among the readers here, this is the one that marks the model as having ISC data.
    model.pinBehavior = in.takeText();
    model.hasIscInfo = true;
}

void readPorts(BsdlTokens& in, BsdlStorage&) {
    // The ports are checked for their form and not stored; readNames() does likewise with names.
    in.list([&] { in.portReference(); });
}

void readNames(BsdlTokens& in, BsdlStorage&) {
    in.list([&] { in.name(); });
}

void readStatus(BsdlTokens& in, BsdlStorage& model) {
    model.iscStatus = !in.accept("NOT");
    in.expect("IMPLEMENTED");
}

void readBlankUserCode(BsdlTokens& in, BsdlStorage& model) { model.blankUserCode = in.maskedBits(); }

void readSecurity(BsdlTokens& in, BsdlStorage& model) {
    IscDisableBits& bits = model.disableBits;
    // "*" stands for no bit and is kept as -1.
    const auto optionalNumber = [&] { return in.accept("*") ? -1 : in.number(); };
    in.expect("ISC_DISABLE_READ");
    bits.readBit = optionalNumber();
    in.expect(",", "ISC_DISABLE_PROGRAM");
    bits.programBit = optionalNumber();
    in.expect(",", "ISC_DISABLE_ERASE");
    bits.eraseBit = optionalNumber();
    in.expect(",", "ISC_DISABLE_KEY");
    bits.keyMsb = optionalNumber();
    // The key is a range such as "7-0"; after "*" no range follows and keyLsb stays untouched.
    if (bits.keyMsb >= 0) {
        in.expect("-");
        bits.keyLsb = in.number();
    }
}

void readFlows(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] { model.isc.add(flow(in)); });
}

void readProcedures(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        Procedure procedure(reference(in));
        in.expect("=", "(");
        in.list([&] {
            const std::string name = reference(in);
            const Flow* const flow = model.isc.findFlow(name);
            if (!flow) {
                // An unknown flow doesn't end the parsing: the return leaves just this entry, and
                // the list goes on after the next comma. The procedure may end up with no flows.
                PORT_MESSAGE("Pel").issueInfo("Flow %s is not defined.\n", name);
                return;
            }
            procedure.addFlow(flow);
        });
        in.expect(")");
        // Added when complete, so a syntax error within a procedure leaves no half of it in the
        // tables.
        model.isc.add(std::move(procedure));
    });
}

void readActions(BsdlTokens& in, BsdlStorage& model) {
    in.list([&] {
        IscAction action(reference(in));
        if (in.accept("PROPRIETARY")) action.setProprietary();
        in.expect("=", "(");
        in.list([&] {
            const std::string name = reference(in);
            // These words are read before the lookup; otherwise an unknown procedure would leave
            // them behind and the list would break off at them.
            const bool isProprietary = in.accept("PROPRIETARY");
            const auto option = in.accept("OPTIONAL")      ? Procedure::OPTIONAL
                                : in.accept("RECOMMENDED") ? Procedure::RECOMMENDED
                                                           : Procedure::NOT_SPECIFIED;
            Procedure* const procedure = model.isc.findProcedure(name);
            if (!procedure) {
                PORT_MESSAGE("Pel").issueInfo("Procedure %s is not defined.\n", name);
                return;
            }
            // Both belong to the procedure itself, whichever action gives them.
            if (isProprietary) procedure->setProprietary();
            // An action that says nothing about the option doesn't wipe out what an earlier one
            // has set.
            if (option != Procedure::NOT_SPECIFIED) procedure->setOptionSpecification(option);
            action.addProcedure(procedure);
        });
        in.expect(")");
        model.isc.add(std::move(action));
    });
}

// Flow, procedure and action stand in the order in which each needs the one before.
// ISC_DESIGN_WARNING has no reader, so `read` has to be tested for null before it is called.
constexpr BsdlAttribute kRows[] = {
    {"ISC_PIN_BEHAVIOR", readPinBehavior},
    {"ISC_FIXED_SYSTEM_PINS", readPorts, false, true},
    {"ISC_STATUS", readStatus},
    {"ISC_BLANK_USERCODE", readBlankUserCode},
    {"ISC_SECURITY", readSecurity, false, true},
    {"ISC_FLOW", readFlows},
    {"ISC_PROCEDURE", readProcedures},
    {"ISC_ACTION", readActions},
    {"ISC_ILLEGAL_EXIT", readNames, false, true},
    {"ISC_DESIGN_WARNING", nullptr, false, true},
};

}  // namespace

// Set up at compile time, so initializers of static objects elsewhere may already use it.
constinit const std::span<const BsdlAttribute> kIscAttributes = kRows;
