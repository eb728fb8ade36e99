#pragma once

#include "tools/netlist/database/NetDb.h"

class PM_PIC;

// What the tools that work on netlists share. Where a function needs an object and gets null, the process
// ends with 2. Objects without a name match no name; names of properties match in any case unless it is said.
class DORVEL_API Rnl_Util {
public:
    Rnl_Util() = delete;

    // Searching.

    // The index of the first pin of this name, or RN_NO_PIN. Only an `exact` search regards the case.
    static std::uint16_t find_pin(const RN_BLOCK* block, const char* name, bool exact);
    // Lists those blocks, from this one down, whose property TYPE has this text, in any case. The caller
    // deletes the list.
    static BLIST_RN_BLOCK* find_blk_type(RN_BLOCK* block, const char* type);
    // The first child, signal or global signal of exactly this name.
    static RN_BLOCK* find_blk(const RN_BLOCK* parent, const char* name);
    static RN_SIGNAL* find_sig(const RN_BLOCK* block, const char* name);
    static RN_SIGNAL* find_global_sig(const RN_DESIGN* design, const char* name);
    // The first connection by which the signal leads up, to a pin of its owner.
    static RN_CONN* find_parent_conn(const RN_SIGNAL* signal);
    // The first connection of the network to a primitive of this type, at a pin of this kind, which may be
    // RN_KIND_ANY. Here and below `multiple`, unless it is null, tells whether there are more.
    static RN_CONN* find_prim(const RN_NETWORK* network, RN_PRIMITIVE_TYPE type, RN_PIN_PRIMITIVE_TYPE kind,
                              std::uint8_t* multiple);

    // A driver is the input of a pad, and every pin but the inputs of any other primitive without children.
    // With `skip_pulls` pull-ups and pull-downs are none.

    static bool is_driver(const RN_BLOCK* block, std::uint16_t pin, bool skip_pulls);
    static RN_PRIMITIVE* find_driver(const RN_SIGNAL* signal, std::uint8_t* multiple, bool skip_pulls);
    static RN_PRIMITIVE* find_driver(const RN_NETWORK* network, std::uint8_t* multiple, bool skip_pulls);
    // The same questions for simulators, where outputs of a block with the property GATESIMTYPE drive too,
    // and a "D_KEEPER" counts as a pull.
    static bool is_gatesim_driver(const RN_BLOCK* block, std::uint16_t pin, bool skip_pulls);
    static RN_CONN* find_gatesim_driver(const RN_SIGNAL* signal, std::uint8_t* multiple, bool skip_pulls);
    static RN_CONN* find_gatesim_driver(const RN_NETWORK* network, std::uint8_t* multiple, bool skip_pulls);

    // Disconnects a pin that nothing drives, and deletes the signals above it that led only there. False, and
    // nothing changed, when the pin is mapped, or its network is driven, may be driven through a root's pin
    // or has the property NOCLIP or PHYSONLY.
    static bool trim_signal(RN_DESIGN* design, RN_BLOCK* block, std::uint16_t pin);

    // How far the tools have taken a design, as its time stamps tell.
    enum RNL_STATUS { RNL_BUILT = 0, RNL_MAPPED = 1, RNL_ANNOTATED = 2, RNL_UNKNOWN = 3 };
    static RNL_STATUS get_rnl_status(const RN_DESIGN* design);
    // Gives the object a property of this name with the present time. False when that replaces older ones.
    static bool create_tstamp_prop(RN_OBJECT* object, const char* name);

    // Properties.

    // Appends a copy of the property, and deletes the first one that had its name. False when `property` is
    // null.
    static bool replace_prop(RN_OBJECT* object, const RN_PROPERTY* property);
    // These set the property that is there, or make one. One of another type stays as it is, with a warning.
    // Timings and pin references are told apart by their edges, as find_prop does.
    static RN_PROPERTY* replace_prop(RN_OBJECT* object, const char* name, const char* text);
    static RN_PROPERTY* replace_prop(RN_OBJECT* object, const char* name, int value);
    static RN_PROPERTY* replace_prop(RN_OBJECT* object, const char* name, double value);
    static RN_PROPERTY* replace_prop(RN_OBJECT* object, const char* name, const RN_PROP_TIMING_DATA& value);
    static RN_PROPERTY* replace_prop(RN_OBJECT* object, const char* name, const RN_PROP_PINREF_DATA& value);
    // Answers the property of this name, or makes one without a value.
    static RN_PROPERTY* set_prop(RN_OBJECT* object, const char* name);
    static const char* get_string_prop(const RN_OBJECT* object, const char* name);
    // Find the first timing, or the first pin reference, with exactly this name and these edges.
    static RN_PROPERTY* find_prop(const RN_OBJECT* object, const char* name, RN_TIMING_EDGE edge);
    static RN_PROPERTY* find_prop(const RN_OBJECT* object, const char* name, RN_TIMING_EDGE pin_edge,
                                  RN_TIMING_EDGE edge);
    // Append to the list the properties of this name, or all where `name` is null: those of the block and the
    // blocks above it, or of the pin and the pins by which its signal leads up. Block and pin may be null.
    static void scan_props(BLISTS_RN_PROPERTY* list, const RN_BLOCK* block, const char* name);
    static void scan_props(BLISTS_RN_PROPERTY* list, const RN_PIN* pin, const char* name);

