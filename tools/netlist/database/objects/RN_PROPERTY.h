#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <variant>

#include "tools/netlist/database/Declarations.h"
#include "tools/netlist/database/objects/Counted.h"
#include "tools/netlist/database/objects/Name.h"

// Files hold these numbers.
enum RN_PROP_TYPE : std::uint32_t {
    RN_PROP_NODATA = 0,
    RN_PROP_INTEGER = 1,
    RN_PROP_FLOAT = 2,
    RN_PROP_STRING = 3,
    RN_PROP_OBJECT = 4,
    RN_PROP_TIMING = 5,
    RN_PROP_PINREF = 6,
    RN_PROP_PARAMETER = 7,  // names what gives its value when the design is grafted
    RN_PROP_TIMINGSTR = 8,
};

enum RN_TIMING_EDGE : std::uint32_t {
    RN_EDGE_RISE = 0,
    RN_EDGE_FALL = 1,
    RN_EDGE_TOZ = 2,  // to high impedance
    RN_EDGE_UNKNOWN = 3,
};
// The words for the edges, at the places that their numbers tell.
constexpr const char* RN_EDGE_WORDS[] = {"RISE", "FALL", "TOZ", "UNKNOWN"};

constexpr std::int32_t RN_UNSET_TIME = std::numeric_limits<std::int32_t>::min();

// Two times, such as the least and the greatest delay, for one edge.
struct RN_PROP_TIMING_DATA {
    std::int32_t first = RN_UNSET_TIME;
    std::int32_t second = RN_UNSET_TIME;
    RN_TIMING_EDGE edge = RN_EDGE_UNKNOWN;

    bool operator==(const RN_PROP_TIMING_DATA&) const = default;
    bool is_equal(const RN_PROP_TIMING_DATA& other) const { return *this == other; }
};

// Two times for one edge that are measured from an edge at another pin of the block.
struct RN_PROP_PINREF_DATA {
    std::int32_t first = RN_UNSET_TIME;
    std::int32_t second = RN_UNSET_TIME;
    RN_TIMING_EDGE edge = RN_EDGE_UNKNOWN;
    std::uint16_t pin_index = RN_NO_PIN;
    RN_TIMING_EDGE pin_edge = RN_EDGE_UNKNOWN;
    std::uint8_t path_length = 0;  // files don't keep it

    bool operator==(const RN_PROP_PINREF_DATA&) const = default;
    bool is_equal(const RN_PROP_PINREF_DATA& other) const { return *this == other; }
};

// A named attribute of an object. This class is the one without a value; each derived one has a value of one
// type, for good. A property that belongs to no object has to go before the environment does.
class DORVEL_API RN_PROPERTY {
public:
    using Name = netlist::Name;
    struct Text {
        Name text;
        bool operator==(const Text&) const = default;
    };
    struct Parameter {
        Name text;
        bool operator==(const Parameter& other) const;  // whatever the case
    };
    struct TimingText {
        RN_PROP_TIMING_DATA timing;
        Name text;
        bool operator==(const TimingText&) const = default;
    };
    // A value of any type, in the order of RN_PROP_TYPE.
    using Value = std::variant<std::monostate, int, double, Text, RN_OBJECT*, RN_PROP_TIMING_DATA,
                               RN_PROP_PINREF_DATA, Parameter, TimingText>;

    explicit RN_PROPERTY(Name name) : name_(std::move(name)) {}
    // A property of the class that holds such a value.
    static std::unique_ptr<RN_PROPERTY> make(Name name, const Value& value);
    virtual ~RN_PROPERTY();
    RN_PROPERTY(const RN_PROPERTY&) = delete;
    RN_PROPERTY& operator=(const RN_PROPERTY&) = delete;
    RN_COUNTED();

    const char* get_name() const { return name_.text(); }
    const Name& name() const { return name_; }
    bool is_named(const char* name) const;  // whatever the case
    RN_PROP_TYPE get_type() const { return static_cast<RN_PROP_TYPE>(value_.index()); }
    const Value& value() const { return value_; }

    // Temporary properties aren't written to files. Their copies aren't temporary.
    bool get_temp() const { return temporary_; }
    void set_temp(bool temporary) { temporary_ = temporary; }

