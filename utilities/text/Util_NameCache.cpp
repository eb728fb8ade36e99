/*
 * Keeps one object for each distinct text and counts its users. add() finds or makes the name,
 * whose text lies in the object itself, in the cache's blocks or, for a pointer-only cache, with
 * the caller. The map's keys are views of those same texts, so a text must last as long as its
 * entry is looked up. write() and read() carry the names and one count for each through a file.
 */
#include "utilities/text/Util_NameCache.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <ranges>
#include <string>

#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "utilities/detail/NameRecords.h"
#include "utilities/detail/TextBlocks.h"

namespace Util::NameCache {
namespace {

constexpr unsigned kUsualMaxLength = 2047;

class NameShort final : public Name {
public:
    static constexpr std::size_t kMaxLength = 7;
    explicit NameShort(std::string_view text) { std::ranges::copy(text, text_.begin()); }
    const char* getName() const override { return text_.data(); }

private:
    std::array<char, kMaxLength + 1> text_{};
};

class NameLong final : public Name {
public:
    explicit NameLong(const char* text) : text_(text) {}
    const char* getName() const override { return text_; }

private:
    const char* text_;
};

std::unique_ptr<TextBlocks> textsFor(bool pointerOnly) {
    return pointerOnly ? nullptr : std::make_unique<TextBlocks>();
}

}  // namespace

Name::~Name() = default;

void Name::addRefs(int n) {
    // A negative n is possible, so the sum is tested both for leaving the 32-bit range and for
    // falling below 0.
    if (__builtin_add_overflow(references_, n, &references_) || references_ < 0) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Reference count overflow.\n");
    }
}

void Name::deleteRefs(int n) {
    if (__builtin_sub_overflow(references_, n, &references_) || references_ < 0) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Reference count underflow.\n");
    }
}

void Name::dump(Port::Stream& out) const {
    out << '"' << getName() << "\": rcnt = " << references_ << ", mcnt = " << marks_ << '\n';
    out.flush();
}

Cache::Cache(bool pointerOnly) : texts_(textsFor(pointerOnly)), maxLength_(kUsualMaxLength) {}
Cache::Cache(unsigned maxNameLength) : texts_(textsFor(false)), maxLength_(maxNameLength) {}
Cache::Cache(const Cache& other) : Cache() { *this = other; }
Cache::~Cache() = default;

Cache& Cache::operator=(const Cache& other) {
    if (&other == this) return *this;
    // The names go before the blocks that hold their texts are replaced.
    names_.clear();
    texts_ = textsFor(!other.texts_);
    // Has to come before add(), which checks it: a name of 3000 characters from a cache that
    // allows 5000 would otherwise fail at a limit of 2047.
    maxLength_ = other.maxLength_;
    for (const auto& [text, name] : other.names_) {
        add(name->getName(), name->getRefCount())->marks_ = name->marks_;
    }
    return *this;
}

Name* Cache::add(const char* text, int refs) {
    if (!text) return nullptr;
    Name* name = find(text);
    if (!name) {
        const std::string_view view = text;
        std::unique_ptr<Name> made;
        if (!texts_) {
            made = std::make_unique<NameLong>(text);
        } else if (view.size() > maxLength_) {
            PORT_MESSAGE("Utilities").issueFatal(19, "maximum name length exceeded.\n");
        } else if (view.size() <= NameShort::kMaxLength) {
            made = std::make_unique<NameShort>(view);
        } else {
            made = std::make_unique<NameLong>(texts_->add(view));
        }
        name = made.get();
        // The key views the name's own text, since the argument given to a copying cache may be
        // gone after this call. Only the pointer moves into the map, so the Name keeps its
        // address.
        names_.emplace(name->getName(), std::move(made));
    }
    name->addRefs(refs);
    return name;
}

Name* Cache::find(const char* text) const {
    const auto found = text ? names_.find(text) : names_.end();
    return found == names_.end() ? nullptr : found->second.get();
}

void Cache::clean() {
    std::erase_if(names_, [this](const auto& entry) {
        const Name& name = *entry.second;
        if (name.getRefCount() > 0) return false;
        if (texts_) texts_->remove(name.getName());
        return true;
    });
}

void Cache::flush() {
    // Names with users go as well, so pointers from add() and find() are invalid afterwards.
    names_.clear();
    if (texts_) texts_->clear();
}

void Cache::clearMarks() {
    for (const auto& [text, name] : names_) name->clearMark();
}

std::size_t Cache::getTotalMem() const { return (texts_ ? texts_->totalSize() : 0) + 8 * names_.size() + 40; }

void Cache::dump(Port::Stream& out) const {
    for (const auto& [text, name] : names_) name->dump(out);
}

void Cache::dump() const { dump(Port::File::getCout()); }

void Cache::write(UT_PTRFILE* file, bool onlyMarked) const {
    const auto isWanted = [=](const auto& entry) { return !onlyMarked || entry.second->getMarkCount() > 0; };
    // The count comes first in the file and uses the same test as the loop below, so it matches
    // the records that follow.
    file->write(static_cast<std::int32_t>(std::ranges::count_if(names_, isWanted)));
    for (const auto& [text, name] : names_ | std::views::filter(isWanted)) {
        // add() does not check lengths in a pointer-only cache, so a long text meets the limit
        // here first.
        if (std::strlen(name->getName()) > maxLength_) {
            PORT_MESSAGE("Utilities").issueStatus("Key = %s\n", std::string(text));
            PORT_MESSAGE("Utilities").issueStatus("Name copy = %s\n", name->getName());
            PORT_MESSAGE("Utilities").issueFatal(19, "Maximum name length exceeded\n");
        }
        // A name with 5 users and 2 marks is written with 2 when only marked names are wanted, and
        // with 5 otherwise.
        NameRecords::write(*file, name.get(), onlyMarked ? name->getMarkCount() : name->getRefCount(),
                           name->getName());
    }
}

bool Cache::read(UT_PTRFILE* file) {
    if (!texts_) {
        PORT_MESSAGE("Utilities").issueFatal(19, "Cannot read name data into pointer-only cache\n");
    }
    // Counts add to names that are already there: 2 users and 3 from the file make 5.
    return NameRecords::read(
        *file, [this](const std::string& text, std::int32_t count) { return add(text.c_str(), count); });
}

}  // namespace Util::NameCache