    // Delays.

    // Adds the times that are set to the property that find_prop finds, or makes one.
    static RN_PROPERTY* add_delay(RN_PIN* pin, const char* name, RN_PROP_TIMING_DATA delay);
    static RN_PROPERTY* add_delay(RN_PIN* pin, const char* name, RN_PROP_PINREF_DATA delay);
    // Deletes the properties that are called exactly DELAY or INTDELAY.
    static void clear_delays(RN_PIN* pin);
    // Whether the primitive has a delay of its own from this pin to its output.
    static bool pin_is_intdelay(const RN_PRIMITIVE* primitive, std::uint16_t pin);
    static RN_TIMING_EDGE invert_edge(RN_TIMING_EDGE edge);

    // Values as texts. Answered texts are dorform's.
    //
    //     timing             5,RISE or 2,7,FALL     the edge may be left out
    //     timing with text   2,7,FALL,late
    //     pin reference      CLK,2,7,FALL,RISE      the pin, a timing, the pin's edge
    //     parameter          @WIDTH

    // A new property, which the caller deletes: of the type that a standard name has, or else of the one that
    // the value looks like. `message` is null, or says why there is none or what was ignored. Only pin
    // references need the block.
    static RN_PROPERTY* parse_prop(const char* name, const char* value, char*& message,
                                   const RN_BLOCK* block);
    static char* form_timing(RN_PROP_TIMING_DATA timing);
    static char* form_timingstr(const RN_PROPERTY* property);
    static char* form_pinref(RN_PROP_PINREF_DATA reference, const RN_BLOCK* block);

    // Parts. The caller deletes each PM_PIC that it gets.

    // Makes the part that "family" or "vendor:family" names, where a name of the family's LIBRARY_ALIAS will
    // do; null for any other text.
    static PM_PIC* create_picspec(const char* text);
    // Makes the part that the object's property PART names, or else LOG_PICSPEC and LOG_PICSPEED. Null when
    // there is none or, after a message, when it names no part. Here and in the next function the last
    // argument has no effect.
    static PM_PIC* create_picspec(const RN_OBJECT* object, bool);
    // Sets the object's property PART. This function and the next four take null for any argument, and do
    // nothing then.
    static void add_picspec_props(RN_OBJECT* object, const PM_PIC* part, bool);
    // Set the property LIBRARY to the name of the part's module, or to "base" where it has none.
    static RN_PROPERTY* add_library_prop(RN_DESIGN* design, const PM_PIC* part);
    static RN_PROPERTY* add_library_prop(RN_BLOCK* block, const PM_PIC* part);
    static const char* get_physical_name(const PM_PIC* part);
    // Set the block's property PHYSICAL to a module: that of another block, a named one, or that of a part.
    // Where the module is null, or the part has none, the property is deleted.
    static void set_physical_prop(RN_BLOCK* block, const RN_BLOCK* from);
    static void set_physical_prop(RN_BLOCK* block, const char* module);
    static void set_physical_prop(RN_BLOCK* block, const PM_PIC* part);
    // Whether the block's property PHYSICAL names this module, or that of this part.
    static bool check_physical_prop(const RN_BLOCK* block, const char* module);
    static bool check_physical_prop(const RN_BLOCK* block, const PM_PIC* part);

    // Whether designs can be implemented in the part's family. Those that are only a base for others can't,
    // unless DOR_MAP_BASE_MODE is set.
    static bool validate_pic(const PM_PIC* part);
    // Answers 0 when the text names a usable part, else the level that is wrong: 1 architecture, 2 device, 3
    // package, 4 speed. Then `reason` is the text of that level, which the caller frees with delete[]; else
    // it is null. `part`, which may be null, receives the part in both cases; the caller deletes it.
    static char validate_part(const char* text, char*& reason, PM_PIC** part);
    // Settles the design's PART. Each of these overrides those before it: the PART of the design or its
    // logical root, that of a CONFIG block, that of the CONFIG block with the property UCF, the given text.
    // All but the last must be usable, or are ignored with a warning. The CONFIG blocks lose theirs.
    static void resolve_part(RN_DESIGN* design, const char* text, PM_PIC** part);
};
