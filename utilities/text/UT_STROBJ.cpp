/*
 * Holds a text of its own that may also be null. Assigning and appending both go through
 * intdupstr(), which replaces the copy and its length together. Small objects get their memory
 * from ut_stringmem.
 */
#include "utilities/text/UT_STROBJ.h"

#include <new>
#include <string>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "utilities/memory/UT_SM_SMALLMEM.h"

namespace {

// Of ut_stringmem; a derived class may need more.
constexpr std::size_t kBlockSize = 16;

}  // namespace

char* UT_STROBJ::intdupstr(const char* text) {
    text_.reset(UT_STR::Dup(text));
    length_ = static_cast<int>(UT_STR::Len(text));
    return text_.get();
}

UT_STROBJ& UT_STROBJ::operator=(const UT_STROBJ& other) {
    // Assigning to itself must do nothing, since intdupstr() frees the old text before it measures
    // the new one.
    if (this != &other) intdupstr(other.c_str());
    return *this;
}

char& UT_STROBJ::operator[](int index) const {
    if (index < 0 || index >= length_) PORT_MESSAGE("Utilities").issueFatal(19, "Index out of bounds.\n");
    return text_[index];
}

const char* UT_STROBJ::append(const char* text) {
    if (!text) return c_str();
    // Joined in a separate string first, so the text may even be part of this one.
    const std::string joined = std::string(text_ ? c_str() : "") + text;
    return intdupstr(joined.c_str());
}

UT_STROBJ UT_STROBJ::operator+(const UT_STROBJ& other) const {
    UT_STROBJ sum(*this);
    sum.append(other.c_str());
    return sum;
}

int UT_STROBJ::compare(const UT_STROBJ& other) const {
    // Null comes before any text, even an empty one, and two nulls are equal.
    if (!text_ || !other.text_) return (text_ ? 1 : 0) - (other.text_ ? 1 : 0);
    return UT_STR::Compare(c_str(), other.c_str());
}

void* UT_STROBJ::operator new(std::size_t size) {
    return size > kBlockSize ? ::operator new(size) : ut_stringmem.getmem();
}

void UT_STROBJ::operator delete(void* block, std::size_t size) {
    // Must choose by size just as operator new does, so that a block returns to where it came
    // from.
    return size > kBlockSize ? ::operator delete(block) : ut_stringmem.relmem(block);
}
