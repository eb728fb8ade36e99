/*
 * Joins the text of several files into one string and finds the way back from a piece of it to
 * file and line. load() notes where each file starts and drops zero bytes and the carriage return
 * of a line end. placeOf() works from addresses, so its piece must be a view into text() taken
 * after the last load().
 */
#include "utilities/staticreaders/detail/AcdSource.h"

#include <algorithm>

#include "foundation/portability/files/UT_FILEENCODE.h"
#include "utilities/staticreaders/detail/Blanks.h"

bool AcdSource::load(const char* path) {
    UT_FILEENCODE file;
    if (!file.load(path)) return false;
    files_.push_back({path, text_.size()});
    const std::string_view text = file.text();
    if (text.find('\0') == text.npos && text.find('\r') == text.npos) {
        text_ += text;
        return true;
    }
    for (std::size_t i = 0; i < text.size(); ++i) {
        // For "a\r\nb" the carriage return goes; one without a line feed behind it stays.
        const bool inLineEnd = text[i] == '\r' && text.substr(i + 1).starts_with('\n');
        if (text[i] != '\0' && !inLineEnd) text_ += text[i];
    }
    return true;
}

AcdSource::Place AcdSource::placeOf(std::string_view piece) const {
    const std::size_t blanks = std::min(piece.find_first_not_of(kBlanks), piece.size());
    const auto position = static_cast<std::size_t>(piece.data() - text_.data()) + blanks;
    auto file = std::ranges::upper_bound(files_, position, {}, &File::start);
    if (file == files_.begin()) return {"", 1};
    --file;
    const auto lineEnds = std::count(text_.begin() + static_cast<std::ptrdiff_t>(file->start),
                                     text_.begin() + static_cast<std::ptrdiff_t>(position), '\n');
    return {file->path, static_cast<int>(lineEnds) + 1};
}
