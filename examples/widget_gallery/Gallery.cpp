/*
 * Builds the gallery's main window around one program-wide command manager, through which menus,
 * tool bars and keys all act. The constructor puts the editor and the tabs in place and registers
 * the text finder and the drop handler; the destructor takes both back. Once initialize has built
 * the menus and bars, bindCommands files a handler under the id of each command it serves. From
 * then on an activated command arrives at run as an id, run looks up its handler, and the handler
 * usually ends in a message on the status bar. The File menu is refilled from the recent file list
 * each time it is about to show.
 */
#include "examples/widget_gallery/Gallery.h"

#include <QFileDialog>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QStatusBar>
#include <QToolBar>

#include "examples/widget_gallery/DialogSamples.h"
#include "examples/widget_gallery/WidgetPages.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "gui/appfw/basics/Gq_DataFileLocator.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/appfw/commands/Gq_ToolButton.h"
#include "gui/appfw/commands/MenuItems.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/appfw/keyboard/Gq_KeyboardStateStatusPane.h"
#include "gui/dialogs/find/Gq_FindComboBox.h"

namespace {

constexpr QSize kFirstSize(760, 500);
// The commands file-mru-file1 to file-mru-file16 are bound ahead, and the File menu lists no more
// files than that.
constexpr int kRecentFileCommands = 16;
// In bytes: openFile reads at most 1,048,576 of them, so the editor shows only the start of a
// longer file.
constexpr qint64 kLongestText = 1 << 20;

// Null is a separator.
constexpr const char* kMainTools[] = {
    "file-new",   "file-open",          "file-save",   "file-save-all", nullptr,
    "file-print", "file-print-preview", nullptr,       "edit-undo",     "edit-redo",
    nullptr,      "edit-cut",           "edit-copy",   "edit-paste",    "edit-delete",
    nullptr,      "help-whats-this",    "help-topics", nullptr,         "edit-find",
};
// A name here needs no handler to get a button: when it has none, run answers the click with a
// message.
constexpr const char* kOtherTools[] = {
    "edit-object-properties",
    "view-refresh",
    nullptr,
    "view-zoom-full",
    "view-zoom-out",
    "view-zoom-in",
    "view-zoom-to-box",
    "view-zoom-to-selected",
    nullptr,
    "window-new",
    "window-close",
    "window-minimize-all",
    "window-cascade",
    "window-tile-horizontally",
    "window-tile-vertically",
    "window-floating",
    "window-docking",
    nullptr,
    "go-to-first",
    "back",
    "forward",
    "go-to-last",
    nullptr,
    "help-online-docs",
    "help-support-home",
};

// Commands of the gallery's own, for the pictures that no standard one has.
constexpr std::pair<const char*, const char*> kArrows[] = {{"go-to-first", "First Tab"},
                                                           {"back", "Previous Tab"},
                                                           {"forward", "Next Tab"},
                                                           {"go-to-last", "Last Tab"}};

Gq_CmdManager& commands() { return *Gq_CmdManager::getInstance(); }

// Counts from 0 while the command names count from 1: index 0 gives "file-mru-file1", index 15
// gives "file-mru-file16".
QByteArray recentFileCommand(int index) { return "file-mru-file" + QByteArray::number(index + 1); }

Gq_RecentFileList& recentFiles() { return *Gq_Application::getInstance()->getRecentFileList(); }

// What the find combo box talks to.
class Finder final : public CommonI::TComponent<Gq_IFindTextService, Gq_IFindCommandService> {
public:
    // Keeps a plain reference to the window, which is why the window's destructor withdraws the
    // finder.
    explicit Finder(GalleryWindow& window) : window_(window) {}

