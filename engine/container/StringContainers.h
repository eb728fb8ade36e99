#pragma once

#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/api/PelContainer.h"
#include "platform/Export.h"

// The containers behind the handles of engine/api/PelContainer.h, for libraries that read and fill those of
// their callers.

struct PelCstrHashMap {
public:
    using Texts = std::unordered_map<std::string, std::string>;

    const Texts& texts() const { return texts_; }
    // The texts to be changed, which ends a walk through them.
    Texts& change() {
        place_.reset();
        return texts_;
    }

    // A walk through all entries. Null behind the last one, and where no walk was begun.
    const Texts::value_type* first();
    const Texts::value_type* next();

private:
    const Texts::value_type* entry();

    Texts texts_;
    std::optional<Texts::const_iterator> place_;
};

struct PelCstrVector {
    std::vector<std::string> texts;
};

namespace PelRT {

// Containers as bytes, the way they travel between the debug server and its clients: every text with a zero
// byte behind it, in a map the name before its text. A null pointer or handle stands for no container: it
// gives no bytes, and takes none.
class DORVEL_API PelContainer {
public:
    PelContainer() = delete;

    // Replace what `bytes` holds.
    static void cstrHashMapToStreamData(const PEL_CSTR_HASH_MAP* map, std::vector<unsigned char>& bytes);
    static void cstrVectorToStreamData(const PEL_CSTR_VECTOR* vector, std::vector<unsigned char>& bytes);

    // Replace what the container holds. Any bytes will do: the last text may lack its zero byte, the last
    // name its text; of two equal names the later one counts.
    static void streamDataToCstrHashMap(PEL_CSTR_HASH_MAP* map, const std::vector<unsigned char>& bytes);
    static void streamDataToCstrVector(PEL_CSTR_VECTOR* vector, const std::vector<unsigned char>& bytes);
};

}  // namespace PelRT
