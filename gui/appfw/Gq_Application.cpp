#include "gui/appfw/Gq_Application.h"

#include <QDeadlineTimer>
#include <QFileInfo>
#include <QPrinter>
#include <QScopedValueRollback>
#include <QThread>
#include <chrono>
#include <clocale>
#include <limits>
#include <thread>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/files/Port_Env.h"
#include "foundation/portability/messages/Port_Exception.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "gui/appfw/Gq_MainFrame.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/detail/Closing.h"
#include "gui/appfw/detail/Gq_FatalErrorMsgHandler.h"
#include "gui/appfw/detail/Gq_SplashScreen.h"
#include "gui/dialogs/Gq_AboutDialog.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kSplashTime = 3000ms;
constexpr auto kFirstIdleDelay = 200ms;
// For so long the idle loop works before events get their turn.
constexpr auto kIdleSlice = 10ms;
constexpr int kDefaultFixedFontSize = 10;
constexpr char kRecentFilesKey[] = "Recent File List";

constexpr struct {
    const char* name;
    QPageSize::PageSizeId id;
} kPageSizes[] = {
    {"A0", QPageSize::A0},           {"A1", QPageSize::A1},           {"A2", QPageSize::A2},
    {"A3", QPageSize::A3},           {"A4", QPageSize::A4},           {"A5", QPageSize::A5},
    {"A6", QPageSize::A6},           {"A7", QPageSize::A7},           {"A8", QPageSize::A8},
    {"A9", QPageSize::A9},           {"B0", QPageSize::B0},           {"B1", QPageSize::B1},
    {"B2", QPageSize::B2},           {"B3", QPageSize::B3},           {"B4", QPageSize::B4},
    {"B5", QPageSize::B5},           {"B6", QPageSize::B6},           {"B7", QPageSize::B7},
    {"B8", QPageSize::B8},           {"B9", QPageSize::B9},           {"C5E", QPageSize::C5E},
    {"Comm10E", QPageSize::Comm10E}, {"DLE", QPageSize::DLE},         {"Executive", QPageSize::Executive},
    {"Folio", QPageSize::Folio},     {"Ledger", QPageSize::Ledger},   {"Legal", QPageSize::Legal},
    {"Letter", QPageSize::Letter},   {"Tabloid", QPageSize::Tabloid},
};

const std::thread::id guiThread = std::this_thread::get_id();
Gq_Application* theApplication = nullptr;
bool wantsSplashScreen = true;

// To be called in a catch block.
[[noreturn]] void endForException() {
    QString text = Gq_Application::tr(
        "This application has discovered an exceptional condition from which it cannot recover.");
    try {
        throw;
    } catch (const Port::Exception& exception) {
        exception.report();
    } catch (const std::exception& exception) {
        text.prepend(gui::toQString(exception.what()));
    } catch (...) {
        // Of other exceptions nothing is known that could be told.
    }
    PORT_MESSAGE("GuiUtilities").issueFatal(1, "%s", Gq_String::convert(text));
}

void initializeNow(QObject* object) {
    if (auto* deferred = dynamic_cast<Gq_Initializable*>(object)) deferred->ensureInitializedNow();
}

}  // namespace

Gq_Application::Gq_Application(int& argc, char** argv) : QApplication(argc, argv) {
    std::setlocale(LC_NUMERIC, "C");  // Qt has just taken the user's locale
    setLibraryPathForQtPlugins();
    theApplication = this;
    appName_ = QFileInfo(arguments().value(0)).completeBaseName();
    connect(this, &QCoreApplication::aboutToQuit, this, &Gq_Application::finalize);
    idleTimer_.setSingleShot(true);
    connect(&idleTimer_, &QTimer::timeout, this, &Gq_Application::runIdleSteps);
}

Gq_Application::~Gq_Application() {
    delete splashScreen_;
    theApplication = nullptr;
}

Gq_Application* Gq_Application::getInstance() { return theApplication; }

bool Gq_Application::isGuiThread() { return std::this_thread::get_id() == guiThread; }

void Gq_Application::setCmdArgs(int argc, char** argv) {
    wantsSplashScreen = std::none_of(argv, argv + argc, [](QByteArrayView argument) {
        return argument.contains("nosplash") || argument.contains("intstyle");
    });
}

