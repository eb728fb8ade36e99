#pragma once

#include <cstddef>
#include <initializer_list>
#include <span>
#include <type_traits>

#include "platform/Export.h"

// Scanning with the conversions of FormatSpec.h: each stores into the type that it names there, so
// "%ld" into 32 bits and "%lU" into 64. Decimal points are points whatever the locale. Scanning ends at a
// conversion that finds no place, or one of another size or kind.
namespace Port {

// Where a scanned value goes, with the size and kind of what is there.
class ScanPlace {
public:
    template <class Value>
    ScanPlace(Value* place) : place_(place), size_(sizeof(Value)), isReal_(std::is_floating_point_v<Value>) {}

    // The place as a pointer to such a value; null when what is there has another size or kind.
    template <class Value>
    Value* takes() const {
        const bool fits = size_ == sizeof(Value) && isReal_ == std::is_floating_point_v<Value>;
        return fits ? static_cast<Value*>(place_) : nullptr;
    }

private:
    void* place_;
    std::size_t size_;
    bool isReal_;
};
using ScanPlaces = std::span<const ScanPlace>;

// These answer the number of values stored ("%n" not counted), or -1 when the text ended before the first of
// them. A scanned text that has no width may need as much room as `text` has left.
DORVEL_API int vsscanf(const char* text, const char* format, ScanPlaces places);
DORVEL_API int vswscanf(const wchar_t* text, const wchar_t* format, ScanPlaces places);

int sscanf(const char* text, const char* format, auto*... places) {
    return vsscanf(text, format, std::initializer_list<ScanPlace>{places...});
}
int swscanf(const wchar_t* text, const wchar_t* format, auto*... places) {
    return vswscanf(text, format, std::initializer_list<ScanPlace>{places...});
}

}  // namespace Port
