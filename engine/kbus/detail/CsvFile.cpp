/*
 * Reads comma-separated files whose first line is a header. readCsvFile loads the whole file, cuts
 * it into lines, and passes each line after the header through isGood to the caller's parser,
 * stopping at the first bad one. Lines handed to the parser point into the loaded text, so they
 * last only for that call.
 */
#include "engine/kbus/detail/CsvFile.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "engine/kbus/detail/Abort.h"
#include "engine/util/Pel_Util.h"
#include "platform/files/FileContent.h"

namespace PelRT {
namespace {

constexpr std::uint64_t kLargestFile = 100'000'000;

// Gives at least one piece, even for an empty text, and keeps empty ones: "a,,b," makes "a", "",
// "b", "". At the last piece begin passes the size, which ends the loop.
std::vector<std::string> split(std::string_view text, char separator) {
    std::vector<std::string> pieces;
    for (std::size_t begin = 0; begin <= text.size();) {
        const std::size_t end = std::min(text.find(separator, begin), text.size());
        pieces.emplace_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return pieces;
}

bool isGood(std::uint32_t session, const CsvLine& line,
            const std::function<bool(const CsvLine&)>& parseLine) {
    try {
        // Whoever gets a name with one would see it end there.
        if (line.text.find('\0') != line.text.npos) throw std::logic_error("A line can't hold a zero byte");
        return parseLine(line);
    } catch (const std::logic_error& reason) {
        PelJtag_session_sendMessage(session, PEL_MSG_ERROR, reason.what());
        return false;
    }
}

}  // namespace

std::optional<std::vector<std::string>> linesOfFile(const std::string& fileName) {
    std::optional<std::string> content = platform::fileContent(fileName, kLargestFile);
    if (!content) return std::nullopt;
    // Otherwise the final line end would leave an empty last line for the parser.
    if (content->ends_with('\n')) content->pop_back();
    std::vector<std::string> lines = split(*content, '\n');
    for (std::string& line : lines) Pel_Util::stripEndingCR(line);
    return lines;
}

Fields fieldsOf(std::string_view line) { return split(line, ','); }

std::int32_t leadingInteger(const std::string& text, int base) {
    const std::int64_t value = std::strtoll(text.c_str(), nullptr, base);
    // Out-of-range values stick at the limit: 3000000000 becomes 2147483647.
    return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, INT32_MIN, INT32_MAX));
}

std::string readCsvFile(std::uint32_t session, const std::string& fileName, const CsvFormat& format,
                        const std::function<bool(const CsvLine&)>& parseLine) {
    const auto lines = linesOfFile(fileName);
    if (!lines) {
        const std::string message = format.cannotOpen + fileName;
        PelJtag_session_sendMessage(session, PEL_MSG_ERROR, message.c_str());
        throw std::logic_error(message);
    }
    for (std::uint32_t number = 2; number <= lines->size(); ++number) {
        const std::string& text = (*lines)[number - 1];
        CsvLine line{number, text, fieldsOf(text)};
        Pel_Util::unQuote(line.fields);
        if (isGood(session, line, parseLine)) continue;
        const std::string place = fileName + " line:" + std::to_string(number);
        // The session gets this after the reason that isGood sent, if there was one.
        abortCall(session, "Unable to parse file: " + place + ": " + text + format.lineEnd, PEL_MSG_WARNING);
    }
    // There is always a front, because split never answers an empty list.
    return lines->front();
}

}  // namespace PelRT