int Gq_Application::startup(QWidget* mainWidget) {
    if (theApplication) {
        theApplication->setMainWidget(mainWidget);
        const bool isNested = theApplication->thread()->loopLevel() > 0;
        if (!isNested) theApplication->run_ = std::make_unique<QObject>();
    }
    initializeNow(qApp);
    initializeNow(mainWidget);
    if (mainWidget) mainWidget->show();

    const Gq_FatalErrorMsgHandler fatalMessageBox;
    if (theApplication) theApplication->exceptionsAreFatal_ = true;
    const int exitCode = exec();
    if (theApplication) theApplication->exceptionsAreFatal_ = false;
    return exitCode;
}

QPrinter* Gq_Application::getPrinter() {
    if (!printer_) {
        const auto wanted = getPrinterPageSize(Port_Env::GetEnv("DOR_GUI_PRINTERPAGESIZE"));
        printer_ = std::make_unique<QPrinter>(QPrinter::ScreenResolution);
        printer_->setPageSize(QPageSize(wanted == QPageSize::Custom ? QPageSize::Letter : wanted));
    }
    return printer_.get();
}

QPageSize::PageSizeId Gq_Application::getPrinterPageSize(const char* name) {
    for (const auto& size : kPageSizes) {
        if (qstricmp(name, size.name) == 0) return size.id;
    }
    return QPageSize::Custom;
}

QFont Gq_Application::getFixedWidthFont() {
    static const char* const family = Port_Env::GetEnv("DOR_GUI_FIXEDWIDTHFONTFAMILYNAME");
    static const int size = QByteArray(Port_Env::GetEnv("DOR_GUI_FIXEDWIDTHFONTSIZE")).toInt();
    QFont font(family ? gui::toQString(family) : "Courier New", size >= 1 ? size : kDefaultFixedFontSize);
    font.setStyleHint(QFont::TypeWriter, QFont::PreferDefault);
    return font;
}

void Gq_Application::setLibraryPathForQtPlugins() {
    QStringList paths;
    for (const auto& folder : Port::DorvelPath::GetInstance())
        paths << Gq_String::convert(folder + "/lib/" + Port_Env::GetPlatformPath() + "/qtplugins");
    paths += libraryPaths();
    paths.removeDuplicates();
    setLibraryPaths(paths);
}

QSplashScreen* Gq_Application::getSplashScreen() {
    if (!std::exchange(hasMadeSplashScreen_, true)) splashScreen_ = new Gq_SplashScreen;
    return splashScreen_;
}

bool Gq_Application::isShowSplashScreen() { return wantsSplashScreen; }

void Gq_Application::showSplashScreen() {
    QSplashScreen* const splash = getSplashScreen();
    if (!splash) return;
    gui::showWithoutEvents(*splash);
    QTimer::singleShot(kSplashTime, splash, &QWidget::close);
    // The main window, which comes later, would cover it.
    if (const Gq_MainFrame* window = Gq_MainFrame::getInstance())
        connect(window, &Gq_MainFrame::justShownFirstTime, splash, &QWidget::raise);
}

void Gq_Application::showAboutDialog() {
    const QPixmap icon =
        mainWidget_ ? mainWidget_->windowIcon().pixmap(Gq_AboutDialog::kPictureSide) : QPixmap();
    const gui::DialogHolder about(new Gq_AboutDialog(Gq_AboutDialog::buildCaption(getAppName()),
                                                     Gq_AboutDialog::buildText(getAppName(), getAppVersion()),
                                                     &icon, mainWidget_));
    about->exec();
}

void Gq_Application::initialize() {
    if (const Gq_MainFrame* window = Gq_MainFrame::getInstance()) {
        if (isShowSplashScreen()) showSplashScreen();
        connect(window, &Gq_MainFrame::aboutToShowFirstTime, this,
                &Gq_Application::onMainWidgetAboutToShowFirstTime);
        connect(window, &Gq_MainFrame::justShownFirstTime, this,
                &Gq_Application::onMainWidgetJustShownFirstTime);
    }
    initializeSettings();
    loadSettings();
    defineCmds();
}

void Gq_Application::loadSettings() { recentFiles_ = settings_.readRecentFileListEntry(kRecentFilesKey); }

