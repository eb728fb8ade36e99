/*
 * Shows the toolkit's dialogs one by one for a gallery. Each sample is a function that gets the
 * gallery window, in most cases runs one modal dialog, and returns a short text about the user's
 * answer, or an empty one if there is nothing to tell. The table at the end joins these functions
 * to their command names and menu texts, and dialogSamples hands it out. The dialogs are built
 * anew on each call, so what lasts between calls lies in the settings and the editor.
 */
#include "examples/widget_gallery/DialogSamples.h"

#include <QRegularExpression>
#include <algorithm>
#include <chrono>
#include <thread>

#include "examples/widget_gallery/Gallery.h"
#include "examples/widget_gallery/WidgetPages.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "gui/appfw/basics/Gq_InvokeInGuiThread.h"
#include "gui/dialogs/Gq_DontShowMeAgainDialog.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/Gq_NewDialog.h"
#include "gui/dialogs/Gq_QueryDialog.h"
#include "gui/dialogs/Gq_SaveModifiedFilesDialog.h"
#include "gui/dialogs/find/Gq_FindReplaceDialog.h"
#include "gui/dialogs/progress/Gq_ProgressDialog.h"

namespace {

constexpr char kCancelled[] = "Cancelled";

QString about(GalleryWindow&) {
    Gq_Application::getInstance()->showAboutDialog();
    return {};
}

QString information(GalleryWindow&) {
    Gq_MessageBox::information("The device is <b>configured</b>.");
    return "Noted";
}

QString question(GalleryWindow&) {
    const int answer =
        Gq_MessageBox::question("Read the device back now?", QMessageBox::Yes | QMessageBox::Default,
                                QMessageBox::No | QMessageBox::Escape);
    return answer == QMessageBox::Yes ? "Yes" : "No";
}

QString warning(GalleryWindow&) {
    const QStringList texts{"Wait", "Take It Over", "Cancel"};
    // The answer is used as an index into the texts, so 1 gives Take It Over. For an index outside
    // the list, value returns an empty text, where operator[] would not be allowed.
    return texts.value(
        Gq_MessageBox::warning("Another program is using the cable.", texts[0], texts[1], texts[2], 0, 2));
}

QString critical(GalleryWindow&) {
    const int answer =
        Gq_MessageBox::critical("No device answers on the chain.", QMessageBox::Retry, QMessageBox::Cancel);
    return answer == QMessageBox::Retry ? "Retry" : kCancelled;
}

QString notice(GalleryWindow& window) {
    Gq_DontShowMeAgainDialog dialog(
        "SlowCable", "Slow Cable",
        "This cable runs at 750 kHz, so a large device takes some minutes to configure.", &window);
    // Once the user has turned the notice off, showMeAgain is false, and the dialog is built but
    // not shown.
    if (dialog.showMeAgain()) return dialog.exec() == QDialog::Accepted ? "Noted" : kCancelled;
    return "You have turned this notice off. Dialogs, Show the Notice Again brings it back.";
}

QString forgetNotice(GalleryWindow& window) {
    // The name must be the one that notice gives to its dialog, or another entry is removed and
    // the notice stays off.
    window.getSettings()->removeEntry(Gq_DontShowMeAgainDialog::buildRegistryKey("SlowCable"));
    return notice(window);
}

QString askForText(GalleryWindow& window) {
    Gq_QueryDialog dialog(Gq_QueryDialog::LineEdit, &window);
    dialog.setTopLabelText("On which machine does the debug server run?");
    dialog.setLeftLabelText("&Host:");
    dialog.setAnswer("localhost");
    return dialog.exec() == QDialog::Accepted ? "Host " + dialog.getAnswer() : kCancelled;
}

QString askForChoice(GalleryWindow& window) {
    Gq_QueryDialog dialog(Gq_QueryDialog::ComboBox, &window);
    dialog.setTopLabelText("How fast shall the cable run?");
    dialog.setLeftLabelText("&Clock:");
    dialog.setPossibleAnswers({"750 kHz", "3 MHz", "6 MHz", "12 MHz"});
    dialog.setAnswer("6 MHz");
    return dialog.exec() == QDialog::Accepted ? "Clock " + dialog.getAnswer() : kCancelled;
}

QString askFromList(GalleryWindow& window) {
    Gq_QueryListDialog dialog(Gq_QueryListDialog::ListBox, &window);
    dialog.setTopLabelText("Which &signals shall be shown?");
    dialog.setSelectionMode(Gq_QueryListDialog::ExtendedSelection);
    dialog.addItems({"clock", "reset", "address", "data", "write_enable"});
    return dialog.exec() == QDialog::Accepted ? "Signals: " + dialog.getSelectedTexts().join(", ")
                                              : kCancelled;
}

QString askForNewFile(GalleryWindow& window) {
    Gq_NewDialog dialog(&window);
    dialog.addItems({"Project", "Memory map", "Tcl script"});
    return dialog.exec() == QDialog::Accepted ? "New " + dialog.getSelectedText() : kCancelled;
}

QString askWhatToSave(GalleryWindow& window) {
    Gq_SaveModifiedFilesDialog dialog(&window);
    dialog.addItems({"counter.map", "configure.tcl", "notes.txt"});
    return dialog.exec() == QDialog::Accepted ? "To be saved: " + dialog.getCheckedTexts().join(", ")
                                              : kCancelled;
}

// Carries out in the editor what a find dialog asks for.
class Search {
public:
    Search(Gq_FindReplaceDialog& dialog, QPlainTextEdit& editor) : dialog_(dialog), editor_(editor) {}

