#include "gui/docview/Gq_MvApplication.h"

#include <QFileInfo>
#include <QScopedValueRollback>
#include <QSessionManager>
#include <algorithm>

#include "foundation/portability/components/CitP_Factory.h"
#include "foundation/portability/files/Port_Env.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/detail/Closing.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/dialogs/Gq_NewDialog.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/detail/Commands.h"
#include "gui/docview/detail/FileDialog.h"

namespace {

constexpr gui::CommandRange kRecentFiles{"file-mru-file", 16};
constexpr int kNumberedRecentFiles = 9;

Gq_MvApplication* theApplication = nullptr;

void warn(const QString& text) { Gq_MessageBox::warning(gui::shownAsText(text), QMessageBox::Ok); }

Gq_HelpManager& help() { return *Gq_HelpManager::getInstance(); }

void openAddress(const QString& address) {
    if (!address.isEmpty()) help().openWebBrowser(address.toUtf8());
}

bool runNewFileComponent() {
    CitP::Factory::LoadLibraryFactory("libGuiParts", CitP::Factory::Optional);
    const auto dialog = CitP::Factory::CreateInstanceRef(Gq_MvApplication::newFileComponentClassId)
                            .query<Gq_INewFileDialog>();
    if (!dialog) return false;
    dialog->runNewFile(true, Gq_MvMainFrame::getInstance());
    return true;
}

}  // namespace

Gq_MvApplication::Gq_MvApplication(int& argc, char** argv) : Gq_Application(argc, argv) {
    theApplication = this;
    Gq_CmdManager::getInstance()->setDropFallbacks(&Gq_MvMainFrame::getInstance,
                                                   [this](const QString& file) { return openFile(file); });
    connect(this, &QGuiApplication::commitDataRequest, this, &Gq_MvApplication::settleForLogout);
    connect(this, &QGuiApplication::saveStateRequest, this, [this] { logoutGoesOn_ = true; });
}

Gq_MvApplication::~Gq_MvApplication() {
    Gq_CmdManager::getInstance()->setDropFallbacks({}, {});
    for (const Gq_MvFactory* factory : factories_) factory->disconnect(this);
    theApplication = nullptr;
}

Gq_MvApplication* Gq_MvApplication::getInstance() { return theApplication; }

void Gq_MvApplication::initialize() {
    Gq_Application::initialize();
    defineCmdTargets();
}

void Gq_MvApplication::defineCmdTargets() {
    const gui::CommandBinding bindings[] = {
        {fileExitName(), SLOT(onFileExitCmd())},
        {fileNewName(), SLOT(onFileNewCmd())},
        {fileOpenName(), SLOT(onFileOpenCmd())},
        {helpWhatIsThisName(), SLOT(onHelpWhatsThisCmd())},
        {helpHelpTopicsName(), SLOT(onHelpTopicsCmd())},
        {helpOnlineDocumentationName(), SLOT(onHelpOnlineDocsCmd())},
        {helpSupportHomeName(), SLOT(onHelpSupportHomeCmd())},
        {helpAppNotesHomeName(), SLOT(onHelpAppNotesHomeCmd())},
        {helpUserForumName(), SLOT(onHelpUserForumCmd())},
        {helpOpenSupportCaseName(), SLOT(onHelpTivoroHomeCmd())},
        {helpDorvelHomePageName(), SLOT(onHelpDorvelHomeCmd())},
        {helpAboutName(), SLOT(onHelpAboutCmd())},
    };
    for (const gui::CommandBinding& binding : bindings) defineCmdHandler(binding.name, binding.handler);
    defineCmdUpdater(fileMRUName(), SLOT(onUpdateFileMruListCmd(Gq_MvCmdWidget*)));
    defineCmdHandlerRange(kRecentFiles.baseName, 1, kRecentFiles.count, SLOT(onFileMruFileCmd(int)));
}

bool Gq_MvApplication::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    if (!hasCmdHandler(cmdId)) return false;
    helpFileName = getHelpFileName();
    return true;
}

void Gq_MvApplication::addFactory(Gq_MvFactory* factory) {
    if (!factory) return;
    factory->ensureInitializedNow();
    factories_.push_back(factory);
    connect(factory, &QObject::destroyed, this, [this, factory] { std::erase(factories_, factory); });
    emit factoryAdded(factory);
}

void Gq_MvApplication::removeFactory(Gq_MvFactory* factory) {
    if (const auto found = std::ranges::find(factories_, factory); found != factories_.end())
        factories_.erase(found);
    emit factoryRemoved(factory);
}

bool Gq_MvApplication::hasFactory(const Gq_MvFactory* factory) const {
    return std::ranges::find(factories_, factory) != factories_.end();
}

void Gq_MvApplication::addFactoryData(Gq_MvDataCollector& collector) {
    for (Gq_MvFactory* factory : getFactories()) factory->addData(collector);
}