void Gq_Application::saveSettings() { settings_.writeEntry(kRecentFilesKey, recentFiles_); }

void Gq_Application::finalize() { saveSettings(); }

void Gq_Application::defineCmds() {
    Gq_CmdManager& commands = *Gq_CmdManager::getInstance();
    commands.defineCommonFileCmds();
    commands.defineCommonEditCmds();
    commands.defineCommonViewCmds();
    commands.defineCommonWindowCmds();
    commands.defineCommonHelpCmds();
}

void Gq_Application::onMainWidgetJustShownFirstTime() {
    QTimer::singleShot(kFirstIdleDelay, this, &Gq_Application::requestIdleProcessing);
}

void Gq_Application::requestIdleProcessing() {
    QTimer::singleShot(0, this, &Gq_Application::onStartIdleLoop);
}

void Gq_Application::onStartIdleLoop() {
    if (Gq_FatalErrorMsgHandler::isBoxOpen()) return;
    emit idleLoopStarted();
    idleStep_ = 0;
    isIdling_ = true;
    runIdleSteps();
}

void Gq_Application::runIdleSteps() {
    if (isInIdleStep_ || Gq_FatalErrorMsgHandler::isBoxOpen()) return;
    const QScopedValueRollback inside(isInIdleStep_, true);
    const QDeadlineTimer slice(kIdleSlice);
    while (isIdling_ && !slice.hasExpired()) {
        const int step = idleStep_;
        if (step < std::numeric_limits<int>::max()) ++idleStep_;
        // The loop may have been started anew meanwhile, and then goes on.
        if (!onIdle(step) && idleStep_ > 0) isIdling_ = false;
    }
    if (isIdling_) idleTimer_.start();
}

bool Gq_Application::onIdle(int) { return false; }

// Every event of every thread passes here. Receiver and event may be gone once it is delivered.
bool Gq_Application::notify(QObject* receiver, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
        case QEvent::MouseButtonPress:
        case QEvent::Wheel:
            if (receiver && receiver->isWidgetType()) isIdling_ = false;
            break;
        case QEvent::MouseButtonRelease:
        case QEvent::FocusIn:
            if (receiver && receiver->isWidgetType()) {
                const bool handled = deliver(receiver, event);
                requestIdleProcessing();
                return handled;
            }
            break;
        case QEvent::Close:
            if (auto* const window = qobject_cast<QWidget*>(receiver)) return deliverClose(*window, event);
            break;
        default:
            break;
    }
    return deliver(receiver, event);
}

// The main window may be any widget, so its closing is noticed here.
bool Gq_Application::deliverClose(QWidget& widget, QEvent* event) {
    const QPointer<QWidget> window = &widget;
    const bool isMainWidget = window == mainWidget_;
    gui::Closing closing(gui::Closing::kWindow);
    const bool handled = deliver(&widget, event);
    const bool staysOpen = !event->isAccepted() && window && window->isVisible();
    const bool refusesToQuit = staysOpen && window->windowType() != Qt::Dialog;
    const bool hasQuitWaited = closing.takeQuit();
    if (isMainWidget) hasClosedMainWidget_ = event->isAccepted();
    if ((isMainWidget && event->isAccepted()) || (hasQuitWaited && !refusesToQuit)) {
        QMetaObject::invokeMethod(run_ ? run_.get() : this, &Gq_Application::quit, Qt::QueuedConnection);
    } else if (hasQuitWaited && hasClosedMainWidget_) {
        window->setAttribute(Qt::WA_QuitOnClose);  // it may be a tool window
    }
    return handled;
}

bool Gq_Application::event(QEvent* event) {
    if (!gui::Closing::postpones(*event)) return QApplication::event(event);
    event->ignore();
    return true;
}

bool Gq_Application::isClosingWindow() const { return gui::Closing::isUnderWay(); }

// Qt lets no exception pass through its event loop, so this is the last place to catch one.
bool Gq_Application::deliver(QObject* receiver, QEvent* event) {
    try {
        return QApplication::notify(receiver, event);
    } catch (...) {
        if (!exceptionsAreFatal_) throw;
        // What fails while the program's last box is open would only open the next one.
        if (Gq_FatalErrorMsgHandler::isBoxOpen()) return false;
        endForException();
    }
}
