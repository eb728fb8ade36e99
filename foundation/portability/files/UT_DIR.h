#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/Export.h"

// The names of all files and folders in one folder, "." and ".." among them, sorted by their bytes.
class DORVEL_API UT_DIRIMP {
public:
    UT_DIRIMP(const char* path, bool skipDotNames);

    bool isvalid() const { return valid_; }
    int getnumelements() const { return static_cast<int>(names_.size()); }
    const char* getname(int index) const { return names_[static_cast<std::size_t>(index)].c_str(); }

private:
    std::vector<std::string> names_;
    bool valid_ = false;
};

// A place in a listing, which must live as long. With a pattern it stops only at names that fit.
class DORVEL_API UT_DIR_ITERATOR {
public:
    UT_DIR_ITERATOR() = default;

    // Equal at the same place, whatever the patterns.
    bool operator==(const UT_DIR_ITERATOR& other) const {
        return listing_ == other.listing_ && index_ == other.index_;
    }

    UT_DIR_ITERATOR& operator++();
    UT_DIR_ITERATOR operator++(int);
    // Throws Port::NullPointerException without a listing.
    const char* operator*() const;

private:
    friend class UT_DIR;
    UT_DIR_ITERATOR(const UT_DIRIMP* listing, int index) : listing_(listing), index_(index) {}
    void skipOthers();

    const UT_DIRIMP* listing_ = nullptr;
    int index_ = 0;
    bool filtered_ = false;
    std::string pattern_;
};

// One folder's listing as it was when the object was made; copies share it.
class DORVEL_API UT_DIR {
public:
    // `skipDotNames` leaves out the names that begin with a dot.
    UT_DIR(const char* path, bool skipDotNames) : listing_(std::make_shared<UT_DIRIMP>(path, skipDotNames)) {}

    // False when the folder couldn't be read.
    bool isvalid() const { return listing_->isvalid(); }
    UT_DIR_ITERATOR begin() const { return {listing_.get(), 0}; }
    // Stops only at names that fit the pattern: '*' stands for any run of characters, '?' for any one, and
    // letters fit in either case.
    UT_DIR_ITERATOR begin(const char* pattern) const;
    UT_DIR_ITERATOR end() const { return {listing_.get(), listing_->getnumelements()}; }

    static bool match_names(const char* pattern, const char* name);

private:
    std::shared_ptr<const UT_DIRIMP> listing_;
};
