/*
 * Parses a BSDL text by recursive descent and fills the model as it goes. One token reader walks
 * through the file from start to end; where an attribute has quoted strings, these are joined
 * first and a second reader goes through the joined text with the attribute's own function. The
 * order of the parts is fixed and matters: the generic clause names the default pin map before the
 * pin maps are read. A token that doesn't fit ends the parse with a BsdlSyntaxError, which carries
 * the line and what was expected.
 */
#include "engine/bsdl/detail/BsdlGrammar.h"

#include <algorithm>
#include <utility>

#include "engine/bsdl/detail/AttributeValue.h"
#include "engine/bsdl/detail/BsdlAttributes.h"
#include "engine/bsdl/detail/IscAttributes.h"

namespace {

constexpr std::string_view kModes[] = {
    "IN",         "OUT",         "BUFFER",        "INOUT",          "LINKAGE",
    "LINKAGE_IN", "LINKAGE_OUT", "LINKAGE_INOUT", "LINKAGE_BUFFER", "LINKAGE_MECHANICAL",
    "POWER_0",    "POWER_POS",   "POWER_NEG",     "VREF_IN",        "VREF_OUT"};
constexpr std::string_view kTapSignals[] = {"TAP_SCAN_IN", "TAP_SCAN_MODE", "TAP_SCAN_OUT", "TAP_SCAN_RESET"};

constexpr std::string_view kCellInfoFunctions[] = {"INPUT",     "OUTPUT2",     "OUTPUT3", "INTERNAL",
                                                   "CONTROL",   "CONTROLR",    "CLOCK",   "BIDIR_IN",
                                                   "BIDIR_OUT", "OBSERVE_ONLY"};
constexpr std::string_view kCellInfoInstructions[] = {"EXTEST", "SAMPLE", "INTEST"};
constexpr std::string_view kCellInfoCaptures[] = {"PI", "PO", "CAP", "UPD", "ZERO", "ONE", "X"};

int lineOf(std::string_view text, const char* place) {
    int line = 1;
    for (const char* c = text.data(); c < place; ++c) {
        const bool goesOn = *c == '\r' && c + 1 < text.data() + text.size() && c[1] == '\n';
        if ((*c == '\n' || *c == '\r' || *c == '\f') && !goesOn) ++line;
    }
    return line;
}

class Grammar {
public:
    Grammar(std::string_view text, BsdlStorage& model) : text_(text), file_(text), model_(model) {}

    // Errors within quoted strings are turned into syntax errors by read(), so what arrives here
    // comes from the file itself and its token shows the line.
    void file() try {
        packages();
        entity();
        packages();
        file_.expectEnd();
    } catch (const UnexpectedToken& error) {
        throw syntaxError(error, error.found.text.data());
    }

private:
    // The place must lie within the file's text, as the line is counted from its start. Strings
    // and tokens are cut at 1000 characters to keep the message short.
    BsdlSyntaxError syntaxError(const UnexpectedToken& error, const char* place,
                                std::string_view string = "") const {
        const Token& token = error.found;
        constexpr std::size_t kMostShown = 1000;
        BsdlSyntaxError result{
            lineOf(text_, place), std::string(string.substr(0, kMostShown)), "", error.expected, {}};
        if (token.kind == TokenKind::End) {
            result.found = "the end";
        } else if (token.kind == TokenKind::Illegal) {
            result.found = "an illegal character";
            result.illegal = static_cast<unsigned char>(token.text.front());
        } else {
            result.found = '"' + std::string(token.text.substr(0, kMostShown)) + '"';
        }
        return result;
    }

    // Strings joined with "&".
    void strings() {
        value_.clear();
        do {
            if (!file_.is(TokenKind::String)) file_.fail("a quoted string");
            value_.add(file_.take().text);
        } while (file_.accept("&"));
    }
    // Has a function read the strings to their end.
    void read(void (*content)(BsdlTokens&, BsdlStorage&), BsdlSymbols symbols = BsdlSymbols::Plain) {
        BsdlTokens in(value_.text(), symbols);
        try {
            content(in, model_);
            in.expectEnd();
        } catch (const UnexpectedToken& error) {
            // The token lies in the joined text, which has no lines of the file. The string it
            // came from does lie in the file, so the line reported is the one where that string
            // starts.
            const std::string_view string = value_.stringAt(error.found.text.data());
            throw syntaxError(error, string.data(), string);
        }
    }

