/*
 * Writes and reads records as text. A string goes out with its length in front, "ab" as 2, a line
 * feed, ab and a line feed, so it may contain line feeds itself.
 */
#include "cable/support/Streamable.h"

#include <istream>
#include <ostream>

namespace DorCommNS {

void Streamable::readStream(std::istream& in) { in >> id_; }
void Streamable::writeStream(std::ostream& out) const { out << id_ << '\n'; }

void NetString::readStream(std::istream& in) {
    constexpr int kLongestText = 65536;
    int length = -1;
    // The length is checked before memory is taken for it, and the line feed behind it must be
    // consumed before the bytes are read.
    if (!(in >> length) || length < 0 || length > kLongestText || in.get() != '\n') {
        return in.setstate(std::ios::failbit);
    }
    std::string text(static_cast<std::size_t>(length), '\0');
    if (!in.read(text.data(), length) || in.get() != '\n') return in.setstate(std::ios::failbit);
    // Reached only when the whole record was right; after a failure the earlier text stays.
    text_ = std::move(text);
}

void NetString::writeStream(std::ostream& out) const {
    const std::string_view text = orEmpty(getString());
    out << text.size() << '\n' << text << '\n';
}

}  // namespace DorCommNS