void Gq_MvApplication::doNewFileActions() {
    if (runNewFileComponent()) return;
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantNewFileData);
    getNewFileData(collector);
    if (collector.getNewFileDataCount() == 0) return warn(tr("This program cannot create new files"));

    const Gq_MvNewFileData first = collector.getNewFileData(0);
    const Gq_MvNewFileChoice choice = collector.getNewFileDataCount() > 1
                                          ? getUsersNewFileChoice(collector)
                                          : Gq_MvNewFileChoice{first.factory, first.modelType};
    if (choice.factory) doNewFilePrimitive(choice);
}

Gq_MvNewFileChoice Gq_MvApplication::getUsersNewFileChoice(Gq_MvDataCollector& collector) {
    const gui::DialogHolder dialog(new Gq_NewDialog);
    initializeNewDialog(*dialog, collector);
    if (dialog->exec() != QDialog::Accepted || !dialog) return {};
    const Gq_MvNewFileData entry = collector.getNewFileData(dialog->getSelectedIndex());
    return {entry.factory, entry.modelType};
}

void Gq_MvApplication::initializeNewDialog(Gq_NewDialog& dialog, Gq_MvDataCollector& collector) {
    for (int index = 0; index < collector.getNewFileDataCount(); ++index)
        dialog.addItem(collector.getNewFileData(index).description);
}

void Gq_MvApplication::doNewFilePrimitive(const Gq_MvNewFileChoice& choice) {
    if (choice.factory) choice.factory->openModelFile({}, choice.modelType);
}

void Gq_MvApplication::doOpenFileActions() {
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantOpenFileData);
    getOpenFileData(collector);
    if (collector.getOpenFileDataCount() == 0) return warn(tr("This program cannot open files"));
    const Gq_MvOpenFileChoice choice = getUsersOpenFileChoice(collector, false);
    if (choice.factory && choice.fileNames.size() > 0) doOpenFilePrimitive(choice);
}

Gq_MvOpenFileChoice Gq_MvApplication::getUsersOpenFileChoice(Gq_MvDataCollector& collector,
                                                             bool withAllFilesEntry) {
    const gui::ChosenFile file =
        gui::askForFile(gui::FilePurpose::Open, fileDialogDirectory_,
                        collector.getOpenFileDataFilters(withAllFilesEntry), fileOpenDialogFilter_);
    if (file.name.isEmpty()) return {};
    const int index = collector.getOpenFileDataIndexUsingFileName(file.name);
    if (index < 0) return doUnsupportedOpenFileProcessing(collector, file.name);

    fileOpenDialogFilter_ = file.filter;
    fileDialogDirectory_ = QFileInfo(file.name).absolutePath();
    const Gq_MvOpenFileData entry = collector.getOpenFileData(index);
    return {entry.factory, entry.modelType, file.name};
}

Gq_MvOpenFileChoice Gq_MvApplication::doUnsupportedOpenFileProcessing(Gq_MvDataCollector&,
                                                                      const QString& fileName) {
    warn(tr("This program does not know how to open the file named\n'%1',\nor any file with the extension "
            "'%2'")
             .arg(fileName, QFileInfo(fileName).suffix()));
    return {};
}

bool Gq_MvApplication::doOpenFilePrimitive(const Gq_MvOpenFileChoice& choice) {
    if (!choice.factory || choice.fileNames.size() == 0) return false;
    Gq_MvModel* const open = choice.factory->getModel(choice.fileNames[0]);
    if (open) open->activateMainView();
    return open ||
           choice.factory->doLoadModelActions(Gq_MvFactory::LoadOpen, choice.modelType, choice.fileNames);
}

bool Gq_MvApplication::openFile(const QString& fileName) {
    const QString name = fileName;  // it may stand in the list of recent files, which opening changes
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantOpenFileData);
    getOpenFileData(collector);
    Gq_MvOpenFileChoice choice = getOpenMruFileChoice(collector, name);
    if (!choice.factory) choice = doUnsupportedOpenMruFileProcessing(collector, name);
    return choice.factory && doOpenFilePrimitive(choice);
}

Gq_MvOpenFileChoice Gq_MvApplication::getOpenMruFileChoice(Gq_MvDataCollector& collector,
                                                           const QString& fileName) {
    for (int index = 0; index < collector.getOpenFileDataCount(); ++index) {
        const Gq_MvOpenFileData entry = collector.getOpenFileData(index);
        if (Gq_MvDataCollector::hasExtension(fileName, entry.extensions, false))
            return {entry.factory, entry.modelType, fileName};
    }
    return {};
}

void Gq_MvApplication::onUpdateFileMruListCmd(Gq_MvCmdWidget* cmdWidget) {
    const Gq_RecentFileList& files = *getRecentFileList();
    int listed = 0;
    for (int index = 0; index < kRecentFiles.count && files.at(index) != files.end(); ++index) {
        const QString& name = *files.at(index);
        if (name.isEmpty()) continue;
        const QString text =
            listed < kNumberedRecentFiles ? gui::numberedItem(listed, name) : gui::withoutMnemonic(name);
        cmdWidget->addMenuItemReplacement(kRecentFiles.idOf(index), text);
        ++listed;
    }
}

