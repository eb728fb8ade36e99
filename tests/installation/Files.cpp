/*
 * Goes through an installation and judges each file by its extension. checkFiles walks the
 * folders, and checkFile finds the row of the extension in kKinds, which says whether the file
 * must be whole text and which function looks at its content. Those functions mostly let the
 * program's own readers, or the shell and Tcl, try the file. Libraries and .pc files are passed
 * over, while an extension without a row is a finding.
 */
#include "tests/installation/Files.h"

#include <algorithm>
#include <cstdio>
#include <iterator>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>

#include "components/xml/XmlFile.h"
#include "engine/kbus/parameters/PelKbus_DefaultParamReader.h"
#include "engine/kbus/registers/PelKbus_RegisterHandler.h"
#include "engine/kbus/slaves/PelKbus_DirectoryReader.h"
#include "foundation/portability/files/Port_PathList.h"
#include "foundation/portability/files/Port_Version.h"
#include "foundation/portability/messages/Port_MsgDispatcher.h"
#include "foundation/portability/streams/Port_Compress.h"
#include "foundation/streams/chain_builders.h"
#include "foundation/streams/key_file.h"
#include "platform/files/FileContent.h"
#include "tests/installation/Findings.h"
#include "tools/bitstream/prom/Bs_UserTemplate.h"
#include "utilities/staticreaders/StaticAcdRead.h"