    // Only stores the text; the search starts with postCommand, so the text has to arrive first.
    void setSearchText(const Port::StringBase<char>& text) override { text_ = Gq_String::convert(text); }
    // The command's name is ignored: whatever is posted searches the editor for the stored text
    // and reports the result.
    void postCommand(const char*) override { window_.report(findAround(window_.editor(), text_)); }

private:
    GalleryWindow& window_;
    QString text_;
};

// Registers the one object under both service ids, as it takes the text as well as the command.
// The window's destructor passes null for both.
void offerFinder(Gq_IFindTextService* finder) {
    for (const Port::DUID& service :
         {Gq_FindComboBox::findTextServiceId, Gq_FindComboBox::findCommandServiceId})
        CitP::InstanceTable::RegisterInstance(service, finder);
}

// Pane needs a constructor that takes its parent and a static getStandardToolTip(). The status bar
// is the parent and so owns the pane, and as a permanent widget the pane is not covered by the
// messages that report shows.
template <class Pane>
void addPane(QStatusBar& bar) {
    auto* const pane = new Pane(&bar);
    pane->setToolTip(Pane::getStandardToolTip());
    bar.addPermanentWidget(pane);
}

}  // namespace

GalleryApplication::GalleryApplication(int& argc, char** argv) : Gq_Application(argc, argv) {
    // The window's constructor reads this name for its title, so the application has to be
    // constructed before the window.
    setAppName("Widget Gallery");
    setAppVersion("1.0");
    // A product would keep its map in data/helpmap, and only name it.
    setHelpFileName(
        Gq_String::convert(Gq_DataFileLocator::findFile("share/examples/widget_gallery/gallery.map")));
}

// The editor is made first because newWidgetPages takes it to place it among the tabs.
GalleryWindow::GalleryWindow() : editor_(newEditor()) {
    setWindowTitle(Gq_Application::getInstance()->getAppName());
    setWindowIcon(
        Gq_ImageManager::getInstance()->getOrLoadCachedPixmap("gq-cmd-window-cascade").scaled(48, 48));
    setCentralWidget(newWidgetPages(editor_));
    editor_->setFocus();
    resize(kFirstSize);
    // The smart pointer is a temporary that ends with this statement, so the window itself keeps
    // no reference to the finder.
    offerFinder(CommonI::RefCountPtr<Gq_IFindTextService>::Adopt(new Finder(*this)).get());
    commands().setDropFallbacks(nullptr, [this](const QString& path) { return openFile(path); });
}

// The finder and the drop handler both point back to this window, while the objects they were
// given to are not owned by it. Both are withdrawn here so that no later search or drop is led to
// a destroyed window.
GalleryWindow::~GalleryWindow() {
    offerFinder(nullptr);
    commands().setDropFallbacks(nullptr, nullptr);
}

// The application has defined the standard commands by now.
void GalleryWindow::initialize() {
    Gq_MainFrame::initialize();
    buildMenus();
    buildToolBars();
    buildStatusBar();
    bindCommands();
    // Must follow the building of the tool bars: this is the arrangement that
    // view-restore-default-layout brings back.
    setCurrentLayoutAsDefault();
    Gq_HelpManager::getInstance()->setHelpForWidget(
        editor_, Gq_String::convert(Gq_Application::getInstance()->getHelpFileName()), "editor");
}

void GalleryWindow::defineCmds() {
    for (const DialogSample& sample : dialogSamples())
        commands().defineCmd(sample.command, sample.menuText, sample.statusText);
    for (const auto& [name, text] : kArrows)
        commands().defineCmd(name, text, "Show another tab", text, {}, true, QByteArray("gq-") + name);
    commands().defineCmd(Gq_FindComboBox::editFindFromComboBoxName(), {}, "Find specified text", "Find");
}