void Gq_MvApplication::onFileMruFileCmd(int cmdId) {
    const Gq_RecentFileList& files = *getRecentFileList();
    const int index = kRecentFiles.indexOf(cmdId);
    if (index >= 0 && files.at(index) != files.end()) doOpenMruFileActions(QString(*files.at(index)));
}

void Gq_MvApplication::doOpenMruFileActions(const QString& fileName) {
    if (openFile(fileName)) return;
    warn(tr("'%1' could not be opened").arg(fileName));
    getRecentFileList()->remove(fileName);
}

bool Gq_MvApplication::doExitApplicationActions(bool exitWhenDone) {
    {
        const gui::Closing closing(gui::Closing::kDocuments);
        Gq_MvDataCollector collector(Gq_MvDataCollector::WantModifiedFileData);
        getModifiedFileData(collector);
        const Gq_MvModifiedFileChoice choice = collector.getModifiedFileDataCount() > 0
                                                   ? getUsersModifiedFileChoice(collector)
                                                   : Gq_MvModifiedFileChoice();
        if (!choice.continueWithOperation() || !doModifiedFileChoicePrimitive(choice)) return false;
    }
    if (exitWhenDone) doExitPrimitive();
    return true;
}

Gq_MvModifiedFileChoice Gq_MvApplication::getUsersModifiedFileChoice(Gq_MvDataCollector& collector) {
    return Gq_MvModifiedFileChoice::getUsersChoice(collector, mainWidget());
}

void Gq_MvApplication::doExitPrimitive() {
    setExitingFlag(true);
    closeAllWindows();
    if (const Gq_MvMainFrame* mainFrame = Gq_MvMainFrame::getInstance(); mainFrame && !mainFrame->isClosing())
        setExitingFlag(false);
}

// Later the desktop no longer waits for an answer.
void Gq_MvApplication::settleForLogout(QSessionManager& session) {
    logoutGoesOn_ = true;
    giveUpAgreedChanges();
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantModifiedFileData);
    getModifiedFileData(collector);
    if (collector.getModifiedFileDataCount() == 0 || !session.allowsInteraction()) return;
    if (gui::Closing::isUnderWay() || !doExitApplicationActions(false))
        session.cancel();
    else
        logoutSocket_ = activeSocket_;
}

// The user has said that these needn't be saved, and they are still the same.
void Gq_MvApplication::giveUpAgreedChanges() {
    if (!logoutSocket_) return;
    for (const Gq_MvFactory* factory : getFactories())
        for (Gq_MvModel* model : factory->getModels())
            if (model->changesMayGo_) model->giveUpChanges();
}

// Nobody tells that a logout has been called off. But the session manager then has something to say that is
// neither a request to save nor the end.
bool Gq_MvApplication::notify(QObject* receiver, QEvent* event) {
    if (event->type() != QEvent::SockAct || !isGuiThread()) return Gq_Application::notify(receiver, event);
    const QScopedValueRollback socket(activeSocket_, receiver);
    const bool isNews = receiver == logoutSocket_ && !isSavingSession();
    if (isNews) logoutGoesOn_ = false;
    const bool handled = Gq_Application::notify(receiver, event);
    if (isNews && !logoutGoesOn_) logoutSocket_ = nullptr;
    return handled;
}

bool Gq_MvApplication::event(QEvent* event) {
    if (event->type() == QEvent::Quit) giveUpAgreedChanges();
    return Gq_Application::event(event);
}

void Gq_MvApplication::onHelpWhatsThisCmd() {
    Gq_CmdManager& registry = *Gq_CmdManager::getInstance();
    registry.isShiftF1Mode() ? registry.exitShiftF1Mode() : registry.enterShiftF1Mode();
}

void Gq_MvApplication::onHelpTopicsCmd() { help().showHelpContents(getHelpFileName()); }

void Gq_MvApplication::onHelpOnlineDocsCmd() {
    if (const char* manuals = Port_Env::GetDocFileName("manuals", true))
        help().runPDFReader(manuals);
    else
        help().runWebBrowser((help().GetRedirectUrl() + "&topic=online-books").toUtf8());
}

void Gq_MvApplication::onHelpSupportHomeCmd() { openAddress(help().getDorvelSupportHomeUrl()); }

void Gq_MvApplication::onHelpAppNotesHomeCmd() { openAddress(help().getDorvelAppNotesHomeUrl()); }

void Gq_MvApplication::onHelpTivoroHomeCmd() { openAddress(help().getDorvelTivoroHomeUrl()); }

void Gq_MvApplication::onHelpUserForumCmd() { openAddress(help().getDorvelUserForumUrl()); }

void Gq_MvApplication::onHelpDorvelHomeCmd() { openAddress(help().getDorvelHomeUrl()); }
