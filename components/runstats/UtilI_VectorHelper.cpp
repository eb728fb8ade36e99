/*
 * Implements a list of texts whose iterators hold an index and a counted reference to the list.
 * The list therefore lives as long as an iterator over it, and changes to it don't leave the
 * iterator with a dangling position. Remove() takes an iterator to say which text goes, and leaves
 * its index alone.
 */
#include "components/runstats/UtilI_VectorHelper.h"

#include <iostream>

namespace UtilI {

class VectorHelper::VectorIteratorHelper final : public CommonI::TComponent<IStringIterator> {
public:
    explicit VectorIteratorHelper(VectorHelper& list) : list_(&list) {}

    bool Current(Port::StringBase<char>& text) override {
        // At the end the text becomes empty, and the result is true all the same; AtEnd() tells
        // the difference.
        text = AtEnd() ? Port::StringBase<char>() : list_->texts_[index_];
        return true;
    }
    bool First() override {
        index_ = 0;
        return true;
    }
    bool Next() override {
        if (AtEnd()) return false;
        ++index_;
        return true;
    }
    // Compared with the present size, so an iterator at index 2 is at the end once the list has
    // shrunk to two texts.
    bool AtEnd() override { return index_ >= list_->texts_.size(); }
    int Dump() override {
        std::cout << "VectorIteratorHelper: ";
        if (AtEnd()) {
            std::cout << "At End" << std::endl;
        } else {
            std::cout << "Current item is \"" << list_->texts_[index_] << '"' << std::endl;
        }
        return 0;
    }

    bool isOver(const VectorHelper& list) const { return list_.get() == &list; }
    std::size_t index() const { return index_; }

private:
    const CommonI::RefCountPtr<VectorHelper> list_;
    std::size_t index_ = 0;
};

bool VectorHelper::Append(const Port::StringBase<char>& text) {
    texts_.push_back(text);
    return true;
}

bool VectorHelper::Remove(const Iterator& position) {
    if (!position) return true;
    // The interface may be implemented by another class, and an index into another list would
    // remove the wrong text; both cases are refused.
    const auto* const iterator = dynamic_cast<const VectorIteratorHelper*>(position.get());
    if (!iterator || !iterator->isOver(*this)) return false;
    // With "a", "b", "c" and index 1, "b" goes and the iterator then stands on "c".
    if (!position->AtEnd()) texts_.erase(texts_.begin() + static_cast<std::ptrdiff_t>(iterator->index()));
    return true;
}

bool VectorHelper::NewIterator(Iterator& first) {
    first = Iterator::Adopt(new VectorIteratorHelper(*this));
    return true;
}

bool VectorHelper::Clear() {
    texts_.clear();
    return true;
}

int VectorHelper::Dump() {
    std::cout << "VectorHelper of " << texts_.size() << " texts" << std::endl;
    for (std::size_t i = 0; i < texts_.size(); ++i) {
        std::cout << " element[" << i << "] == " << texts_[i] << std::endl;
    }
    return 0;
}

}  // namespace UtilI
