#include "components/msgdispatch/catalogue/MessageText.h"
#include "components/msgdispatch/catalogue/Port_SsInfo.h"
#include "components/msgdispatch/filter/Port_DeltaMsg.h"
#include "components/msgdispatch/filter/Port_MsgFilterImp.h"
#include "components/msgdispatch/log/MessageElement.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "tests/fuzz/formats.h"

namespace {

constexpr Port::MsgOrigin kOrigin{"Pel", "Source.cpp", 7, "12.1"};
const Port_Message kMessage(7, "%s %d", L"!%2! !%1!");
const std::initializer_list<Port::FormatArgument> kArguments{"a.txt", 12};

}  // namespace

std::vector<std::string> messageCatalogueSeeds() {
    return {
        "MSG_BY_NUM\n# Test\n7\n%s %-*d\\n\n!%2! von !%1! !%%!\\t\n"
        "HTML(,\"[!%T!]\\n\",)=!%1!!%M!\nXML=<m n=\"!%N!\">!%Q!</m>\n;;\n\n8\n%5.3f%%\n!%1!\n;;\n"};
}

void readMessageCatalogue(std::string_view bytes, const char*) {
    Port_SsInfo catalogue;
    int badLine = 0;
    catalogue.read(bytes, badLine);
    for (const int number : {7, 8}) {
        const Port_Message* const message = catalogue.findByNumber(number);
        if (!message) continue;
        const char* const format = message->getMsgAlias();
        messageText(format, message, kArguments);
        messageElement({Port::MsgType::Error, kOrigin, number}, format, message,
                       Port::printArguments(format, kArguments));
        for (const char* use : {"HTML", "XML"}) subClassText(use, Port::MsgType::Error, *message, kArguments);
    }
}

std::vector<std::string> messageFilterSeeds() {
    return {
        "<filters><type_filter task='t' type='info'/>"
        "<filter task='t' file='Pel' type='error' num='7' filter_op='highlight' disabled='true'/>"
        "<filter task='t' file='Pel' type='error' num='7' msgtxt='a'/>"
        "<filter task='t' file='Pel' type='error' num='7'><arg index='1' match_type='regex'>(a|b)*.t+</arg>"
        "<arg index='2' match_type='wildcard'>1?\\*</arg></filter></filters>"};
}

void readMessageFilter(std::string_view, const char* path) {
    Port_MsgDispatcher::disable();
    const Port_MsgFilterImp filter("t", path);
    filter.getFilterOp("Pel", &kMessage, Port::MsgType::Error, Port::printArguments("%s %d", kArguments),
                       kArguments);
    filter.isFiltered("Pel", 7, Port::MsgType::Error, L"a");
}

std::vector<std::string> messageLogSeeds() {
    return {
        "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<messages>\n"
        "<msg type=\"error\" file=\"Pel\" num=\"7\" delta=\"new\" ><arg fmt=\"%d\" index=\"2\">12</arg> "
        "&lt;&#13; "
        "<arg fmt=\"%s\" index=\"1\">a.txt</arg></msg>\n\n</messages>\n"};
}

void readMessageLog(std::string_view, const char* path) {
    Port_MsgDispatcher::disable();
    const Port_DeltaMsg log(path);
    log.isNew("Pel", &kMessage, Port::MsgType::Error, Port::printArguments("%s %d", kArguments));
}
