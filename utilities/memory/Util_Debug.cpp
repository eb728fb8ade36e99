#include "utilities/memory/Util_Debug.h"

#include <atomic>

#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"

namespace Util {
namespace {

// From so many objects on it is worth knowing how many are left.
constexpr unsigned kMany = 50;

}  // namespace

struct StatsFunctionObject::Record {
    const Port::StringBase<char> className;
    const bool isVerbose;
    std::atomic<unsigned> constructions = 0, destructions = 0;
};

StatsFunctionObject::StatsFunctionObject(const char* className)
    : record_(new Record{className, Port_Env::GetEnv("DORVEL_STRUCTOR_VERBOSE") != nullptr}) {}

void StatsFunctionObject::operator()(const void* object, bool constructing) const {
    Record& record = *record_;
    const unsigned count = ++(constructing ? record.constructions : record.destructions);
    if (!record.isVerbose) return;
    const auto message = PORT_MESSAGE("Utilities");
    if (constructing) {
        message.issueStatus("Info : Construct %s object(%p).\n", record.className, object);
    } else if (record.constructions < kMany) {
        message.issueStatus("Info : Destruct %s object(%p).\n", record.className, object);
    } else {
        message.issueStatus("Info : Destruct (%d/%d) %s object(%p).\n", count, record.constructions.load(),
                            record.className, object);
    }
}

void AliasCache::dumpAlias(const Table::value_type* alias, Port::Stream& stream) {
    stream << Port::StringBase<char>::doFormat("   %s, (%s)\n", alias->first.c_str(), alias->second.c_str())
                  .c_str();
    stream.flush();
}

void AliasCache::dumpCache(const Table* table, Port::Stream& stream) {
    for (const auto& alias : *table) dumpAlias(&alias, stream);
}

}  // namespace Util
