#pragma once

#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"

namespace netlist {

// Whether the word is TRUE, in any case. One that isn't FALSE either gets the complaint.
bool saysTrue(const char* word, const char* complaint);

}  // namespace netlist

// One rule of a property filter. It holds nothing of the environment, so a filter may outlive that.
class Rnl_PropMap {
public:
    // The words of a rule; any may be null.
    struct Statement {
        struct Side {
            const char* name;
            const char* typeWord;
        };
        Side external;
        Side internal;
        const Rnl_PropFiltDataArray* values;
        const char* exclusive;
        bool replaces;
    };
    struct Side {
        std::string name;
        RN_PROP_TYPE type;
    };
    struct Outcome {
        std::unique_ptr<RN_PROPERTY> translation;
        bool isFinal;  // or else the next rule has its turn
    };

    // Messages tell what makes no sense. A rule that `imports` leads from the external side to the internal.
    Rnl_PropMap(const Statement& statement, bool imports);

    const Side& source() const { return imports_ ? external_ : internal_; }
    const Side& target() const { return imports_ ? internal_ : external_; }
    bool replaces() const { return replaces_; }
    // Of rules for the same properties the heavier is tried first.
    int weight() const;

    Outcome apply(const RN_PROPERTY& property) const;
    void dump(Port::Stream& out) const;

private:
    // A value of a rule's list: missing, that of a property without one, or of the side's type.
    using Constant = std::optional<std::variant<std::monostate, int, double, std::string>>;
    struct Pair {
        Constant external;
        Constant internal;
    };

    static Constant constantOf(const std::string& text, RN_PROP_TYPE type);
    static bool matches(const Constant& constant, const RN_PROPERTY& property);
    static std::unique_ptr<RN_PROPERTY> propertyOf(const Constant& constant);
    static std::string shown(const Constant& constant);
    void checkTypes(const Statement& statement) const;
    void takeValues(const Rnl_PropFiltDataArray& values);
    const Pair* decidingPair(const RN_PROPERTY& property) const;
    std::unique_ptr<RN_PROPERTY> translate(const RN_PROPERTY* value) const;

    const bool imports_;
    const bool replaces_;
    const bool exclusive_;  // values that no pair names are dropped
    const Side external_;
    const Side internal_;
    bool hasList_ = false;
    std::vector<Pair> pairs_;
    double scale_ = 0;  // 0 for none
};