    void findNext() {
        dialog_.statusMessage(
            findAround(editor_, dialog_.getFindString(), flags(), dialog_.isFindPatternRegexpr()));
    }

    // What is selected may be the user's own choice, and nothing that was found.
    void replace() {
        // Replaces the selection only if it is exactly one of the places that a new search finds.
        // In the text "a cat", looking for "cat", the selection from 2 to 5 is replaced, but one
        // from 0 to 5 is not. Either way the search then moves on, so a first click may just find.
        const QTextCursor selected = editor_.textCursor();
        const auto isSelected = [&](const QTextCursor& place) {
            return place.selectionStart() == selected.selectionStart() &&
                   place.selectionEnd() == selected.selectionEnd();
        };
        if (std::ranges::any_of(allPlaces(), isSelected))
            editor_.insertPlainText(dialog_.getReplacementString());
        findNext();
    }

    void replaceAll() {
        // All places are found before the first insertion, so replacing "a" by "aa" ends after one
        // round. Qt's cursors move along with changes before them, so the later places stay right.
        // The replacement goes in as typed, also for a regular expression.
        QList<QTextCursor> places = allPlaces();
        QTextCursor oneStep(editor_.document());  // for the user who takes it back
        oneStep.beginEditBlock();
        for (QTextCursor& place : places) place.insertText(dialog_.getReplacementString());
        oneStep.endEditBlock();
        dialog_.statusMessage(QString("Places replaced: %1").arg(places.size()));
    }

    void markAll() {
        // Extra selections are only painted over the text, so neither the document nor its undo
        // history changes. Each call replaces the earlier marks, and finding nothing removes them.
        // Both colours are set, so that the marks stay readable in a dark theme as well.
        QTextCharFormat marked;
        marked.setBackground(Qt::yellow);
        marked.setForeground(Qt::black);
        QList<QTextEdit::ExtraSelection> marks;
        for (const QTextCursor& place : allPlaces()) marks.append({place, marked});
        editor_.setExtraSelections(marks);
        dialog_.statusMessage(QString("Places marked: %1").arg(marks.size()));
    }

private:
    QTextDocument::FindFlags flags() const {
        return QTextDocument::FindFlags()
            .setFlag(QTextDocument::FindBackward, dialog_.isFindUpDirection())
            .setFlag(QTextDocument::FindCaseSensitively, dialog_.isFindMatchCase())
            .setFlag(QTextDocument::FindWholeWords, dialog_.isFindMatchWholeWords());
    }

    QList<QTextCursor> allPlaces() const {
        const QString text = dialog_.getFindString();
        // One kind of search serves both cases: escaping keeps a plain "a.b" from matching "axb".
        const QRegularExpression pattern(dialog_.isFindPatternRegexpr() ? text
                                                                        : QRegularExpression::escape(text));
        // The walk begins at the start of the document, where a backward search would have nothing
        // before it.
        const auto forwards = flags().setFlag(QTextDocument::FindBackward, false);
        QList<QTextCursor> places;
        // Each search goes on behind the last match, so "aa" is found twice in "aaaa". Without a
        // further match find returns a null cursor, which has no selection. An empty match, as
        // "x*" can give, has none either and ends the loop, which would otherwise stay at that
        // place.
        for (QTextCursor place(editor_.document());
             (place = editor_.document()->find(pattern, place, forwards)).hasSelection();)
            places << place;
        return places;
    }

