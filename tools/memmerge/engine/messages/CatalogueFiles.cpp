#include "tools/memmerge/engine/messages/CatalogueFiles.h"

#include <string_view>

#include "tools/memmerge/engine/files/FileNames.h"
#include "tools/memmerge/engine/files/Files.h"
#include "tools/memmerge/engine/messages/Catalogue.h"

namespace memmerge {
namespace {

std::string onOneLine(std::string_view text) {
    std::string line;
    for (const char c : text) line += c == '\n' ? std::string_view("\\n") : std::string_view(&c, 1);
    return line;
}

// "%s and %08lX" becomes "!%1! and !%2!".
std::string withNumberedArguments(const std::string& text) {
    std::string numbered;
    Port::FormatScanner<char> format(text.c_str());
    for (int ordinal = 1; format.next(); ++ordinal) {
        numbered += format.text();
        numbered += Port::formatted("!%c%ld!", '%', ordinal);
    }
    return numbered += format.text();
}

}  // namespace

void writeMessageFile(const std::string& name) {
    OutputFile file(composeFileName(name, "msg"));
    // In pieces, so that no version control expands the keyword here.
    file.write("#\n# Message file for tools/memmerge/BlockweaveUtil\n#\n# $");
    file.write("Id: $\n#\n");
    for (const MessageDef& entry : messageCatalogue().subspan(1)) {
        const char* const marker = entry.number == Message::Verbatim ? "#" : "";  // nothing to translate
        const std::string text = onOneLine(entry.text);
        file.print("%s%ld\n%s%s\n", marker, entry.number, marker, text);
        file.print("%s%s\n%s;;\n", marker, withNumberedArguments(text), marker);
    }
    file.close();
}

void writeMessageSourceFile(const std::string& name) {
    OutputFile file(composeFileName(name, "c"));
    file.write("//\n// Auto generated file so that DMSG can find Memweave's messages.\n//\n");
    for (const MessageDef& entry : messageCatalogue().subspan(1)) {
        file.print("\nPort_LocError( \"%s\" );\n", onOneLine(entry.text));
    }
    file.close();
}

}  // namespace memmerge