void GalleryWindow::buildMenus() {
    Gq_MenuData menus;
    Gq_MenuDataBuilder builder(menus, this);
    builder.beginPopup("&File")
        .item("file-new")
        .item("file-open")
        .item("-")
        .item("file-print-preview")
        .item("-");
    // The item file-mru-list is a placeholder, which listRecentFiles replaces with the recent
    // files.
    builder.item("file-mru-list").item("-").item("file-exit").endPopup();
    builder.beginPopup("&Edit")
        .item("edit-undo")
        .item("edit-redo")
        .item("-")
        .item("edit-cut")
        .item("edit-copy");
    builder.item("edit-paste")
        .item("edit-select-all")
        .item("-")
        .item("edit-find")
        .item("edit-preferences")
        .endPopup();
    builder.beginPopup("&View")
        .item("view-toolbar-large-icons")
        .item("view-restore-default-layout")
        .endPopup();
    builder.beginPopup("&Dialogs");
    for (const DialogSample& sample : dialogSamples()) {
        // The separator goes before the sample, so beginsGroup belongs on the first entry of a
        // group.
        if (sample.beginsGroup) builder.item("-");
        builder.item(sample.command);
    }
    builder.endPopup();
    builder.beginPopup("&Help").item("help-topics").item("help-whats-this", {}, "Shift+F1").item("-");
    builder.item("help-about").endPopup();

    for (int index = 0; index < menus.getSize(); ++index) menuBar()->addMenu(menus.getPopupMenu(index));
    // File has to stay the first popup begun above. With another one at index 0, updateMenu would
    // refill the wrong menu, and listRecentFiles would not find its placeholder there.
    fileMenu_ = menus.getPopupMenu(0);
    connect(&commands(), &Gq_CmdManager::popupMenuAboutToShow, this, &GalleryWindow::updateMenu);
}

void GalleryWindow::buildToolBars() {
    const auto addBar = [this](const char* title, std::span<const char* const> names) {
        QToolBar* const bar = addToolBar(title);
        for (const char* name : names) {
            // A null name stands for a separator, as in the two tables above.
            QWidget* const tool = name ? commands().insertCmd(bar, name) : commands().insertSeparator(bar);
            // qstrcmp accepts null and calls it unequal to any string, so separators pass through
            // here without a check of their own.
            if (qstrcmp(name, "file-save-all") == 0) tool->setEnabled(false);  // to show the disabled look
        }
        return bar;
    };
    QToolBar* const bar = addBar("Main", kMainTools);
    auto* const findBox = new Gq_FindComboBox(bar);
    bar->addWidget(findBox);
    // The box was not made by insertCmd, so it has to be tied to its command by hand.
    commands().associateToolBarWidgetWithCmd(bar, findBox, Gq_FindComboBox::editFindFromComboBoxName());
    // Starts a new row, so that the second bar does not share one with the first.
    addToolBarBreak();
    addBar("More Pictures", kOtherTools);
}

void GalleryWindow::buildStatusBar() {
    connect(&commands(), &Gq_CmdManager::showStatusLineHelp, this, &GalleryWindow::report);
    connect(&commands(), &Gq_CmdManager::clearStatusLineHelp, statusBar(), &QStatusBar::clearMessage);
    addPane<Gq_TextEditInsertModeStatusPane>(*statusBar());
    addPane<Gq_CapsLockStatusPane>(*statusBar());
    addPane<Gq_NumLockStatusPane>(*statusBar());
    addPane<Gq_ScrollLockStatusPane>(*statusBar());
    report("Open a dialog from the menu Dialogs, or press F1.");
}

// Without a timeout the message stays until another replaces it or clearStatusLineHelp clears it.
void GalleryWindow::report(const QString& text) { statusBar()->showMessage(text); }

// Binding a command a second time replaces its earlier handler.
void GalleryWindow::bind(const char* command, std::function<void()> handler) {
    handlers_[commands().getCmdId(command)] = std::move(handler);
}

