#pragma once

#include <map>
#include <memory>

#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

namespace Port {
class Stream;
}

namespace Util {

// Counts the objects of a class that come and go, as the class tells it:
//
//     inline const Util::StatsFunctionObject stats("Chain");
//     Chain::Chain() { stats(this, true); }
//     Chain::~Chain() { stats(this, false); }
//
// With DORVEL_STRUCTOR_VERBOSE in the environment, messages show each of them. Copies count together.
class DORVEL_API StatsFunctionObject {
public:
    explicit StatsFunctionObject(const char* className = "MyClass");

    void operator()(const void* object, bool constructing) const;

private:
    struct Record;
    std::shared_ptr<Record> record_;
};

// Writes tables of aliases, each with its meaning.
namespace AliasCache {

using Table = std::map<Port::StringBase<char>, Port::StringBase<char>>;

DORVEL_API void dumpAlias(const Table::value_type* alias, Port::Stream& stream);
DORVEL_API void dumpCache(const Table* table, Port::Stream& stream);

}  // namespace AliasCache
}  // namespace Util
