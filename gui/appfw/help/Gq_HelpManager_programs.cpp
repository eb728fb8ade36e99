// Finding and starting the PDF reader and the web browser.
#include <QDir>
#include <QFileInfo>

#include "foundation/portability/files/Port_Version.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/help/detail/OutsidePrograms.h"
#include "gui/appfw/settings/detail/SettingsFile.h"
#include "gui/dialogs/Gq_MessageBox.h"

namespace {

constexpr char kReaderKey[] = "PDFViewer";
constexpr char kBrowserKey[] = "Browser";

// The braced list is built before this is called, so a caller's sources are all asked, left to
// right, even when the first has an answer. The order of the list is the order of preference.
QString firstOf(std::initializer_list<QString> commands) {
    const auto* const found = std::ranges::find_if_not(commands, &QString::isEmpty);
    return found == commands.end() ? QString() : *found;
}

}  // namespace

// An earlier source wins: with an empty setting and no command from the installation, an xdg-open
// found on PATH is taken before evince. Whether the command starts is not tested here.
QString Gq_HelpManager::getPDFViewer() {
    return firstOf({getPDFViewerFromRegistry(), getPDFViewerFromInstallation(),
                    getPDFViewerFromExtensionAssociation(), getPDFViewerFromComputer()});
}

QString Gq_HelpManager::getPDFViewerFromRegistry() { return gui::toolkitSettings().readEntry(kReaderKey); }

QString Gq_HelpManager::getPDFViewerFromInstallation() {
    // Without the trim, a value of mere blanks would count as a command and keep firstOf from
    // going on to the next source.
    return Gq_String::convert(Port::Version::getValue("pdfViewer").Trim(" \t"));
}

QString Gq_HelpManager::getPDFViewerFromExtensionAssociation() { return gui::firstInstalled({"xdg-open"}); }

QString Gq_HelpManager::getPDFViewerFromComputer() {
    return gui::firstInstalled({"evince", "okular", "xpdf"});
}

void Gq_HelpManager::writePDFViewerToRegistry(const QString& command) {
    gui::toolkitSettings().writeEntry(kReaderKey, command);
}

bool Gq_HelpManager::runPDFReader(const char* path) {
    // Readers take a file, not a place in it.
    const QString document = gui::withoutAnchor(QDir::current().absoluteFilePath(gui::toQString(path)));
    // With no reader at all commandFor gives an empty list, which startProgram refuses, so a
    // missing reader and one that fails to start end in the same message.
    if (gui::startProgram(gui::commandFor(getPDFViewer(), document))) return true;
    Gq_MessageBox::warning(tr("Could not find a PDF reader."));
    return false;
}

QString Gq_HelpManager::getWebBrowser() {
    return firstOf({getWebBrowserFromRegistry(), getWebBrowserFromInstallation(),
                    getWebBrowserFromExtensionAssociation(), getWebBrowserFromComputer()});
}

QString Gq_HelpManager::getWebBrowserFromRegistry() { return gui::toolkitSettings().readEntry(kBrowserKey); }

QString Gq_HelpManager::getWebBrowserFromExtensionAssociation() { return gui::firstInstalled({"xdg-open"}); }

QString Gq_HelpManager::getWebBrowserFromComputer() {
    return gui::firstInstalled({"sensible-browser", "x-www-browser"});
}

void Gq_HelpManager::writeWebBrowserToRegistry(const QString& command) {
    gui::toolkitSettings().writeEntry(kBrowserKey, command);
}

bool Gq_HelpManager::runWebBrowser(const char* url) {
    // Line breaks go first, so that the test for '-' below sees the character that would really
    // lead the argument: "\n--x" is refused like "--x".
    const QString address = gui::toQString(url).remove('\n');
    const QString failed = tr("Failed to launch Web Browser for URL %1.\n").arg(address);
    if (address.isEmpty() || address.startsWith('-')) {  // the browser would take it for an option
        Gq_MessageBox::warning(gui::shownAsText(failed));
        return false;
    }

    // One row for each source, in the order of trying. An empty text means that this outcome adds
    // nothing to the report.
    const struct {
        QString command;
        QString whenMissing;
        QString whenFailed;
    } browsers[] = {
        {getWebBrowserFromRegistry(), {}, tr("%1: failed.\n")},
        {getWebBrowserFromExtensionAssociation(),
         tr("System default browser not set. Trying another browser.\n"),
         tr("%1 : System default browser failed. Trying another browser.\n")},
        {getWebBrowserFromComputer(), {}, {}},
    };
    QString report;
    for (const auto& [command, whenMissing, whenFailed] : browsers) {
        const QStringList arguments = gui::commandFor(command, address);
        // The first program that starts ends the search, and the report gathered so far is dropped
        // unseen.
        if (gui::startProgram(arguments)) return true;
        if (command.isEmpty()) {
            report += whenMissing;
        } else if (!whenFailed.isEmpty()) {
            // The list is empty when the command has no usable program, such as one of blanks
            // alone; then the bare command is shown. The filled text is only appended, so a "%1"
            // in the address stays as it is: "gone --new" with "u:%1" gives "gone --new u:%1:
            // failed."
            report += whenFailed.arg(arguments.isEmpty() ? command : arguments.join(' '));
        }
    }
    Gq_MessageBox::warning(
        gui::shownAsText(report + failed + tr("Please install a web browser as system default browser.\n")));
    return false;
}

bool Gq_HelpManager::openWebBrowser(const char* url) {
    const auto service = gui::hostService<Gq_IWebBrowserService>();
    // A registered service takes the place of the outside browser. Its openUrl gives no result, so
    // true below means that the address was handed over, not that a page was shown.
    if (!service) return runWebBrowser(url);
    service->openUrl(url, url);
    return true;
}
