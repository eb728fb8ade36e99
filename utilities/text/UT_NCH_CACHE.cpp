/*
 * Keeps each text once in a tree sorted by name and counts its users. The tree holds untyped
 * slots; add() fills a new one with a name object that has a short text inside it and points to a
 * longer one, which lies in texts_ or, for pointer-only caches, with the caller. Names whose count
 * falls to zero stay until clean(), so an address remains good until then. write() and read()
 * carry names between caches through NameRecords, and reading goes through add(), so stored counts
 * add to those already here.
 */
#include "utilities/text/UT_NCH_CACHE.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <string_view>
#include <vector>

#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/streams/Port_Stream.h"
#include "foundation/portability/text/UT_STR.h"
#include "utilities/detail/NameRecords.h"
#include "utilities/detail/TextBlocks.h"

namespace {

constexpr char kNoName[] = "   null BTREE data ptr (cache is corrupt)\n";

// The text must be shorter than Size: the array starts as zeros, and the last one left over ends
// the text.
template <std::size_t Size>
class ShortName final : public UT_NCH_NAME {
public:
    explicit ShortName(std::string_view text) { std::ranges::copy(text, text_.begin()); }
    const char* get_name() const override { return text_.data(); }
    std::uint16_t get_size_class() const override { return Size; }

private:
    std::array<char, Size> text_{};
};

// Does not own its text, so whoever deletes the name has to see to that.
class LongName final : public UT_NCH_NAME {
public:
    explicit LongName(const char* text) : text_(text) {}
    const char* get_name() const override { return text_; }
    std::uint16_t get_size_class() const override { return 9; }

private:
    const char* text_;
};

// On a 64-bit platform the virtual table pointer takes 8 bytes and the two counts 4 each, which
// leaves 8 for the text or the pointer to it.
static_assert(sizeof(ShortName<8>) == 24 && sizeof(LongName) == 24, "netlists have them by the million");

// Without `texts` the name keeps the caller's text.
std::unique_ptr<UT_NCH_NAME> makeName(std::string_view text, TextBlocks* texts) {
    // One byte is for the closing zero: "abc" fills 4 bytes, and "abcd" needs 5 and goes into 8.
    if (text.size() < 4) return std::make_unique<ShortName<4>>(text);
    if (text.size() < 8) return std::make_unique<ShortName<8>>(text);
    return std::make_unique<LongName>(texts ? texts->add(text) : text.data());
}

UT_NCH_NAME* nameAt(void* data) { return static_cast<UT_NCH_NAME*>(data); }

// The tree finds its way by the texts of the names, so a text must not change or go away while its
// name is in the tree.
int compareWithName(void* data, const char* key) { return UT_STR::Compare(key, nameAt(data)->get_name()); }

template <class Visit>
void forEach(const UT_BTR_TREE& names, UT_BTR_TREE::TRAV_TYPE order, Visit visit) {
    // The tree takes a plain function, so the visitor itself travels as the untyped argument.
    const auto call = [](void** slot, void* argument) { (*static_cast<Visit*>(argument))(*nameAt(*slot)); };
    names.traverse(call, &visit, order);
}

}  // namespace

UT_NCH_NAME::~UT_NCH_NAME() = default;

void UT_NCH_NAME::add_refs(int n) {
    // The first test catches a sum beyond the range of the count, the second a negative n that
    // takes away more than there is.
    if (__builtin_add_overflow(rcnt, n, &rcnt) || rcnt < 0) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Reference count overflow.\n");
    }
}

// At zero the name is still in its cache and can gain users again.
void UT_NCH_NAME::delete_refs(int n) {
    if (__builtin_sub_overflow(rcnt, n, &rcnt) || rcnt < 0) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Reference count underflow.\n");
    }
}

void UT_NCH_NAME::dump() const {
    PORT_MESSAGE("Utilities").issueStatus("\"%s\": rcnt = %d, mcnt = %d\n", get_name(), rcnt, mcnt);
}

void UT_NCH_NAME::dump(Port::Stream& out) const {
    out << '"' << get_name() << "\": rcnt = " << rcnt << ", mcnt = " << mcnt << '\n' << Port::Stream::flush;
}

UT_NCH_CACHE::UT_NCH_CACHE(unsigned char pointer_only, unsigned max_length)
    : UT_BTR_TREE(compareWithName),
      texts_(pointer_only ? nullptr : std::make_unique<TextBlocks>()),
      maxLength_(max_length) {}

