/*
 * Declares a list that keeps texts in the order in which they were appended, duplicates included.
 * Callers meet its iterators only through the interface, as their class is private.
 */
#pragma once

#include <vector>

#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "foundation/portability/messages/UtilI_IStringContainer.h"

namespace UtilI {

// A list of texts for other components.
class VectorHelper final : public CommonI::TComponent<IStringContainer> {
public:
    bool Append(const Port::StringBase<char>& text) override;
    // An empty iterator, or one at the end, removes nothing and still gives true.
    bool Remove(const Iterator& position) override;
    bool NewIterator(Iterator& first) override;
    std::uint64_t Count() override { return texts_.size(); }
    bool Clear() override;
    int Dump() override;
    bool PushBack(const Port::StringBase<char>& text) override { return Append(text); }

private:
    class VectorIteratorHelper;

    std::vector<Port::StringBase<char>> texts_;
};

}  // namespace UtilI