    void ofEntity() {
        file_.expect("OF");
        // The entity's name isn't compared with the one declared.
        file_.name();
        file_.expect(":", "ENTITY", "IS");
    }
    // What follows the attribute's name.
    void value(const BsdlAttribute& attribute, BsdlSymbols symbols = BsdlSymbols::Plain) {
        ofEntity();
        if (attribute.isNumber) {
            attribute.read(file_, model_);
        } else {
            strings();
            // Without a function the strings must be there, but what they say doesn't matter.
            if (attribute.read) read(attribute.read, symbols);
        }
        file_.expect(";");
    }
    bool accept(const BsdlAttribute& attribute, BsdlSymbols symbols = BsdlSymbols::Plain) {
        // When the name isn't next nothing is taken, so the caller can try another.
        const bool fits = file_.accept(attribute.name);
        if (fits) value(attribute, symbols);
        return fits;
    }
    bool acceptOneOf(std::span<const BsdlAttribute> attributes) {
        return std::ranges::any_of(attributes, [&](const auto& attribute) { return accept(attribute); });
    }
    void oneOrMore(std::span<const BsdlAttribute> attributes, const char* expected) {
        if (!acceptOneOf(attributes)) file_.fail(expected);
        while (acceptOneOf(attributes)) continue;
    }

    void entity() {
        file_.expect("ENTITY");
        model_.setCompName(file_.name());
        file_.expect("IS");
        generic();
        ports();
        do {
            usePackage();
        } while (file_.is("USE"));
        accept(kConformance);
        pinMaps();
        accept(kPortGrouping);
        if (!acceptTapPort()) file_.fail("a TAP port");
        while (acceptTapPort()) continue;
        accept(kCompliancePatterns);
        oneOrMore(kInstructionAttributes, "an attribute of the instruction register");
        oneOrMore(kBoundaryAttributes, "an attribute of the boundary register");
        accept(kRunBist);
        accept(kInTest);
        while (!file_.is("END")) extension();
        end();
    }

    void end() {
        file_.expect("END");
        file_.name();
        file_.expect(";");
    }

    void generic() {
        file_.expect("GENERIC", "(", "PHYSICAL_PIN_MAP", ":", "STRING");
        if (file_.accept(":=")) {
            strings();
            read(readDefaultPinMap);
        }
        file_.expect(")", ";");
    }

    void ports() {
        std::vector<LogicalPort> ports;
        file_.expect("PORT", "(");
        do {
            portDeclaration(ports);
        } while (file_.accept(";"));
        file_.expect(")", ";");
        model_.ports = PortTable(std::move(ports));
    }

    void portDeclaration(std::vector<LogicalPort>& ports) {
        // Names in one list share their type, so the names are read first and the type is given to
        // the ports from this index on. "A, B : IN BIT_VECTOR(7 DOWNTO 0)" makes two vectors with
        // left 7, right 0 and descending set.
        const std::size_t first = ports.size();
        file_.list([&] { ports.emplace_back().name = file_.name(); });
        file_.expect(":");
        file_.oneOf(kModes, "the direction of a port");
        if (file_.accept("BIT")) return;
        file_.expect("BIT_VECTOR", "(");
        LogicalPort vector{.name = "", .isVector = true};
        vector.left = file_.number(BsdlTokens::kHighestNumber);
        vector.descending = file_.accept("DOWNTO");
        if (!vector.descending) file_.expect("TO");
        vector.right = file_.number(BsdlTokens::kHighestNumber);
        file_.expect(")");
        for (std::size_t i = first; i < ports.size(); ++i) {
            vector.name = ports[i].name;
            ports[i] = vector;
        }
    }

    void usePackage() {
        file_.expect("USE");
        file_.name();
        file_.expect(".", "ALL", ";");
    }

    void pinMaps() {
        file_.expect("PIN_MAP");
        ofEntity();
        file_.expect("PHYSICAL_PIN_MAP", ";");
        do {
            file_.expect("CONSTANT");
            std::string name = file_.name();
            file_.expect(":", "PIN_MAP_STRING", ":=");
            strings();
            // readPinMap() adds to what is there, so the earlier map is set aside and this one
            // starts empty. With the default "B" and the maps A, B and C, B takes the place of A;
            // C is still parsed for its syntax, then dropped for B.
            auto pinsBefore = std::exchange(model_.pinMap, {});
            read(readPinMap);
            file_.expect(";");
            // Of several packages the default one counts, and without it the last.
            if (!model_.pinMapName.empty() && model_.pinMapName == model_.defaultPinMap) {
                model_.pinMap = std::move(pinsBefore);
            } else {
                model_.pinMapName = std::move(name);
            }
        } while (file_.is("CONSTANT"));
    }