    Gq_FindReplaceDialog& dialog_;
    QPlainTextEdit& editor_;
};

// The table of samples takes plain functions of the window alone, so the mode is a template
// argument, and each mode makes a function of its own.
template <Gq_FindReplaceDialog::Mode kMode>
QString findOrReplace(GalleryWindow& window) {
    Gq_FindReplaceDialog dialog(kMode, &window, nullptr, true);
    dialog.setMode(kMode);  // for its caption
    dialog.loadSettingFromRegistry();
    // Search works on the whole document and doesn't ask for a scope, so that choice is turned
    // off.
    dialog.setScopeSelectionEnabled(false);
    Search search(dialog, window.editor());
    QObject::connect(&dialog, &Gq_FindReplaceDialog::find, [&] { search.findNext(); });
    QObject::connect(&dialog, &Gq_FindReplaceDialog::markAll, [&] { search.markAll(); });
    QObject::connect(&dialog, &Gq_FindReplaceDialog::replace, [&] { search.replace(); });
    QObject::connect(&dialog, &Gq_FindReplaceDialog::replaceAll, [&] { search.replaceAll(); });
    dialog.exec();
    dialog.saveSettingToRegistry();
    window.editor().setExtraSelections({});
    return {};
}

QString progress(GalleryWindow& window) {
    constexpr int kFrames = 60;
    Gq_ProgressDialog dialog("Configuring", &window, nullptr, true);
    dialog.setText("A worker thread writes the frames.");
    dialog.setProgress(0, kFrames);
    // The worker doesn't wait for the GUI thread, since that will wait for the worker.
    const std::jthread worker([&dialog](const std::stop_token& stop) {
        // 60 frames of 40 ms take about 2.4 s. A stop request is noticed before the next frame, so
        // cancelling waits for little more than one sleep.
        for (int frame = 0; frame < kFrames && !stop.stop_requested(); ++frame) {
            std::this_thread::sleep_for(std::chrono::milliseconds(40));
            Gq_InvokeInGuiThread::invokeInGuiThread(&dialog, SLOT(step()), 0);
        }
    });
    // On leaving, the worker goes first, being declared after the dialog: std::jthread asks it to
    // stop and joins it, so the thread can't post to a dialog that is gone.
    return dialog.exec() == QDialog::Accepted ? QString("%1 frames written").arg(dialog.getProgress())
                                              : kCancelled;
}

QString fatalError(GalleryWindow&) {
    constexpr int kExitCode = 3;
    PORT_MESSAGE("GuiUtilities")
        .issueUserFatal(kExitCode, "You have asked for a fatal error. The gallery ends with the code %d.\n",
                        kExitCode);
}

// Each entry gives the command's name, its menu text, a description and the function, then
// optionally an icon name and a flag; a nullptr holds the icon's place where only the flag is
// wanted. The letters after & are all different, so a new entry needs one that is free, or none,
// like "Wizard, Plain".
constexpr DialogSample kSamples[] = {
    {"show-about", "&About", "The about box", about, "help-about"},
    {"show-information", "&Information", "A message box with rich text", information},
    {"show-question", "&Question", "A message box with standard buttons", question},
    {"show-warning", "&Warning", "A message box with buttons of its own", warning},
    {"show-critical", "Critica&l", "A message box for errors", critical},
    {"show-notice", "&Don't Show Me Again", "A notice that can be turned off for good", notice},
    {"show-notice-again", "Show the Notice Again", "Forget that the notice was turned off", forgetNotice},
    {"show-text-query", "Query for a &Text", "Ask for a text", askForText, nullptr, true},
    {"show-choice-query", "Query for a &Choice", "Ask for one of some answers", askForChoice},
    {"show-list", "Query Li&st", "Ask for entries of a list", askFromList},
    {"show-new", "&New", "Ask which kind of file to create", askForNewFile},
    {"show-save-modified", "Save &Modified Files", "Ask which files to save", askWhatToSave},
    {"show-find", "&Find", "Find a text in the editor", findOrReplace<Gq_FindReplaceDialog::FindMode>,
     "edit-find", true},
    {"show-replace", "&Replace", "Replace a text in the editor",
     findOrReplace<Gq_FindReplaceDialog::ReplaceMode>},
    {"show-progress", "&Progress", "A dialog that a worker thread drives", progress},
    {"show-property-sheet", "Propert&y Sheet", "Three pages, one of which refuses a wrong port",
     runPropertySheet, "edit-preferences", true},
    {"show-plain-wizard", "Wizard, Plain", "A wizard with only its pages", runPlainWizard},
    {"show-list-wizard", "Wi&zard with Page List", "A wizard that lists its pages at the left",
     runWizardWithList},
    {"show-heading-wizard", "Wizard with &Headings", "A wizard with a heading above its inner pages",
     runWizardWithHeadings},
    {"show-preview", "Print Pre&view", "A preview of six numbered pages", runPrintPreview,
     "file-print-preview"},
    {"show-fatal-error", "Fatal &Error", "Show a fatal message, which ends the gallery", fatalError, nullptr,
     true},
};

}  // namespace

// The array lives as long as the program, so the span stays valid.
std::span<const DialogSample> dialogSamples() { return kSamples; }
