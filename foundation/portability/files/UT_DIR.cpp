/*
 * Reads a directory once, into a sorted list of names, and walks through it with iterators that
 * can skip names not matching a pattern. Later changes in the directory don't show in a listing.
 */
#include "foundation/portability/files/UT_DIR.h"

#include <algorithm>
#include <filesystem>

#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portstd/Port_Text.h"

UT_DIRIMP::UT_DIRIMP(const char* path, bool skipDotNames) {
    std::string folder(path ? path : "");
    std::ranges::replace(folder, '\\', '/');
    std::error_code error;
    std::filesystem::directory_iterator entry(folder, error);
    valid_ = !error;
    // directory_iterator leaves out these two names, so they are added by hand.
    if (valid_ && !skipDotNames) names_ = {".", ".."};
    // An error on the way ends the loop but keeps the names found so far, and valid_ stays true:
    // it only tells whether the folder could be opened.
    for (; !error && entry != std::filesystem::directory_iterator(); entry.increment(error)) {
        std::string name = entry->path().filename();
        if (!skipDotNames || !name.starts_with('.')) names_.push_back(std::move(name));
    }
    std::ranges::sort(names_);
}

UT_DIR_ITERATOR& UT_DIR_ITERATOR::operator++() {
    if (listing_) {
        ++index_;
        skipOthers();
    }
    return *this;
}

UT_DIR_ITERATOR UT_DIR_ITERATOR::operator++(int) {
    const UT_DIR_ITERATOR before = *this;
    ++*this;
    return before;
}

void UT_DIR_ITERATOR::skipOthers() {
    // The index is tested first, so no name past the end is asked for.
    while (filtered_ && index_ < listing_->getnumelements() &&
           !UT_DIR::match_names(pattern_.c_str(), listing_->getname(index_))) {
        ++index_;
    }
}

const char* UT_DIR_ITERATOR::operator*() const {
    if (!listing_) throw Port::NullPointerException(PORT_ORIGIN("Portability"));
    return listing_->getname(index_);
}

UT_DIR_ITERATOR UT_DIR::begin(const char* pattern) const {
    UT_DIR_ITERATOR first = begin();
    first.filtered_ = true;
    first.pattern_ = pattern;
    // Moves to the first match, as the iterator may be read before any ++.
    first.skipOthers();
    return first;
}

bool UT_DIR::match_names(const char* pattern, const char* name) { return Port::strimatch(name, pattern); }
