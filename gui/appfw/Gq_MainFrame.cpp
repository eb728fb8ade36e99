#include "gui/appfw/Gq_MainFrame.h"

#include <QCloseEvent>
#include <QCryptographicHash>
#include <QDockWidget>
#include <QShortcut>
#include <QToolBar>

#include "gui/appfw/Gq_Application.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/dialogs/Gq_Dialog.h"

namespace {

constexpr char kLayoutKey[] = "Settings/ToolBarControlBarLayout";
constexpr char kLargeIconsKey[] = "Settings/LargeToolBarIcon";

// A layout is '[', QMainWindow's state with a checksum in Base64, and one of these.
constexpr QLatin1String kWithVisibility(",0]");
constexpr QLatin1String kPlacesOnly(",1]");

Gq_MainFrame* theMainFrame = nullptr;

// Qt trusts a state, and may crash on a damaged one.
constexpr qsizetype kChecksumSize = 4;

QByteArray withChecksum(const QByteArray& state) {
    return state + QCryptographicHash::hash(state, QCryptographicHash::Sha256).left(kChecksumSize);
}

bool isIntact(const QByteArray& state) {
    return state.size() > kChecksumSize && withChecksum(state.chopped(kChecksumSize)) == state;
}

}  // namespace

Gq_MainFrame::Gq_MainFrame(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : QMainWindow(parent, flags), f1_(Gq_Dialog::createF1HelpAccel(this, SLOT(onF1Help()), 0, true)) {
    setObjectName(name ? name : "Gq_MainFrame");
    setAcceptDrops(true);  // or the command registry would see no dragged files
    if (!theMainFrame) theMainFrame = this;
}

Gq_MainFrame::~Gq_MainFrame() {
    if (theMainFrame == this) theMainFrame = nullptr;
}

Gq_MainFrame* Gq_MainFrame::getInstance() { return theMainFrame; }

Gq_Settings* Gq_MainFrame::getSettings() const {
    Gq_Application* const application = Gq_Application::getInstance();
    return application ? application->getSettings() : nullptr;
}

void Gq_MainFrame::initialize() {
    applyIconSize(getToolBarLargeIconsSetting());
    defineCmds();
}

bool Gq_MainFrame::getToolBarLargeIconsSetting() {
    return getSettings() && getSettings()->readBoolEntry(kLargeIconsKey);
}

void Gq_MainFrame::setUsesBigPixmaps(bool isLargeIcons) {
    if (getSettings()) getSettings()->writeEntry(kLargeIconsKey, isLargeIcons);
    applyIconSize(isLargeIcons);
}

void Gq_MainFrame::applyIconSize(bool large) {
    usesBigPixmaps_ = large;
    const int side = large ? Gq_IconFactory::kLargeSide : Gq_IconFactory::kSmallSide;
    setIconSize({side, side});
}

QList<QWidget*> Gq_MainFrame::settledBars() {
    QList<QWidget*> bars = findChildren<QWidget*>(Qt::FindDirectChildrenOnly);
    bars.removeIf(
        [](QWidget* child) { return !qobject_cast<QToolBar*>(child) && !qobject_cast<QDockWidget*>(child); });
    for (QWidget* bar : bars) {
        if (bar->objectName().isEmpty()) bar->setObjectName(bar->windowTitle());
        // To Qt a new one is hidden until the window is shown, or until the event loop runs.
        if (bar->isHidden() && !bar->isWindow() && !bar->testAttribute(Qt::WA_WState_ExplicitShowHide))
            bar->show();
    }
    return bars;
}

QString Gq_MainFrame::getCurrentWindowLayout() {
    settledBars();
    return '[' + QString::fromLatin1(withChecksum(saveState()).toBase64()) + kWithVisibility;
}

QString Gq_MainFrame::getSavedWindowLayout() {
    return getSettings() ? getSettings()->readEntry(kLayoutKey) : QString();
}

void Gq_MainFrame::setWindowLayout(const QString& layout) {
    const bool placesOnly = layout.endsWith(kPlacesOnly);
    if (!layout.startsWith('[') || !(placesOnly || layout.endsWith(kWithVisibility))) return;
    const auto state = QByteArray::fromBase64Encoding(layout.chopped(kPlacesOnly.size()).mid(1).toLatin1(),
                                                      QByteArray::AbortOnBase64DecodingErrors);
    if (!state || !isIntact(*state)) return;

    QList<std::pair<QWidget*, bool>> wasHidden;
    for (QWidget* bar : settledBars()) wasHidden.append({bar, bar->isHidden()});
    restoreState(state.decoded.chopped(kChecksumSize));
    if (!placesOnly) return;
    for (const auto& [bar, hidden] : wasHidden) {
        if (bar->isHidden() != hidden) bar->setHidden(hidden);
    }
}

void Gq_MainFrame::saveWindowLayout(QString) {
    if (getSettings())
        getSettings()->writeEntry(kLayoutKey, getCurrentWindowLayout().replace(kWithVisibility, kPlacesOnly));
}

bool Gq_MainFrame::saveWidgetPlacement() {
    saveWindowLayout(getCurrentWindowLayout());
    return Gq_WidgetState::saveWidgetPlacement(this, getSettings(), getWidgetPlacementKey());
}

bool Gq_MainFrame::restoreWidgetPlacement() {
    setWindowLayout(getSavedWindowLayout());
    return Gq_WidgetState::restoreWidgetPlacement(this, getSettings(), getWidgetPlacementKey(), true);
}

// The window takes its place before it is shown: a move that comes later is off by the frame that the window
// manager adds.
void Gq_MainFrame::setVisible(bool visible) {
    const bool isFirst = visible && !std::exchange(wasShown_, true);
    if (isFirst) {
        if (Gq_Application* application = Gq_Application::getInstance()) application->ensureInitializedNow();
        ensureInitializedNow();
        emit aboutToShowFirstTime();
        restoreWidgetState();
    }
    QMainWindow::setVisible(visible);
    if (isFirst) QTimer::singleShot(0, this, &Gq_MainFrame::justShownFirstTime);
}

void Gq_MainFrame::closeEvent(QCloseEvent* event) {
    saveWidgetState();
    QMainWindow::closeEvent(event);
}

bool Gq_MainFrame::event(QEvent* event) {
    const QPointer<Gq_MainFrame> alive = this;
    const bool handled = QMainWindow::event(event);
    if (event->type() == QEvent::Close && alive) closeEnded(event->isAccepted());
    return handled;
}

void Gq_MainFrame::closeEnded(bool closed) {
    if (closed) finalize();
}

void Gq_MainFrame::enableF1Help() { f1_->setEnabled(true); }

void Gq_MainFrame::disableF1Help() { f1_->setEnabled(false); }

void Gq_MainFrame::onF1Help() {
    Gq_HelpManager& help = *Gq_HelpManager::getInstance();
    if (Gq_CmdManager::getInstance()->f1HelpIsHandledByToolBar() || help.onF1Help()) return;
    if (const Gq_Application* application = Gq_Application::getInstance())
        help.showHelpContents(application->getHelpFileName());
}
