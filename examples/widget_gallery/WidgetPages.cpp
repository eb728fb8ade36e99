#include "examples/widget_gallery/WidgetPages.h"

#include <QFormLayout>
#include <QGroupBox>
#include <QRegularExpression>
#include <QSplitter>
#include <QTimer>

#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/appfw/images/Gq_ImageManager.h"
#include "gui/dialogs/progress/Gq_ProgressBar.h"
#include "gui/dialogs/progress/Gq_ProgressHeartbeat.h"
#include "gui/dialogs/progress/Gq_ProgressListViewItem.h"
#include "gui/dialogs/widgets/Gq_ColorPicker.h"
#include "gui/dialogs/widgets/Gq_LinkLabel.h"
#include "gui/dialogs/widgets/Gq_MultiLineButtons.h"
#include "gui/dialogs/widgets/Gq_ShrinkingTabBar.h"
#include "gui/dialogs/widgets/Gq_VerticalTabBar.h"

namespace {

constexpr int kTickMilliseconds = 200;
constexpr int kSteps = 40;

class Editor : public QPlainTextEdit {
protected:
    void keyPressEvent(QKeyEvent* event) override {
        if (event->keyCombination() == QKeyCombination(Qt::Key_Insert))
            return setOverwriteMode(!overwriteMode());
        QPlainTextEdit::keyPressEvent(event);
    }
};

QWidget* buttonsAndColors() {
    auto* const buttons = new QGroupBox("Buttons that wrap");
    auto* const column = new QVBoxLayout(buttons);
    column->addWidget(new Gq_MultiLinePushButton(
        "Drag the bar between the two halves, and this text is broken anew", buttons));
    column->addWidget(new Gq_MultiLineCheckBox(
        "Read the device back after configuring it, and compare it with the file", buttons));
    auto* const first = new Gq_MultiLineRadioButton(
        "Use the cable that is plugged into this machine, whichever it is", buttons);
    first->setChecked(true);
    column->addWidget(first);
    column->addWidget(new Gq_MultiLineRadioButton(
        "Use a debug server that runs on another machine of the network", buttons));
    column->addStretch();

    auto* const others = new QGroupBox("Colours and a link");
    auto* const rows = new QFormLayout(others);
    rows->addRow("&17 colours:", new Gq_ColorPicker(Gq_ColorPicker::StandardColors17, others));
    rows->addRow("&40 and a default:", new Gq_ColorPicker(others, nullptr, true, true));
    rows->addRow("&70 colours:", new Gq_ColorPicker(Gq_ColorPicker::StandardColors70, others));
    auto* const link = new Gq_LinkLabel("The maker's home page", others);
    link->setUrl(Gq_HelpManager::getInstance()->getDorvelHomeUrl());
    link->setToolTip(link->url());
    rows->addRow("Link:", link);

    auto* const splitter = new QSplitter;
    splitter->setContentsMargins(9, 9, 9, 9);
    splitter->addWidget(buttons);
    splitter->addWidget(others);
    splitter->setSizes({1000, 1000});
    return splitter;
}

QWidget* verticalTabs() {
    auto* const page = new QWidget;
    auto* const row = new QHBoxLayout(page);
    row->setSpacing(0);
    for (const auto alignment : {Gq_VerticalTabBar::TextHorizontal, Gq_VerticalTabBar::TextTopToBottom,
                                 Gq_VerticalTabBar::TextBottomToTop}) {
        auto* const bar = new Gq_VerticalTabBar(page);
        auto* const shown = new QLabel(page);
        shown->setAlignment(Qt::AlignCenter);
        shown->setFrameShape(QFrame::StyledPanel);
        QObject::connect(bar, &QTabBar::currentChanged, shown,
                         [=](int index) { shown->setText(bar->tabText(index)); });
        bar->setTextAlignment(alignment);
        bar->addTab(Gq_IconFactory::loadIconSet("gq-properties"), "Devices");
        for (const char* text : {"Cables", "Cores", "Triggers", "Waveforms"}) bar->addTab(text);
        bar->setTabEnabled(2, false);

        const bool atRight = alignment == Gq_VerticalTabBar::TextTopToBottom;
        if (atRight) bar->setVShape(Gq_VerticalTabBar::VRoundedRight);
        if (row->count() > 0) row->addSpacing(12);
        row->addWidget(shown, 1);
        row->insertWidget(row->count() - (atRight ? 0 : 1), bar);
    }
    return page;
}

QWidget* progress() {
    auto* const page = new QWidget;
    auto* const bar = new Gq_ProgressBar(kSteps, page);
    auto* const heartbeat = new Gq_ProgressHeartbeat(page);
    auto* const list = new QTreeWidget(page);
    list->setHeaderLabels({"Step", "State"});
    list->setRootIsDecorated(false);
    list->setColumnWidth(0, 200);
    const QPixmap turning = Gq_ImageManager::getInstance()->getOrLoadCachedPixmap("gq-cmd-view-refresh");
    const QPixmap finished = Gq_ImageManager::getInstance()->getOrLoadCachedPixmap("gq-cmd-file-save");
    auto* const done = new Gq_ProgressListViewItem(list, "Write the PROM file", "done");
    done->setEndIcon(&finished);
    done->showEndIcon();
    auto* const running = new Gq_ProgressListViewItem(list, "Configure the device", "running");
    running->setStartIcon(&turning);

    auto* const rows = new QFormLayout(page);
    rows->addRow("Progress bar:", bar);
    rows->addRow("Heartbeat:", heartbeat);
    rows->addRow("List items:", list);

    bar->setProgress(kSteps / 3);
    auto* const timer = new QTimer(page);
    timer->callOnTimeout(page, [=] {
        bar->setProgress((bar->getProgress() + 1) % (kSteps + 1));
        bar->tick();
        heartbeat->tick();
        running->tick();
    });
    timer->start(kTickMilliseconds);
    return page;
}

}  // namespace

QPlainTextEdit* newEditor() {
    auto* const editor = new Editor;
    editor->setPlainText(
        "This is a plain editor. Press Insert, Caps Lock or Num Lock, and watch the status bar.\n\n"
        "The other tabs hold the toolkit's small widgets. There are too many tabs on purpose: they shrink to "
        "fit.\n\n"
        "Move the window and its tool bars, open a file, and start the gallery again: it remembers.\n");
    return editor;
}

QString findAround(QPlainTextEdit& editor, const QString& text, QTextDocument::FindFlags flags,
                   bool isExpression) {
    const auto find = [&] {
        return isExpression ? editor.find(QRegularExpression(text), flags) : editor.find(text, flags);
    };
    if (find()) return "Found " + text;
    editor.moveCursor(flags & QTextDocument::FindBackward ? QTextCursor::End : QTextCursor::Start);
    return find() ? "Found " + text + " after going round" : text + " is not in the editor";
}

QWidget* newWidgetPages(QPlainTextEdit* editor) {
    auto* const tabs = new Gq_ShrinkingTabWidget;
    tabs->addTab(editor, Gq_IconFactory::loadIconSet("gq-cmd-file-new"), "Editor");
    tabs->addTab(buttonsAndColors(), "Buttons and colours");
    tabs->addTab(verticalTabs(), "Vertical tabs");
    tabs->addTab(progress(), "Progress");
    for (const char* title :
         {"A tab with a title too long for the bar", "And one more that only takes room"}) {
        auto* const label =
            new QLabel("Make the window wider or narrower, and rest the mouse on a tab that is cut.");
        label->setAlignment(Qt::AlignCenter);
        label->setWordWrap(true);
        tabs->addTab(label, title);
    }
    return tabs;
}