UT_NCH_CACHE::~UT_NCH_CACHE() { flush(); }

UT_NCH_NAME* UT_NCH_CACHE::add(const char* text, int refs) {
    if (!text) return nullptr;
    const std::string_view name = text;
    if (name.size() > maxLength_) {
        PORT_MESSAGE("Utilities").issueFatal(19, "maximum name length exceeded.\n");
    }
    void** const slot = UT_BTR_TREE::add(text);
    // A null slot means the text is new. It must be filled before the tree is used again, because
    // comparisons read the name in it.
    if (!*slot) *slot = makeName(name, texts_.get()).release();
    nameAt(*slot)->add_refs(refs);
    return nameAt(*slot);
}

UT_NCH_NAME* UT_NCH_CACHE::find(const char* text) {
    void** const slot = UT_BTR_TREE::find(text);
    return slot ? nameAt(*slot) : nullptr;
}

void UT_NCH_CACHE::clean() {
    // Collects first and removes afterwards, since removing changes the tree that is being
    // traversed.
    std::vector<UT_NCH_NAME*> unused;
    forEach(*this, LeftNodeRight, [&](UT_NCH_NAME& name) {
        if (name.rcnt == 0) unused.push_back(&name);
    });
    for (UT_NCH_NAME* const name : unused) {
        // The name is deleted last, because both removals before it need its text.
        remove(name->get_name());
        if (texts_) texts_->remove(name->get_name());
        delete name;
    }
}

void UT_NCH_CACHE::flush() {
    UT_BTR_TREE::flush([](void** slot, void*) { delete nameAt(*slot); });
    if (texts_) texts_->clear();
}

void UT_NCH_CACHE::clear_marks() {
    forEach(*this, LeftNodeRight, [](UT_NCH_NAME& name) { name.mcnt = 0; });
}

void UT_NCH_CACHE::write(UT_PTRFILE* file, unsigned char marked_only) const {
    std::vector<const UT_NCH_NAME*> names;
    // A node comes before its subtrees, and the right one before the left: with beta above "a" and
    // gamma ray the order is beta, gamma ray, a.
    forEach(*this, NodeRightLeft, [&](const UT_NCH_NAME& name) {
        if (!marked_only || name.mcnt > 0) names.push_back(&name);
    });
    file->write(static_cast<std::int32_t>(names.size()));
    for (const UT_NCH_NAME* const name : names) {
        if (std::strlen(name->get_name()) > maxLength_) {
            PORT_MESSAGE("Utilities").issueFatal(19, "maximum name length exceeded\n");
        }
        // The address goes along to identify the name, so that pointers to it elsewhere in the
        // file can be matched when it is read.
        NameRecords::write(*file, name, marked_only ? name->mcnt : name->rcnt, name->get_name());
    }
}

bool UT_NCH_CACHE::read(UT_PTRFILE* file) {
    // The texts read are temporary strings, so a cache that keeps only pointers can't take them.
    if (!texts_) {
        PORT_MESSAGE("Utilities").issueFatal(19, "cannot read name data into pointer-only cache\n");
    }
    return NameRecords::read(
        *file, [this](const std::string& text, std::int32_t count) { return add(text.c_str(), count); });
}

unsigned UT_NCH_CACHE::get_total_mem() const {
    return static_cast<unsigned>(32 * std::size_t{get_count()} + (texts_ ? texts_->totalSize() : 0));
}

void UT_NCH_CACHE::dump(unsigned char verbose) const {
    PORT_MESSAGE("Utilities").issueStatus("\nDumping the name cache: %d entries\n", get_count());
    const auto show = [](void* data) {
        if (data) return nameAt(data)->dump();
        PORT_MESSAGE("Utilities").issueStatus(kNoName);
    };
    UT_BTR_TREE::dump(show, verbose);
}

void UT_NCH_CACHE::dump(Port::Stream& out, unsigned char verbose) const {
    out << "\nDumping the name cache: " << get_count() << " entries\n";
    const auto show = [](Port::Stream& out, void* data) {
        if (data) return nameAt(data)->dump(out);
        out << kNoName;
    };
    UT_BTR_TREE::dump(out, show, verbose);
    out.flush();
}