    bool acceptTapPort() {
        const bool isClock = file_.accept("TAP_SCAN_CLOCK");
        // No signal name means that nothing was taken, and the caller goes on with what follows
        // the TAP ports.
        if (!isClock && std::ranges::none_of(kTapSignals, [&](auto name) { return file_.accept(name); })) {
            return false;
        }
        file_.expect("OF");
        file_.portReference();
        file_.expect(":", "SIGNAL", "IS");
        if (isClock) {
            file_.expect("(");
            // For the clock a frequency and the states in which it may stop stand in place of
            // TRUE, as in "(10.0E6, BOTH)"; the frequency alone is kept.
            model_.tckFrequency = file_.real();
            file_.expect(",");
            if (!file_.accept("LOW")) file_.expect("BOTH");
            file_.expect(")");
        } else {
            file_.expect("TRUE");
        }
        file_.expect(";");
        return true;
    }

    // What may stand between the boundary register and the end. Apart from in-system configuration and
    // embedded TAPs these are texts for people, the design warning among them.
    void extension() {
        const std::string_view name = file_.peek().text;
        const bool isIsc =
            std::ranges::find(kIscAttributes, name, &BsdlAttribute::name) != kIscAttributes.end();
        // The first ISC attribute opens the whole group, which is read in one go and just once.
        // The token was only peeked at, so iscAttributes() finds it still there.
        if (name == kIscAttributes.front().name && !hasIsc_) return iscAttributes();
        // After the group, another attribute of it is an error rather than a text for people.
        if (!file_.isName() || (isIsc && hasIsc_)) file_.fail("END or an extension");
        file_.take();
        if (file_.accept(":")) return file_.expect("BSDL_EXTENSION", ";");
        const auto known = std::ranges::find(kEmbeddedTapAttributes, name, &BsdlAttribute::name);
        value(known == kEmbeddedTapAttributes.end() ? BsdlAttribute{name, nullptr} : *known);
    }

    void iscAttributes() {
        hasIsc_ = true;
        // In the order of the table; one that is missing is passed over if it is optional.
        for (const BsdlAttribute& attribute : kIscAttributes) {
            const bool isThere = accept(attribute, BsdlSymbols::Isc);
            if (!isThere && !attribute.isOptional) file_.fail(std::string(attribute.name));
        }
    }

    // Packages describe kinds of boundary cells and parts of registers, which nobody asks for.
    void packages() {
        while (file_.is("PACKAGE")) package();
    }
    void package() {
        file_.expect("PACKAGE");
        file_.accept("BODY");
        file_.name();
        file_.expect("IS");
        do {
            usePackage();
        } while (file_.is("USE"));
        // CONSTANT starts a cell description; anything else has to be an attribute or an
        // extension's declaration.
        while (!file_.is("END")) {
            if (file_.accept("CONSTANT")) {
                cellInfo();
            } else {
                packageAttribute();
            }
        }
        end();
    }

    void packageAttribute() {
        file_.name();
        if (file_.accept("OF")) {
            file_.name();
            file_.expect(":", "PACKAGE", "IS");
            strings();
        } else {
            file_.expect(":", "BSDL_EXTENSION");
        }
        file_.expect(";");
    }

    void cellInfo() {
        file_.name();
        file_.expect(":", "CELL_INFO");
        // The value may be missing; with one it is a list such as "((INPUT, EXTEST, PI), (OUTPUT2,
        // EXTEST, PI))", checked and not stored.
        if (file_.accept(":=")) {
            file_.expect("(");
            file_.list([&] {
                file_.expect("(");
                file_.oneOf(kCellInfoFunctions, "the function of a cell");
                file_.expect(",");
                file_.oneOf(kCellInfoInstructions, "EXTEST, SAMPLE or INTEST");
                file_.expect(",");
                file_.oneOf(kCellInfoCaptures, "what the cell captures");
                file_.expect(")");
            });
            file_.expect(")");
        }
        file_.expect(";");
    }

    std::string_view text_;
    BsdlTokens file_;
    BsdlStorage& model_;
    // Holds one value at a time: strings() clears it, so no token of an earlier value may be used
    // after that.
    AttributeValue value_;
    bool hasIsc_ = false;
};

}  // namespace

// The text has to be in upper case, as the keywords are. When this throws, the model may be partly
// filled.
void parseBsdl(std::string_view text, BsdlStorage& model) { Grammar(text, model).file(); }