    // Each answers false, and changes nothing, for a value of another type. Strings and parameters both are
    // texts, which may be null; a timing with a text is no plain timing.
    bool get_data(RN_PROP_PINREF_DATA* value) const;
    bool get_data(RN_PROP_TIMING_DATA* value, const char** text) const;
    bool get_data(RN_PROP_TIMING_DATA* value) const;
    bool get_data(RN_OBJECT** value) const;
    bool get_data(char** text) const;
    bool get_data(const char** text) const;
    bool get_data(double* value) const;
    bool get_data(int* value) const;
    bool set_data(const RN_PROP_PINREF_DATA& value);
    bool set_data(const RN_PROP_TIMING_DATA& value, const char* text);
    bool set_data(const RN_PROP_TIMING_DATA& value);
    bool set_data(RN_OBJECT* value);
    bool set_data(const char* text);
    bool set_data(double value);
    bool set_data(int value);

    // Whether both have the same type, the same value and, whatever its case, the same name.
    bool is_equal(const RN_PROPERTY* other) const;

    // Stores the type that properties of a standard name have, whatever its case. False for any other name.
    static bool get_type(const char* name, RN_PROP_TYPE& type);
    // Whether a property of this name may have this type: not when the name is a standard one of another
    // type. A parameter may have any name.
    static bool check_type(const char* name, RN_PROP_TYPE type);

    void dump(Port::Stream& out, std::uint8_t level) const;
    // For writing a file: add_name_marks() counts the uses of the property's texts, write() writes what
    // follows its type.
    void add_name_marks() const;
    void write(UT_PTRFILE* file) const;

protected:
    RN_PROPERTY(Name name, Value value) : name_(std::move(name)), value_(std::move(value)) {}

private:
    // Of a string, a parameter or a timing with text; null for the others.
    const Name* text() const;

    Name name_;
    Value value_;
    bool temporary_ = false;
};

class DORVEL_API RN_PROPERTY_INTEGER final : public RN_PROPERTY {
public:
    RN_PROPERTY_INTEGER(Name name, int value) : RN_PROPERTY(std::move(name), value) {}
    RN_COUNTED();
};

class DORVEL_API RN_PROPERTY_FLOAT final : public RN_PROPERTY {
public:
    RN_PROPERTY_FLOAT(Name name, double value) : RN_PROPERTY(std::move(name), value) {}
    RN_COUNTED();
};

class DORVEL_API RN_PROPERTY_STRING final : public RN_PROPERTY {
public:
    RN_PROPERTY_STRING(Name name, Name value) : RN_PROPERTY(std::move(name), Text{std::move(value)}) {}
    RN_COUNTED();
};

// The object isn't owned, and files don't keep which one it is.
class DORVEL_API RN_PROPERTY_OBJECT final : public RN_PROPERTY {
public:
    RN_PROPERTY_OBJECT(Name name, RN_OBJECT* value) : RN_PROPERTY(std::move(name), value) {}
    RN_COUNTED();
};

class DORVEL_API RN_PROPERTY_TIMING : public RN_PROPERTY {
public:
    RN_PROPERTY_TIMING(Name name, const RN_PROP_TIMING_DATA& value) : RN_PROPERTY(std::move(name), value) {}
    RN_COUNTED();

protected:
    RN_PROPERTY_TIMING(Name name, TimingText value) : RN_PROPERTY(std::move(name), std::move(value)) {}
};

class DORVEL_API RN_PROPERTY_TIMINGSTR final : public RN_PROPERTY_TIMING {
public:
    RN_PROPERTY_TIMINGSTR(Name name, const RN_PROP_TIMING_DATA& value, Name text)
        : RN_PROPERTY_TIMING(std::move(name), TimingText{value, std::move(text)}) {}
    RN_COUNTED();
};

class DORVEL_API RN_PROPERTY_PINREF final : public RN_PROPERTY {
public:
    RN_PROPERTY_PINREF(Name name, const RN_PROP_PINREF_DATA& value) : RN_PROPERTY(std::move(name), value) {}
    RN_COUNTED();
};

class DORVEL_API RN_PROPERTY_PARAMETER final : public RN_PROPERTY {
public:
    RN_PROPERTY_PARAMETER(Name name, Name value)
        : RN_PROPERTY(std::move(name), Parameter{std::move(value)}) {}
    RN_COUNTED();
};