void GalleryWindow::bindCommands() {
    connect(&commands(), &Gq_CmdManager::cmdActivated, this, &GalleryWindow::run);
    for (const DialogSample& sample : dialogSamples()) {
        // The reference is to the entry in the table itself, not to the loop's variable, so the
        // table behind dialogSamples() has to outlive the handlers.
        bind(sample.command, [this, &sample] { report(sample.run(*this)); });
        // The standard command gets a copy of the handler just bound. The copy is made for the
        // parameter before bind inserts into the hash, so an insertion that moves the entries does
        // no harm.
        if (sample.standardCommand)
            bind(sample.standardCommand, handlers_[commands().getCmdId(sample.command)]);
    }

    using Editor = QPlainTextEdit;
    // The first entry fixes the pair's type for the braced ones after it, so a function added here
    // needs the same signature as clear. Clearing the editor also drops its undo history.
    for (const auto& [command, edit] : {std::pair("file-new", &Editor::clear),
                                        {"edit-undo", &Editor::undo},
                                        {"edit-redo", &Editor::redo},
                                        {"edit-cut", &Editor::cut},
                                        {"edit-copy", &Editor::copy},
                                        {"edit-paste", &Editor::paste},
                                        {"edit-select-all", &Editor::selectAll}})
        bind(command, std::bind_front(edit, editor_));

    // A cancelled file dialog gives an empty path, and then nothing happens.
    bind("file-open", [this] {
        if (const QString path = QFileDialog::getOpenFileName(this); !path.isEmpty()) openFile(path);
    });
    // The list is read when the command runs, not now, so these bindings stay right as it changes.
    // The path is copied first because openFile itself alters the list while still using the path.
    for (int index = 0; index < kRecentFileCommands; ++index)
        bind(recentFileCommand(index), [this, index] { openFile(QString(*recentFiles().at(index))); });
    bind("file-exit", [this] { close(); });
    bind("view-toolbar-large-icons", [this] { setUsesBigPixmaps(!usesBigPixmaps()); });
    bind("view-restore-default-layout", [this] { restoreDefaultLayout(); });
    bind("help-whats-this", [] { commands().enterShiftF1Mode(); });
    bind("help-topics", [] {
        Gq_HelpManager::getInstance()->showHelpContents(Gq_Application::getInstance()->getHelpFileName());
    });

    // The tabs were made in the constructor. Stepping past either end does nothing, since
    // QTabWidget ignores an index it does not have: "back" on the first tab asks for -1.
    auto* const tabs = findChild<QTabWidget*>();
    bind("go-to-first", [tabs] { tabs->setCurrentIndex(0); });
    bind("back", [tabs] { tabs->setCurrentIndex(tabs->currentIndex() - 1); });
    bind("forward", [tabs] { tabs->setCurrentIndex(tabs->currentIndex() + 1); });
    bind("go-to-last", [tabs] { tabs->setCurrentIndex(tabs->count() - 1); });
}

// An id without a handler yields an empty function and leads to the message below. The handler is
// copied, so it stays alive through its own call even if the table changes meanwhile.
void GalleryWindow::run(int commandId) {
    if (const auto handler = handlers_.value(commandId)) return handler();
    report("The command " + commands().getCmdName(commandId) + " is only here to show its picture.");
}

// Runs for each menu about to show. The tick is set afresh here because the setting can also
// change without this item being clicked.
void GalleryWindow::updateMenu(QMenu* menu) {
    if (menu == fileMenu_) listRecentFiles();
    if (QAction* item = gui::findItem(menu, commands().getCmdId("view-toolbar-large-icons"))) {
        item->setCheckable(true);
        item->setChecked(usesBigPixmaps());
    }
}

void GalleryWindow::listRecentFiles() {
    // The order matters: undoing needs the replacements that clear() forgets, and only after
    // undoing is the placeholder back in the menu to be found below.
    recentFileItems_.undoReplacements(fileMenu_);
    recentFileItems_.clear();
    const int placeholder = commands().getCmdId("file-mru-list");
    gui::findItem(fileMenu_, placeholder)->setEnabled(false);
    for (int index = 0; index < std::min<int>(recentFiles().size(), kRecentFileCommands); ++index) {
        // The path is appended after arg() has run, so a "%1" in a file name stays as it is. Its
        // ampersands are doubled to be shown rather than underline a letter: the first file "a&b"
        // becomes "&1 a&&b".
        const QString text =
            QString("&%1 ").arg(index + 1) + QString(*recentFiles().at(index)).replace('&', "&&");
        recentFileItems_.addReplacement(placeholder, commands().getCmdId(recentFileCommand(index)), text);
    }
    recentFileItems_.doReplacements(fileMenu_);
}

bool GalleryWindow::openFile(const QString& path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly)) {
        report("Cannot open " + path + ": " + file.errorString());
        // A file that cannot be opened, perhaps deleted since, leaves the recent files.
        recentFiles().remove(path);
        return false;
    }
    // Bytes that are not valid UTF-8 show up as replacement characters. Setting the text also
    // resets the undo history.
    editor_->setPlainText(QString::fromUtf8(file.read(kLongestText)));
    recentFiles().push_front(path);
    report("Opened " + path);
    return true;
}
