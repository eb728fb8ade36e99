#include "cable/support/translator/detail/SparseValue.h"

#include <algorithm>
#include <utility>

namespace translator {

using DorCommNS::ScanValue;

SparseValue::SparseValue(std::uint64_t count, bool level, ScanValue told) {
    if (count > 0) fields_.push_back({0, count, level, std::move(told)});
}

bool SparseValue::isAllZero() const {
    return std::ranges::all_of(fields_, [](const Field& field) {
        return field.told.isAllZero() && (!field.level || field.toldEnd() == field.end);
    });
}

bool SparseValue::operator==(const SparseValue& other) const {
    constexpr std::uint64_t kPiece = 1 << 18;
    if (size() != other.size()) return false;
    for (std::uint64_t done = 0; done < size(); done += kPiece) {
        const std::uint64_t count = std::min(kPiece, size() - done);
        if (slice(done, count) != other.slice(done, count)) return false;
    }
    return true;
}

void SparseValue::append(const SparseValue& other) {
    const std::uint64_t before = size();
    for (const Field& field : other.fields_)
        fields_.push_back({before + field.begin, before + field.end, field.level, field.told});
}

SparseValue& SparseValue::operator&=(const SparseValue& mask) {
    SparseValue result;
    while (result.size() < size()) {
        const std::uint64_t begin = result.size();
        const Field &field = fieldAt(begin), &other = mask.fieldAt(begin);
        const std::uint64_t end = std::min(field.end, other.end);
        const std::uint64_t toldEnd = std::clamp(std::max(field.toldEnd(), other.toldEnd()), begin, end);
        ScanValue told = slice(begin, toldEnd - begin);
        told &= mask.slice(begin, toldEnd - begin);
        result.fields_.push_back({begin, end, field.level && other.level, std::move(told)});
    }
    return *this = std::move(result);
}

ScanValue SparseValue::slice(std::uint64_t first, std::uint64_t count) const {
    ScanValue piece;
    while (piece.size() < count) {
        const std::uint64_t begin = first + piece.size();
        const Field& field = fieldAt(begin);
        const std::uint64_t end = std::min(first + count, field.end);
        const std::uint64_t toldEnd = std::min(end, field.toldEnd());
        if (begin < toldEnd) {
            ScanValue told = field.told.slice(begin - field.begin, toldEnd - begin);
            if (piece.empty()) {
                piece = std::move(told);
            } else {
                piece.append(told);
            }
        }
        piece.extendTo(end - first, field.level);
    }
    return piece;
}

const SparseValue::Field& SparseValue::fieldAt(std::uint64_t bit) const {
    return *std::ranges::find_if(fields_, [bit](const Field& field) { return bit < field.end; });
}

}  // namespace translator
