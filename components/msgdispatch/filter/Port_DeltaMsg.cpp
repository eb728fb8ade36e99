/*
 * Tells whether the previous run already issued a message. The constructor reads that run's XML
 * log through XmlMsgHandler into a set of identities, and isNew() builds an identity for the
 * current message and looks it up. Both sides must join application, type, number and arguments in
 * the same order and spelling, or known messages would come out as new.
 */
#include "components/msgdispatch/filter/Port_DeltaMsg.h"

#include "components/msgdispatch/FileText.h"
#include "components/msgdispatch/Port_XmlErrHandler.h"
#include "components/msgdispatch/catalogue/MessageMarkers.h"
#include "components/msgdispatch/log/XmlMessageLog.h"
#include "components/msgdispatch/log/XmlText.h"
#include "components/xml/XmlFile.h"
#include "foundation/portability/files/Port_File.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portstd/Port_WideText.h"

namespace {

constexpr char kFileNotReadable[] =
    "The message data file \"%s\" is not readable, therefore all messages will be marked as new. To resolve "
    "this issue, please modify the file permission settings of the message data file.\n";

// What tells messages apart: where they come from and the arguments that their text shows.
class Identity {
public:
    Identity() = default;
    Identity(const std::string& application, const std::string& type, const std::string& number)
        : text_(application + '\0' + type + '\0' + number) {}
    // The zero character keeps the arguments "a" and "bc" apart from "ab" and "c". An empty
    // argument still adds one, so it counts too.
    void add(const std::string& argument) { text_ += '\0' + argument; }
    const std::string& text() const { return text_; }

private:
    std::string text_;
};

}  // namespace

namespace Port {

// Collects the messages of a log.
class XmlMsgHandler final : public XmlVisitor {
public:
    explicit XmlMsgHandler(std::unordered_set<std::string>& messages) : messages_(messages) {}

    void startElement(std::u16string_view name, const Attributes& attributes) override {
        if (name == u"msg") {
            message_ = Identity(attributes.require(u"file"), attributes.require(u"type"),
                                attributes.require(u"num"));
        }
        inArgument_ = name == u"arg";
    }
    // Arguments join the identity in the order of their elements, and it goes into the set only at
    // the end of its msg, when it is complete.
    void endElement(std::u16string_view name) override {
        if (name == u"msg") messages_.insert(message_.text());
        if (name == u"arg") message_.add(argument_);
        argument_.clear();
        inArgument_ = false;
    }
    void characters(const std::string& text) override {
        // Appends, since a parser may deliver one text in several pieces.
        if (inArgument_) argument_ += text;
    }

private:
    std::unordered_set<std::string>& messages_;
    Identity message_;
    std::string argument_;
    bool inArgument_ = false;
};

}  // namespace Port

Port_DeltaMsg::Port_DeltaMsg(const char* path) {
    if (Port::File::canread(path)) {
        try {
            load(path);
        } catch (const XmlLibraryError&) {
            PORT_MESSAGE("UtilitiesC").issueWarning("XML message file is missing or corrupted\n");
        }
    } else if (Port::File::isfile(path)) {
        PORT_MESSAGE("UtilitiesC").issueWarning(kFileNotReadable, path);
    }
}

void Port_DeltaMsg::load(const std::string& path) {
    const std::string schema = findInstalledFile("data/xml/Portability/xmlmsg.xsd");
    if (schema.empty()) {
        PORT_MESSAGE("UtilitiesC").issueFatal(99, "The schema for filter file is not found.\n");
    }
    auto text = fileText(path);
    // An empty log is no damage, it just has no messages to compare with.
    if (!text || text->empty()) return;
    Port::XmlMsgHandler handler(messages_);
    const XmlReading reading = readXml(XmlMessageLog::wholePart(std::move(*text)), schema, handler);
    if (reading.end == XmlReading::NoXml) warnOfDamagedXml(path, reading.line);
    // Damaged XML keeps the messages that were collected up to that place. A missing attribute
    // discards them all, and with an empty set isNew() answers true for every message.
    if (reading.end != XmlReading::AttributeMissing) return;
    messages_.clear();
    PORT_MESSAGE("UtilitiesC")
        .issueWarning("The message file \"%s\" is corrupt, therefore all messages will be marked as new.\n",
                      path + ':' + std::to_string(reading.line));
}

bool Port_DeltaMsg::isNew(const char* application, const Port_Message* message, Port::MsgType type,
                          const MessageArguments& arguments) const {
    if (!message || messages_.empty()) return true;
    Identity identity(application, typeName(type), std::to_string(message->getMsgNum()));
    MessageMarkers markers(message->getMsgText());
    while (markers.next()) {
        // Markers of other kinds carry 0, which isArgumentOf() refuses, so a !%N! adds nothing.
        const std::size_t number = markers.marker().argument;
        if (!markers.marker().isArgumentOf(arguments.size())) continue;
        // The order is that of the markers: "!%2! von !%1!" with a.txt and 12 adds 12, then a.txt.
        // An argument shown twice is added twice, and one that the text doesn't show makes no
        // difference.
        identity.add(Port::toUtf8(xmlText(Port::toWide(arguments[number - 1].text))));
    }
    return !messages_.contains(identity.text());
}
