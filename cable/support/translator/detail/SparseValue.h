#pragma once

#include <vector>

#include "cable/support/vectors/ScanValue.h"

namespace translator {

// The bits of one or more fields of an SVF file, the first shifted first. A field's digits tell its lowest
// bits; those above them have one level and take no memory, however long the file says that the field is.
class SparseValue {
public:
    SparseValue() = default;
    // One field, no shorter than what is told of it.
    SparseValue(std::uint64_t count, bool level, DorCommNS::ScanValue told = {});

    std::uint64_t size() const { return fields_.empty() ? 0 : fields_.back().end; }
    bool isAllZero() const;
    // The same bits, whichever of them are told.
    bool operator==(const SparseValue& other) const;

    void append(const SparseValue& other);
    // With a mask of the same size.
    SparseValue& operator&=(const SparseValue& mask);
    DorCommNS::ScanValue slice(std::uint64_t first, std::uint64_t count) const;

private:
    struct Field {
        std::uint64_t begin, end;
        bool level;
        DorCommNS::ScanValue told;

        std::uint64_t toldEnd() const { return begin + told.size(); }
    };

    const Field& fieldAt(std::uint64_t bit) const;

    std::vector<Field> fields_;
};

}  // namespace translator
