/*
 * Decides by the user's filter file whether a message is filtered, highlighted or left alone. The
 * Reader sorts the elements for one task into four tables: by type, by message, by message with
 * argument patterns, and by message with a piece of its text. getFilterOp() asks them in this
 * order until one decides. isFiltered() does the same for a finished text, without the argument
 * patterns.
 */
#include "components/msgdispatch/filter/Port_MsgFilterImp.h"

#include <algorithm>

#include "components/msgdispatch/FileText.h"
#include "components/msgdispatch/Port_XmlErrHandler.h"
#include "components/msgdispatch/catalogue/MessageText.h"
#include "components/xml/XmlFile.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/text/UT_STR.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

constexpr char kFileMissing[] =
    "The message filter file \"%s\" is missing, therefore messages will not be filtered. To resolve this "
    "issue, please enable Message Filtering in the Plandesk Preferences Menu.\n";
constexpr char kFileCorrupt[] =
    "The message filter file \"%s\" is corrupt, therefore, messages will not be filtered. To resolve this "
    "issue, please remove the corrupt file from your project directory and recreate your filters.\n";

std::string keyOf(const std::string& application, const std::string& type, const std::string& number) {
    // The Reader fills this with the words of the file and the lookups with typeName(), so both
    // must spell a type alike for a filter to be found.
    return application + '/' + type + '/' + number;
}

std::string keyOf(const char* application, Port::MsgType type, int number) {
    return keyOf(application, typeName(type), std::to_string(number));
}

FilterOp operationOf(const XmlVisitor::Attributes& attributes) {
    const std::string word = attributes.get(u"filter_op");
    // A missing filter_op means filter. An unknown word gives None, which firstFitting() passes
    // over.
    if (word.empty() || word == "filter") return FilterOp::Filter;
    return word == "highlight" ? FilterOp::Highlight : FilterOp::None;
}

// The operation of the first filter that does something and fits. They are tried as users' files have come to
// rely on: the first one of the file, then from the last one back.
template <class Filter, class Fits>
FilterOp firstFitting(const std::unordered_map<std::string, std::vector<Filter>>& filters,
                      const std::string& key, Fits fits) {
    const auto found = filters.find(key);
    if (found == filters.end()) return FilterOp::None;
    const std::vector<Filter>& candidates = found->second;
    for (std::size_t i = 0; i < candidates.size(); ++i) {
        // With four candidates the indexes are 0, 3, 2, 1. For i = 0 the subtraction would give 4,
        // behind the last element.
        const Filter& filter = candidates[i == 0 ? 0 : candidates.size() - i];
        if (filter.operation != FilterOp::None && fits(filter)) return filter.operation;
    }
    return FilterOp::None;
}

}  // namespace

// Sorts what the file says for the task into the filter's tables.
class Port_MsgFilterImp::Reader final : public XmlVisitor {
public:
    Reader(Port_MsgFilterImp& filter, const std::string& task) : filter_(filter), task_(task) {}

    bool foundSome() const { return foundSome_; }

    void startElement(std::u16string_view name, const Attributes& attributes) override {
        if (name == u"type_filter" && isMeant(attributes)) {
            // The first entry of a type stays, later ones for it change nothing.
            filter_.types_.try_emplace(attributes.require(u"type"), operationOf(attributes));
            foundSome_ = true;
        } else if (name == u"filter" && isMeant(attributes)) {
            // For a filter that is disabled or belongs to another task this isn't reached, so
            // inFilter_ stays false and its arguments and its end are passed over too.
            startFilter(attributes);
        } else if (name == u"arg" && inFilter_ && text_.empty()) {
            // A filter with msgtxt goes by that text alone, so its arguments aren't read.
            startArgument(attributes);
        }
    }
    void endElement(std::u16string_view name) override {
        if (name == u"arg" && inArgument_) endArgument();
        if (name == u"filter" && inFilter_) endFilter();
    }
    void characters(const std::string& text) override {
        if (inArgument_) pattern_.text += text;
    }

private:
    bool isMeant(const Attributes& attributes) const {
        return attributes.require(u"task") == task_ && attributes.get(u"disabled") != "true";
    }

    void startFilter(const Attributes& attributes) {
        key_ = keyOf(attributes.require(u"file"), attributes.require(u"type"), attributes.require(u"num"));
        operation_ = operationOf(attributes);
        text_ = attributes.get(u"msgtxt");
        // One Reader serves all filters of the file, so whatever the last one left must be reset
        // here. The patterns may also have been moved away by endFilter().
        patterns_.clear();
        hasArguments_ = false;
        inFilter_ = true;
    }
    // Only at the end is it known which table the filter belongs to: msgtxt comes first, then
    // arguments, and a filter with neither applies to the message as a whole.
    void endFilter() {
        if (!text_.empty()) {
            filter_.byText_[key_].push_back({operation_, Port::toWide(text_)});
        } else if (hasArguments_) {
            // The list can be empty when none of the arguments had a text. Such a filter fits
            // whatever arguments the message has.
            filter_.byArguments_[key_].push_back({operation_, std::move(patterns_)});
        } else {
            // As with types, the first filter of a message stays.
            filter_.messages_.try_emplace(key_, operation_);
        }
        foundSome_ = true;
        inFilter_ = false;
    }

