#pragma once

#include <memory>
#include <vector>

#include "tools/netlist/database/objects/RN_PROPERTY.h"
#include "utilities/containers/UT_BLIST.h"

using BLISTS_RN_PROPERTY = BlockListOf<RN_PROPERTY, UT_BLISTS>;
using BLISTS_ITER_RN_PROPERTY = BlockListIteratorOf<RN_PROPERTY, UT_BLISTS>;

namespace netlist {

// Holds an object whose destructor isn't public.
struct Destroy {
    DORVEL_API void operator()(const RN_OBJECT* object) const;
};
template <class Object>
using Owned = std::unique_ptr<Object, Destroy>;

}  // namespace netlist

// What all objects of a netlist have: a name, or none, and up to 65535 properties in the order of their
// creation. Several properties may have the same name.
class DORVEL_API RN_OBJECT {
public:
    using Name = netlist::Name;

    RN_OBJECT(const RN_OBJECT&) = delete;
    RN_OBJECT& operator=(const RN_OBJECT&) = delete;

    virtual const char* get_name() const { return name_.text(); }
    virtual void set_name(const char* name) { name_ = name; }
    // The name that the object was given; a network that is named after a signal has none.
    const Name& name() const { return name_; }
    // Joins two names to "a/b", of which only the last 2047 characters are kept. Valid until the next call.
    static const char* concat_names(const char* a, const char* b);

    // The properties as they are now.
    std::vector<RN_PROPERTY*> properties() const;
    BLISTS_RN_PROPERTY* get_properties() const { return properties_.get(); }  // null before the first one
    std::uint16_t get_prop_count() const { return properties_ ? properties_->get_count() : 0; }
    // The first one of this name, whatever its case.
    RN_PROPERTY* find_prop(const char* name) const;
    // The text of that one; null when there is no such property or it has no text.
    const char* find_text(const char* name) const;
    // The iterator is null before the first property, and has to go before the object.
    void create_prop_iter(BLISTS_ITER_RN_PROPERTY*& iterator) const;
    static void delete_prop_iter(BLISTS_ITER_RN_PROPERTY* iterator) { delete iterator; }

    // Each appends a property. A null name is RN_BAD_NAME.
    RN_PROPERTY* create_prop(const char* name, RN_PROP_TYPE type);  // with the type's default value
    RN_PROPERTY* create_prop(const char* name, int value);
    RN_PROPERTY* create_prop(const char* name, double value);
    RN_PROPERTY* create_prop(const char* name, const char* value, bool check_name = true);  // always checked
    RN_PROPERTY* create_prop(const char* name, RN_OBJECT* value);
    RN_PROPERTY* create_prop(const char* name, const RN_PROP_TIMING_DATA& value);
    RN_PROPERTY* create_prop(const char* name, const RN_PROP_TIMING_DATA& value, const char* text);
    RN_PROPERTY* create_prop(const char* name, const RN_PROP_PINREF_DATA& value);
    RN_PROPERTY* create_parameter(const char* name, const char* value);
    // Appends a copy of another property, under the same name when `name` is null.
    RN_PROPERTY* create_prop(const RN_PROPERTY* source, const char* name);
    // Copies the properties of the list, but for those that the object has an equal of. Unless
    // `allow_same_name` is set, those whose exact name it has are left out too.
    void copy_properties(BLISTS_RN_PROPERTY* list, bool allow_same_name);

    bool delete_prop(RN_PROPERTY* property);
    // Deletes the properties of this name, whatever its case, or only the first of them. False when there was
    // none.
    bool delete_prop(const char* name, bool first_only);
    void clear_properties();

    // Prints the properties, if asked to.
    void dump(Port::Stream& out, std::uint8_t level, bool with_properties) const;
    // Counts the uses of the object's texts, for the list of names in the file that is written next.
    void add_name_marks(bool skip_own_name) const;

protected:
    explicit RN_OBJECT(Name name) : name_(std::move(name)) {}
    virtual ~RN_OBJECT();

    void write(UT_PTRFILE* file, bool no_name) const;

private:
    friend netlist::Destroy;
    friend netlist::FileReader;
    friend RN_ENVIRONMENT;

    RN_PROPERTY* append(Name name, const RN_PROPERTY::Value& value);

    Name name_;
    std::unique_ptr<BLISTS_RN_PROPERTY> properties_;  // owns them
};

// A block or a network. Its design gives it a tag, counting logical blocks, physical blocks and networks each
// by themselves.
class DORVEL_API RN_INSTANCE : public RN_OBJECT {
public:
    int get_tag() const { return tag_; }

protected:
    RN_INSTANCE(int tag, Name name) : RN_OBJECT(std::move(name)), tag_(tag) {}

    void write(UT_PTRFILE* file, bool no_name) const;

private:
    friend RN_DESIGN;

    int tag_;
};
