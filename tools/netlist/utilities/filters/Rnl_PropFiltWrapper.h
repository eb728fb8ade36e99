#pragma once

#include "tools/netlist/utilities/filters/Rnl_PropFilter.h"

// A property filter for the properties of objects. It knows timing constraints and the reserved properties
// itself, and leaves all others to the rules:
//
//   on an object of the TYPE TIMESPEC or TIMEGRP   all are kept, but for obsolete specifications
//   TS…, a string or without a value               is kept
//   TIG                                            becomes a string
//   a reserved one (ReservedProperties.h)          is scrambled; a value that it can't have ends the process
class DORVEL_API Rnl_PropFiltWrapper : public Rnl_PropFilter {
public:
    using Rnl_PropFilter::Rnl_PropFilter;

    // Translates a property of this object as the filter's map_prop() does. What the wrapper translates
    // itself replaces nothing.
    bool map_prop(const RN_OBJECT* object, const RN_PROPERTY* property, RN_PROPERTY*& result);
    using Rnl_PropFilter::map_prop;

    // Makes a copy under another name, which the caller deletes.
    static RN_PROPERTY* make_prop(const RN_PROPERTY* property, const char* name);

    // How many point-to-point specifications have been dropped.
    int get_obsolete_count() const { return obsoleteCount_; }

private:
    RN_PROPERTY* translateSpecification(const RN_PROPERTY& property);

    int obsoleteCount_ = 0;
};
