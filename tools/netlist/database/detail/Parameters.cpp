#include "tools/netlist/database/detail/Parameters.h"

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "tools/netlist/database/NetDb.h"

namespace netlist {
namespace {

bool isParameter(const RN_PROPERTY* property) { return property->get_type() == RN_PROP_PARAMETER; }

const char* valueOf(const RN_PROPERTY& parameter) {
    const char* text = nullptr;
    parameter.get_data(&text);
    return text;
}

void refuseIfResolved(const RN_OBJECT& object, const char* name) {
    for (const RN_PROPERTY* const other : object.properties()) {
        if (isParameter(other) || !other->is_named(name)) continue;
        PORT_MESSAGE(kApplication).issueFatal(kExitCode, "parameter '%s' already resolved\n", name);
    }
}

// Gives the object the property that the parameter stands for, if the source has it.
bool takeValue(RN_OBJECT& object, const RN_PROPERTY& parameter, const RN_OBJECT& source) {
    const char* const wanted = valueOf(parameter);
    if (UT_STR::ICompare(wanted, "NAME") == 0)
        return object.create_prop(parameter.get_name(), source.get_name());
    const RN_PROPERTY* const given = source.find_prop(wanted);
    // One that only asks for the same again is left to the next level up.
    if (!given || (isParameter(given) && UT_STR::ICompare(valueOf(*given), wanted) == 0)) return false;
    return object.create_prop(given, parameter.get_name());
}

// The instance's pin that speaks for a pin of this block: that pin itself, or the first on its network.
const RN_PIN* pinOfInstance(const RN_BLOCK& instance, const RN_BLOCK& block, const RN_PIN& pin) {
    if (&block == &instance) return &pin;
    if (!pin.get_parent_signal()) return nullptr;
    for (std::uint16_t index = 0; index < instance.get_pin_count(); ++index) {
        const RN_SIGNAL* const inner = instance.get_pin(index)->get_child_signal();
        if (inner && inner->get_network() == pin.get_parent_signal()->get_network())
            return instance.get_pin(index);
    }
    return nullptr;
}

// `nearerSource` answers what is asked before the instance, or null.
template <class NearerSource>
void resolve(RN_OBJECT& object, const RN_BLOCK& instance, bool strict, NearerSource nearerSource) {
    for (RN_PROPERTY* const parameter : object.properties()) {
        if (!isParameter(parameter)) continue;
        if (!valueOf(*parameter)) {
            object.delete_prop(parameter);
            continue;
        }
        if (strict) refuseIfResolved(object, parameter->get_name());
        const RN_OBJECT* const nearer = nearerSource();
        const bool resolved =
            (nearer && takeValue(object, *parameter, *nearer)) || takeValue(object, *parameter, instance);
        if (resolved || strict) object.delete_prop(parameter);
    }
}

}  // namespace

void resolveParameters(RN_BLOCK& instance, bool strict) {
    const auto none = [] { return nullptr; };
    for (RN_BLOCK* const block : instance.subtree()) {
        resolve(*block, instance, strict, none);
        for (RN_SIGNAL* const signal : block->signals()) resolve(*signal, instance, strict, none);
        for (std::uint16_t index = 0; index < block->get_pin_count(); ++index) {
            RN_PIN& pin = *block->get_pin(index);
            resolve(pin, instance, strict, [&] { return pinOfInstance(instance, *block, pin); });
        }
    }
}

}  // namespace netlist
