/*
 * Sets up the editor's user interface: the factory creates views and frames and offers the file
 * types, and the window builds menus, a tool bar and docks. Menus and tool bars are written as
 * strings of command names, which are split and looked up when the bars are built. A view moves
 * between the main window and a window of its own by two commands that the factory handles, and
 * PartsFrame fits out the floating window with the command that leads back.
 */
#include "examples/parts_editor/PartsEditor.h"

#include <QApplication>
#include <QDockWidget>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QTextBrowser>
#include <QToolBar>

#include "examples/parts_editor/PartsView.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/Gq_MenuDataBuilder.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/docview/Gq_MvFloatingViewFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"

namespace {

constexpr char kPattern[] = "*.parts";
constexpr int kDockWidth = 170;

// Names of commands, parted by blanks; "-" is a separator.
constexpr struct {
    // Only marked for translation here; createDefaultMenuData translates it with tr(), so the
    // context must stay the name of that class.
    const char* title;
    const char* commands;
} kMenus[] = {
    {QT_TRANSLATE_NOOP("PartsWindow", "&File"),
     "file-new file-open file-close - file-save file-save-as - file-print - file-mru-list - file-exit"},
    {QT_TRANSLATE_NOOP("PartsWindow", "&Edit"),
     "edit-undo - edit-copy edit-delete edit-select-all - parts-add"},
    {QT_TRANSLATE_NOOP("PartsWindow", "&View"),
     "view-toolbar-list view-toolbar-large-icons view-statusbar - "
     "view-layout-horizontally view-layout-vertically view-restore-default-layout"},
    {QT_TRANSLATE_NOOP("PartsWindow", "&Window"),
     "window-new window-floating - window-close window-close-others window-close-all - window-next "
     "window-previous - window-maximize window-minimize-all window-cascade window-tile-horizontally "
     "window-tile-vertically - window-list"},
    {QT_TRANSLATE_NOOP("PartsWindow", "&Help"), "help-about"},
};

// Exactly one blank may part two names, also where a literal goes on in the next line: without the
// blank at its end, "-" and "window-new" would become one unknown name.
constexpr char kToolButtons[] =
    "file-new file-open file-save file-print - edit-undo edit-copy edit-delete - "
    "window-new window-floating window-cascade window-tile-horizontally window-tile-vertically";

void addButtons(QToolBar* bar, const QByteArray& commands) {
    Gq_CmdManager& registry = *Gq_CmdManager::getInstance();
    for (const QByteArray& name : commands.split(' ')) {
        if (name == "-")
            registry.insertSeparator(bar);
        else
            registry.insertCmd(bar, name.constData());
    }
}

// Null when the main window, a dialog or no window of the application is active.
Gq_MvFloatingViewFrame* activeFloatingFrame() {
    return qobject_cast<Gq_MvFloatingViewFrame*>(QApplication::activeWindow());
}

// A floating frame comes with no more than Close; this gives it the way back, and Save.
class PartsFrame : public Gq_MvMdiViewFrame {
public:
    using Gq_MvMdiViewFrame::Gq_MvMdiViewFrame;

    void postFloatWindow() override {
        Gq_MvFloatingViewFrame* const floating = getFloatingRootFrame();
        // The tool bar and the first menu are used below without a check, so the frame has to be
        // complete by then.
        floating->ensureInitializedNow();
        addButtons(floating->findChild<QToolBar*>(), "window-docking - file-save edit-copy edit-delete");
        QMenu* const fileMenu = floating->menuBar()->actions().front()->menu();
        for (const char* name : {fileSaveName(), fileSaveAsName(), windowDockingName()})
            Gq_CmdManager::getInstance()->insertCmd(fileMenu, name);
    }
};

}  // namespace

// The cast holds because createModel makes nothing but PartsList.
Gq_MvView* PartsFactory::createView(Gq_MvModel* model, Gq_MvViewFrame* frame) {
    return new PartsView(static_cast<PartsList&>(*model), frame);
}

Gq_MvViewFrame* PartsFactory::createViewFrame(Gq_MvModel*, QWidget* parent) { return new PartsFrame(parent); }

// Whatever is neither Empty nor Sample is called a million, so a new type needs its own case here.
QString PartsFactory::getModelTypeName(int modelType) {
    if (modelType == PartsList::Empty) return Gq_MvFactory::getModelTypeName(modelType);
    return modelType == PartsList::Sample ? tr("Sample") : tr("Million");
}