namespace {

using std::filesystem::path;

// A file whose content can't be had counts as empty, and an empty text fails isWholeText because
// it has no line end.
std::string textOf(const path& file) { return platform::fileContent(file, 1 << 20).value_or(""); }

// Most readers don't notice what is missing at the end, or broken in a comment.
bool isWholeText(const path& file) {
    const std::string text = textOf(file);
    // The character is taken as unsigned, so bytes from 0x80 on pass; as signed ones they would be
    // less than a space. A carriage return is refused.
    return text.ends_with('\n') &&
           std::ranges::none_of(text, [](unsigned char c) { return c < ' ' && c != '\n' && c != '\t'; });
}

bool isKeyedFile(const path& file) {
    return StaticAcdRead(file.c_str(), nullptr, nullptr, false, false, false).getnumkeys() > 0;
}

// The dispatcher warns of a damaged one.
bool isCatalogue(const path& file) {
    // Loading can succeed and still warn, so the count is taken before and after: from 2 to 3
    // means damaged.
    const int warnings = Port_MsgDispatcher::getWarnCount(true);
    return Port_MsgDispatcher::loadMsgs(file.stem().c_str()) &&
           Port_MsgDispatcher::getWarnCount(true) == warnings;
}

bool isReleaseList(const path& file) {
    Port::Version::String major, minor, patch;
    // The order matters: getValue names no file and relies on the call before it having read this
    // one.
    return !Port::Version::getValueInstall("product", file.c_str()).empty() &&
           Port::Version::splitVersion(Port::Version::getValue("version").c_str(), major, minor, patch);
}

std::string outputOf(const std::string& command) {
    std::FILE* const pipe = ::popen(command.c_str(), "r");
    std::string output;
    // An int holds EOF apart from the byte 0xFF, which a char might not.
    for (int c; (c = std::fgetc(pipe)) != EOF;) output += static_cast<char>(c);
    ::pclose(pipe);
    return output;
}

bool isSettings(const path& file) {
    // The variable is unset first, so that its value can come from the script alone. Bash gets the
    // file as $0, sources it and prints what it has set, which must be the folder of the script;
    // the line end is from echo.
    return outputOf("unset DORVEL; bash -c '. \"$0\"; echo \"$DORVEL\"' '" + file.string() + '\'') ==
           absolute(file).parent_path().string() + '\n';
}

// Explains the switches of the program, which names them in a line "Usage: tool [-a <b>]".
bool isHelp(const path& file) {
    // The help file is matched with the program of the same name in the last folder of the path
    // list.
    const path programs = std::string(*Port::DorvelPath::GetInstance().last()) + "/bin/linux64";
    const std::string usage = outputOf('\'' + (programs / file.stem()).string() + "' -help | grep ^Usage:");
    const std::string text = textOf(file);
    std::size_t found = usage.find("[-");
    // Without any switch the program gave no usable answer, which must not pass as a complete help
    // text.
    if (found == usage.npos) return false;
    for (; found != usage.npos; found = usage.find("[-", found + 1)) {
        // A switch ends at a space or a bracket: "[-a <b>]" gives "-a" and "[-v]" gives "-v". The
        // help must have it at the start of a line, after two spaces and before one, so that "-a"
        // is not found in "-all".
        const std::size_t begin = found + 1, end = usage.find_first_of(" ]", begin);
        if (text.find("\n  " + usage.substr(begin, end - begin) + ' ') == text.npos) return false;
    }
    return true;
}

// A layout for PROM files that explains every keyword, of which this one is the last.
bool isPromLayout(const path& file) {
    return Bs_UserTemplate().parse_template(file.c_str()) == 0 &&
           textOf(file).find("\nshift_out_first") != std::string::npos;
}

bool isSchema(const path& file) {
    struct Root final : XmlVisitor {
        void startElement(std::u16string_view name, const Attributes&) override {
            // The first element to start is the root; later ones find the name filled and leave
            // it.
            if (root.empty()) root = name;
        }
        void endElement(std::u16string_view) override {}
        void characters(const std::string&) override {}
        std::u16string root;
    } schema;
    // The root is compared after the reading that fills it in, an order that && guarantees.
    return readXml(textOf(file), "", schema).end == XmlReading::Whole && schema.root == u"schema";
}

// The plain text of a protected container or a compressed record.
std::string opened(const path& file) {
    namespace io = ksl::iostreams;
    io::filtering_stream<io::input> stream(file.c_str(), io::dp_autodetect(std::ios::in));
    const std::string text{std::istreambuf_iterator<char>(stream), {}};
    const auto* const record = reinterpret_cast<const unsigned char*>(text.data());
    // The length is tested first, because a shorter text has no full header to look at. What is no
    // record is the plain text already.
    if (text.size() < Port_Compress::GetNumHeaderBytes() || !Port_Compress::IsDorvelZipFormat(record))
        return text;
    std::string plain(Port_Compress::GetNumUnCompressedBytes(record), '\0');
    // The buffer has the size that the header promises and is then cut to what was really
    // unpacked.
    plain.resize(Port_Compress().UnCompress(reinterpret_cast<unsigned char*>(plain.data()), plain.size(),
                                            record, text.size()));
    return plain;
}

// What was written with the keys once must be readable for ever.
bool isKeyFile(const path&) try {
    const std::filesystem::directory_iterator files(PROTECTED_FILES);
    // The keys are judged by their use: each sample in the folder must open to this one sentence.
    return std::all_of(begin(files), end(files),
                       [](const auto& file) { return opened(file.path()) == "Made to be read for ever.\n"; });
} catch (const ksl::iostreams::key_error& error) {
    // Reports the reason and returns false, so checkFile adds its own finding that names the file.
    return check(false, error.what());
}

// The directory of the slave bus knows the plain slave; the other files print as they are written.
bool isSlaveFile(const path& file) try {
    constexpr std::uint32_t kNoSession = 0;
    const std::string name = file.stem();
    std::ostringstream printed;
    // The ending of the name chooses the reader: "x_registers.csv" is read as registers,
    // "x_parameters.csv" as parameters, any other as a directory.
    if (name.ends_with("_registers")) {
        PelRT::PelKbus_RegisterHandler::readAndPrint(kNoSession, file, printed);
    } else if (name.ends_with("_parameters")) {
        PelRT::PelKbus_DefaultParamReader::readAndPrint(file, printed);
    } else {
        PelRT::TextMap entry;
        return PelRT::PelKbus_DirectoryReader::getEntry(kNoSession, file, 0, 1, entry);
    }
    // Comparing the print with the file also finds what a reader skipped silently.
    return printed.str() == textOf(file);
} catch (const std::logic_error&) {
    return false;
}

bool isTclScript(const path& file) {
    // Tcl reads the script as text and tells whether its braces, quotes and brackets are closed,
    // without running it. The file name travels in the environment, so Tcl doesn't interpret it.
    return outputOf("echo 'puts [info complete [read [open $env(FILE)]]]' | FILE='" + file.string() +
                    "' tclsh8.6") == "1\n";
}

bool isXpm(const path& file) {
    const std::string text = textOf(file);
    return text.starts_with("/* XPM */\n") && text.ends_with("};\n");
}

bool isPng(const path& file) {
    const std::string bytes = textOf(file);
    // The end is compared as well, since a picture that was cut short still has its right
    // beginning.
    return bytes.starts_with("\x89PNG") && bytes.ends_with("IEND\xAE\x42\x60\x82");
}

constexpr struct {
    std::string_view extension;
    // Makes checkFile ask isWholeText before isGood.
    bool isText;
    bool (*isGood)(const path&);  // null for those that are looked at with their device or plug-in
} kKinds[] = {
    {".acd", true, isKeyedFile},   {".bsd", true, nullptr},     {".keys", true, isKeyFile},
    {".lst", true, nullptr},       {".msg", true, isCatalogue}, {".nph", false, nullptr},
    {".pkg", false, nullptr},      {".sh", true, isSettings},   {".spd", false, nullptr},
    {".txt", true, isReleaseList}, {".usg", true, isHelp},      {".xml", true, nullptr},
    {".xsd", true, isSchema},      {".tcl", true, isTclScript}, {".csv", true, isSlaveFile},
    {".pft", true, isPromLayout},  {".xpm", true, isXpm},       {".png", false, isPng},
};

void checkFile(const path& file) {
    for (const auto& [extension, isText, isGood] : kKinds) {
        if (file.extension() != extension) continue;
        // The text test comes first, so isGood doesn't see a text that is cut off. A ".bsd" file
        // needs to pass that test alone, and a ".nph" file just has to be of a known kind.
        check((!isText || isWholeText(file)) && (!isGood || isGood(file)), file.string() + " is damaged");
        return;
    }
    // A new kind of file therefore needs a row in kKinds before it can be installed without a
    // finding.
    check(false, file.string() + " is of no kind that this program knows");
}

bool isNoData(const path& folder) { return folder == "bin" || folder == "include" || folder == "share"; }

}  // namespace

void checkFiles(const path& installation) {
    std::filesystem::recursive_directory_iterator files(installation);
    for (; files != end(files); ++files) {
        const path name = files->path().filename();
        // Applies to the top level alone; a folder "bin" further down is entered. It must be said
        // before the iterator moves on, as that is when it would go into the folder.
        if (files.depth() == 0 && isNoData(name)) files.disable_recursion_pending();
        if (files->is_regular_file() && name.extension() != ".so" && name.extension() != ".pc")
            checkFile(files->path());
    }
}