    void startArgument(const Attributes& attributes) {
        const std::string type = attributes.get(u"match_type");
        // Read without require(), because a missing index matters only for a pattern that has a
        // text. endArgument() decides that.
        index_ = attributes.get(u"index");
        pattern_ = {};
        pattern_.type = type == "wildcard" ? ArgumentPattern::Wildcard
                        : type == "regex"  ? ArgumentPattern::Regex
                                           : ArgumentPattern::Exact;
        inArgument_ = hasArguments_ = true;
    }
    void endArgument() {
        inArgument_ = false;
        // An argument without text sets no condition, yet hasArguments_ stays true and keeps the
        // filter out of the table for whole messages.
        if (pattern_.text.empty()) return;
        if (index_.empty()) throw AttributeMissing();
        pattern_.index = UT_STR::AToI(index_.c_str());
        // The text is complete only at the end of the element. Built here, the expression is ready
        // for all later comparisons.
        if (pattern_.type == ArgumentPattern::Regex) pattern_.expression.emplace(pattern_.text);
        patterns_.push_back(std::move(pattern_));
    }

    Port_MsgFilterImp& filter_;
    // Refers to the caller's string, which must outlive the Reader.
    const std::string& task_;
    bool foundSome_ = false;

    // The elements that have begun.
    bool inFilter_ = false;
    bool inArgument_ = false;
    std::string key_;
    FilterOp operation_ = FilterOp::None;
    std::string text_;
    bool hasArguments_ = false;
    std::vector<ArgumentPattern> patterns_;
    std::string index_;
    ArgumentPattern pattern_;
};

bool Port_MsgFilterImp::ArgumentPattern::fits(const MessageArguments& arguments) const {
    // Indexes count from 1: with two arguments 0 and 3 don't fit. This must come before the access
    // below.
    if (index < 1 || static_cast<std::size_t>(index) > arguments.size()) return false;
    const std::string& argument = arguments[static_cast<std::size_t>(index) - 1].text;
    if (type == Wildcard) return UT_STR::SimpleMatch(argument.c_str(), text.c_str());
    // endArgument() fills the expression for Regex only, so the type has to be checked before it
    // is used.
    return type == Regex ? expression->Covers(argument) : argument == text;
}

Port_MsgFilterImp::Port_MsgFilterImp(const std::string& task, const std::string& file) {
    try {
        // When this throws, the assignment to loaded_ at its end is skipped.
        load(task, file);
    } catch (const XmlLibraryError& failure) {
        PORT_MESSAGE("UtilitiesC").issueInternal("XML parsing error: <%s>\n", failure.what());
    }
}

void Port_MsgFilterImp::load(const std::string& task, const std::string& file) {
    const std::string schema = findInstalledFile("data/xml/Portability/filter.xsd");
    if (schema.empty()) {
        PORT_MESSAGE("UtilitiesC").issueFatal(11, "The schema for filter file is not found.\n");
    }
    const auto text = fileText(file);
    if (!text) {
        PORT_MESSAGE("UtilitiesC").issueWarning(kFileMissing, file);
        return;
    }
    Reader reader(*this, task);
    const XmlReading reading = readXml(*text, schema, reader);
    if (reading.end == XmlReading::NoXml) warnOfDamagedXml(file, reading.line);
    if (reading.end == XmlReading::AttributeMissing) {
        PORT_MESSAGE("UtilitiesC").issueWarning(kFileCorrupt, file + ':' + std::to_string(reading.line));
    }
    // Needs both a file that was read to its end and at least one enabled filter for this task.
    loaded_ = reading.end == XmlReading::Whole && reader.foundSome();
}

FilterOp Port_MsgFilterImp::getFilterOp(const char* application, const Port_Message* message,
                                        Port::MsgType type, const MessageArguments& arguments,
                                        std::optional<Port::MsgArguments> values) const {
    const auto ofType = types_.find(typeName(type));
    // None for a type decides nothing, so the more specific tables are still asked.
    if (ofType != types_.end() && ofType->second != FilterOp::None) return ofType->second;
    if (!message) return FilterOp::None;

    const std::string key = keyOf(application, type, message->getMsgNum());
    const auto ofMessage = messages_.find(key);
    // An entry here is final even when it says None: the filters by arguments and by text aren't
    // asked any more.
    if (ofMessage != messages_.end()) return ofMessage->second;

    const FilterOp byArguments = firstFitting(byArguments_, key, [&](const ArgumentFilter& filter) {
        // All patterns of a filter must fit, not just one.
        return std::ranges::all_of(filter.patterns,
                                   [&](const auto& pattern) { return pattern.fits(arguments); });
    });
    // The text can't be put together without the values, so the search ends here when they aren't
    // given.
    if (byArguments != FilterOp::None || !values) return byArguments;
    return firstFitting(byText_, key, [&](const TextFilter& filter) {
        // Puts the text together only for candidates that do something, since firstFitting()
        // checks the operation first. Messages without a text filter are spared the work.
        return messageText(message->getMsgAlias(), message, *values).find(filter.text) != std::wstring::npos;
    });
}

bool Port_MsgFilterImp::isFiltered(const char* application, int number, Port::MsgType type,
                                   const wchar_t* text) const {
    const auto ofType = types_.find(typeName(type));
    if (ofType != types_.end() && ofType->second != FilterOp::None) return true;
    // Without a text only the filters by type count, even if the message has an entry of its own.
    if (!text) return false;
    const std::string key = keyOf(application, type, number);
    if (messages_.contains(key)) return true;
    // The text is already finished here, so it is searched as it stands instead of being built
    // from the catalogue.
    return firstFitting(byText_, key, [&](const TextFilter& filter) {
               return std::wstring_view(text).find(filter.text) != std::wstring::npos;
           }) != FilterOp::None;
}