void PartsFactory::addNewFileData(Gq_MvDataCollector& collector) {
    collector.addNewFileData(this, PartsList::Empty, tr("Empty list"));
    collector.addNewFileData(this, PartsList::Million, tr("A million generated parts"));
}

void PartsFactory::addOpenFileData(Gq_MvDataCollector& collector) {
    collector.addOpenFileData(this, PartsList::Empty, tr("Parts lists"), kPattern);
}

void PartsFactory::addSaveFileAsData(Gq_MvDataCollector& collector) {
    // The last argument is the extension for a name typed without one: "new" is saved as
    // "new.parts".
    collector.addSaveFileAsData(tr("Parts lists"), kPattern, "parts");
}

void PartsFactory::defineCmds() {
    Gq_CmdManager::getInstance()->defineCmd(PartsView::kAddPartCommand, tr("Add &Part"),
                                            tr("Add a part to the chosen group"), tr("Add Part"), "Ins");
}

void PartsFactory::defineCmdTargets() {
    // SLOT() makes a string of the signature. Whoever renames a slot or changes its parameter must
    // do the same here, since the compiler doesn't notice a mismatch.
    defineCmdHandler(windowFloatingName(), SLOT(floatWindow()));
    defineCmdUpdater(windowFloatingName(), SLOT(updateFloating(Gq_MvCmdWidget*)));
    defineCmdHandler(windowDockingName(), SLOT(dockWindow()));
    defineCmdUpdater(windowDockingName(), SLOT(updateDocking(Gq_MvCmdWidget*)));
}

void PartsFactory::floatWindow() {
    // Without an open document there is no such frame, and the command does nothing.
    if (Gq_MvMdiViewFrame* frame = Gq_MvMainFrame::getInstance()->getActiveMdiViewFrame())
        frame->releaseFromMainWindow();
}

void PartsFactory::dockWindow() {
    if (Gq_MvFloatingViewFrame* frame = activeFloatingFrame()) frame->moveToMainWindow();
}

void PartsFactory::updateFloating(Gq_MvCmdWidget* widget) { widget->setEnabled(!activeFloatingFrame()); }

// The opposite condition of updateFloating, so at any moment just one of the two commands is
// enabled.
void PartsFactory::updateDocking(Gq_MvCmdWidget* widget) {
    widget->setEnabled(activeFloatingFrame() != nullptr);
}

PartsWindow::PartsWindow() {
    setWindowTitle(tr("Parts Editor"));
    setWindowIcon(QPixmap::fromImage(Gq_ImageManager::loadDorvelImage("gq-splash")));
    resize(960, 620);

    // Created without a parent; addDock puts it into a dock widget, which then owns it, and the
    // dock belongs to the window.
    auto* const hints = new QTextBrowser;
    hints->setHtml(
        tr("<p>Click a cell to edit it, and a column's title to sort by it.</p>"
           "<p><b>F2</b> renames a group, <b>Insert</b> adds a part.</p>"
           "<p>Window &gt; New Window shows the list twice.</p>"));
    auto* const notes = new QPlainTextEdit;
    notes->setPlaceholderText(tr("A scratch pad; it isn't saved."));
    addDock(tr("Hints"), hints);
    addDock(tr("Notes"), notes);
}

void PartsWindow::addDock(const QString& title, QWidget* contents) {
    auto* const dock = new QDockWidget(title, this);
    dock->setWidget(contents);
    addDockWidget(Qt::LeftDockWidgetArea, dock);
    // Comes after addDockWidget, since a dock must be in the layout to be resized.
    resizeDocks({dock}, {kDockWidth}, Qt::Horizontal);
}

Gq_MenuData* PartsWindow::createDefaultMenuData() {
    auto* const data = new Gq_MenuData;
    Gq_MenuDataBuilder builder(*data, this);
    for (const auto& [title, commands] : kMenus) {
        builder.beginPopup(tr(title));
        // A "-" goes to the builder like a name, whereas addButtons itself makes a separator of
        // it.
        for (const QByteArray& name : QByteArray(commands).split(' ')) builder.item(name.constData());
        builder.endPopup();
    }
    return data;
}

void PartsWindow::initializeToolBars() {
    QToolBar* const bar = addToolBar(tr("Standard"));
    addButtons(bar, kToolButtons);
    // The user's choice is looked up by the bar's title, so a bar with another title is asked for
    // under another key.
    bar->setVisible(getToolBarUserSetting(bar->windowTitle()));
}
