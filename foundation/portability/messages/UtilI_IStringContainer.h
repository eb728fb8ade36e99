#pragma once

#include <cstdint>

#include "foundation/portability/components/CommonI_IRefCount.h"
#include "foundation/portability/text/Port_String.h"

namespace UtilI {

// A place in a list of texts, which it keeps alive. It holds the position and not the text: when the list
// changes, it stands on what is there then. Most operations answer true; the exceptions say so.
class DORVEL_API IStringIterator : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{3DFD052E-EDD2-4C1F-9B4D-D9EF290E110E}"};

    virtual bool Current(Port::StringBase<char>& text) = 0;  // an empty text at the end
    virtual bool First() = 0;
    virtual bool Next() = 0;  // false at the end
    virtual bool AtEnd() = 0;
    virtual int Dump() = 0;  // to standard output; answers 0
};

// A list of texts, handed from one component to another.
class DORVEL_API IStringContainer : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{4A051B34-F0F4-4B80-BC1E-05E8974AC7BC}"};
    using Iterator = CommonI::RefCountPtr<IStringIterator>;

    virtual bool Append(const Port::StringBase<char>& text) = 0;
    // Removes the text at the iterator, which then stands on the next one. At the end of the list nothing
    // happens. The answer is false for an iterator over another list.
    virtual bool Remove(const Iterator& position) = 0;
    // Makes `first` an iterator that stands on the first text.
    virtual bool NewIterator(Iterator& first) = 0;
    virtual std::uint64_t Count() = 0;
    virtual bool Clear() = 0;
    virtual int Dump() = 0;                                         // to standard output; answers 0
    virtual bool PushBack(const Port::StringBase<char>& text) = 0;  // the same as Append
};

}  // namespace UtilI
