#include "gui/docview/Gq_MvModel.h"

#include <QDir>
#include <QFileInfo>
#include <QPointer>
#include <QScopeGuard>
#include <QScopedValueRollback>

#include "foundation/portability/files/Port_File.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/detail/Closing.h"
#include "gui/dialogs/Gq_MessageBox.h"
#include "gui/docview/Gq_MvApplication.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/docview/Gq_MvViewFrame.h"
#include "gui/docview/detail/Commands.h"
#include "gui/docview/detail/FileDialog.h"

namespace {

const Gq_MvModelFileNames* extendedFileNames = nullptr;

QString identityOf(const QString& fileName) {
    const QFileInfo file(fileName);
    return file.exists() ? file.canonicalFilePath() : QDir::cleanPath(file.absoluteFilePath());
}

bool mayReplace(const QString& fileName) {
    const QFileInfo file(fileName);
    if (!file.exists() && !file.isSymLink()) return true;
    constexpr int kYes = 0, kNo = 1;
    const QString question = Gq_MvModel::tr("'%1' already exists.\nDo you want to replace it?").arg(fileName);
    return Gq_MessageBox::warning(gui::shownAsText(question), Gq_MvModel::tr("&Yes"), Gq_MvModel::tr("&No"),
                                  QString(), kNo, kNo) == kYes;
}

}  // namespace

Gq_MvModel::Gq_MvModel(Gq_MvFactory* factory, int modelType)
    : QObject(factory), factory_(factory), modelType_(modelType) {
    if (factory_) factory_->addModel(this);
}

Gq_MvModel::~Gq_MvModel() {
    if (factory_) factory_->removeModel(this);
}

const Gq_MvModelFileNames* Gq_MvModel::getExtendedFileNames() { return extendedFileNames; }

void Gq_MvModel::setExtendedFileNames(const Gq_MvModelFileNames* names) { extendedFileNames = names; }

QString Gq_MvModel::getNonEmptyFileName() const {
    const QString name = getFileName();
    return name.isEmpty() ? getTitle() : name;
}

bool Gq_MvModel::hasFileName(const QString& fileName) const {
    const QString own = getFileName();
    return !own.isEmpty() && !fileName.isEmpty() && identityOf(own) == identityOf(fileName);
}

void Gq_MvModel::setFileName(const QString& fileName) {
    if (fileName.isEmpty() || fileName == fileName_) return;
    const QString name = fileName_ = fileName;
    const QPointer<Gq_MvModel> alive = this;
    emit fileNameChanged(name);
    if (!alive) return;
    addFileNameToRecentFileList(name);

    const QString filePart = QFileInfo(name).fileName();
    if (filePart.isEmpty() || filePart == defaultTitle_) return;
    defaultTitle_ = filePart;
    if (title_.isEmpty()) emit titleChanged(filePart);
}

void Gq_MvModel::addFileNameToRecentFileList(const QString& fileName) {
    if (Gq_MvApplication* const application = Gq_MvApplication::getInstance())
        application->getRecentFileList()->push_front(fileName);
}

QString Gq_MvModel::getTitle() const {
    if (!title_.isEmpty()) return title_;
    if (defaultTitle_.isEmpty() && factory_) defaultTitle_ = factory_->createTitle(this);
    return defaultTitle_;
}

void Gq_MvModel::setTitle(const QString& title) {
    const QString old = getTitle();
    title_ = title;
    if (const QString now = getTitle(); now != old) emit titleChanged(now);
}

void Gq_MvModel::setModified(bool isModified) {
    changesMayGo_ = false;
    if (std::exchange(modified_, isModified) == isModified) return;
    emit modificationChanged(isModified);
    Gq_MvMainFrame::requestCmdWidgetUpdate();
}

std::vector<Gq_MvView*> Gq_MvModel::getViews() const {
    std::vector<Gq_MvView*> open = views_;
    std::erase_if(open,
                  [](Gq_MvView* view) { return view->getViewFrame() && view->getViewFrame()->isClosed(); });
    return open;
}

void Gq_MvModel::addView(Gq_MvView* view) {
    views_.push_back(view);
    emit viewAdded(view);
}

void Gq_MvModel::removeView(Gq_MvView* view) {
    if (std::erase(views_, view) == 0) return;
    const QPointer<Gq_MvModel> alive = this;
    emit viewRemoved(view);
    if (!alive || !views_.empty()) return;
    emit lastViewRemoved(view);
    if (alive) doCloseModelPrimitive();
}

Gq_MenuData* Gq_MvModel::getMenuData(Gq_MvViewFrame* frame, Gq_MvView* view) {
    return factory_ ? factory_->getMenuData(frame, view) : nullptr;
}

void Gq_MvModel::activateMainView() {
    if (const std::vector<Gq_MvView*> views = getViews(); !views.empty()) views.front()->setActiveWindow();
}

void Gq_MvModel::broadcastModelChange(Gq_MvModelChange* change) { emit modelChanged(change); }

bool Gq_MvModel::onOpenModel(const QString& fileName) {
    setFileName(fileName);
    return true;
}

bool Gq_MvModel::onSaveModel(const QString& fileName) {
    setFileName(fileName);
    setModified(false);
    return true;
}

void Gq_MvModel::onCloseModel() {
    destroyAllViews();
    if (!autoDelete_ || !views_.empty()) return;
    deleteContents();
    deleteLater();
}

void Gq_MvModel::deleteContents() {
    modified_ = false;
    fileName_ = title_ = defaultTitle_ = QString();
}

void Gq_MvModel::destroyAllViews() {
    QList<QPointer<Gq_MvViewFrame>> frames;
    for (Gq_MvView* view : getViews())
        if (!frames.contains(view->getViewFrame())) frames << view->getViewFrame();
    for (Gq_MvViewFrame* frame : frames)
        if (frame) frame->destroyModelViewsAndMaybeClose(this);
}

bool Gq_MvModel::viewFrameWantsToClose(Gq_MvViewFrame* frame) {
    return getViewCount() > (frame ? frame->getViewCount(this) : 0) || doCloseFileActions(false);
}

bool Gq_MvModel::doCloseFileActions(bool closeNow) {
    // The program may delete the document while the user is asked.
    const QPointer<Gq_MvModel> alive = this;
    const auto afterwards = qScopeGuard([alive, outer = std::exchange(doingCloseFileActions_, true)] {
        if (alive) alive->doingCloseFileActions_ = outer;
    });
    if (isModified()) {
        const gui::Closing closing(gui::Closing::kDocuments);
        const Gq_MvCloseFileChoice choice = getUsersCloseFileChoice();
        if (!alive) return true;
        const bool discards = choice == Gq_MvCloseFileChoice::DiscardChanges;
        if (!discards && (choice != Gq_MvCloseFileChoice::SaveChanges || !doSaveFileActions())) return false;
        if (discards && closeNow) giveUpChanges();
    }
    if (closeNow && alive) doCloseModelPrimitive();
    return true;
}

void Gq_MvModel::giveUpChanges() {
    if (!isModified()) return;
    // The event loop deletes it when the closing is over, which a timer wouldn't wait for while a window that
    // is being closed asks something.
    auto* const closing = new QObject;
    connect(closing, &QObject::destroyed, this, [this, closes = !qGuiApp->isSavingSession()] {
        const Gq_MvMainFrame* const mainFrame = Gq_MvMainFrame::getInstance();
        if (isModified() || (closes && (getViewCount() == 0 || (mainFrame && mainFrame->isClosing()))))
            return;
        setModified(true);
        changesMayGo_ = true;
    });
    closing->deleteLater();
    setModified(false);
}

Gq_MvCloseFileChoice Gq_MvModel::getUsersCloseFileChoice() {
    constexpr int kYes = 0, kNo = 1, kCancel = 2;
    const QString question = tr("Do you want to save the changes you made to '%1'?").arg(getTitle());
    const int answer = Gq_MessageBox::warning(gui::shownAsText(question), tr("&Yes"), tr("&No"), tr("Cancel"),
                                              kYes, kCancel);
    if (answer == kYes) return Gq_MvCloseFileChoice::SaveChanges;
    return answer == kNo ? Gq_MvCloseFileChoice::DiscardChanges : Gq_MvCloseFileChoice::CancelClose;
}

void Gq_MvModel::onUpdateFileSaveCmd(Gq_MvCmdWidget* widget) {
    if (!getFileName().isEmpty()) widget->setEnabled(isModified());
}

bool Gq_MvModel::doSaveFileActions() {
    const QString name = getFileName();
    const bool needsAnotherName =
        name.isEmpty() ||
        (QFileInfo::exists(name) && !Port::File::canwrite(QFile::encodeName(name).constData()));
    return needsAnotherName ? doSaveFileAsActions() : doSaveFilePrimitive(name);
}

bool Gq_MvModel::doSaveFileAsActions() {
    Gq_MvDataCollector collector(Gq_MvDataCollector::WantSaveFileAsData);
    collector.setSaveFileAsModel(this);
    getSaveFileAsData(collector);
    const Gq_MvSaveFileAsChoice choice = getUsersSaveFileAsChoice(collector);
    return choice.fileNames.size() > 0 && isFreeToTake(choice.fileNames[0]) &&
           doSaveFilePrimitive(choice.fileNames);
}

bool Gq_MvModel::isFreeToTake(const QString& fileName) const {
    const Gq_MvApplication* const application = Gq_MvApplication::getInstance();
    for (const Gq_MvFactory* factory : application ? application->getFactories() : std::vector{factory_}) {
        const Gq_MvModel* const other = factory ? factory->getModel(fileName) : nullptr;
        if (!other || other == this || other->getViewCount() == 0) continue;
        const QString text =
            tr("'%1' is open in another window.\nClose it first, or choose another name.").arg(fileName);
        Gq_MessageBox::warning(gui::shownAsText(text), QMessageBox::Ok);
        return false;
    }
    return true;
}

void Gq_MvModel::getSaveFileAsData(Gq_MvDataCollector& collector) {
    if (factory_) factory_->addData(collector);
}

Gq_MvSaveFileAsChoice Gq_MvModel::getUsersSaveFileAsChoice(Gq_MvDataCollector& collector) {
    const gui::ChosenFile file = gui::askForFile(gui::FilePurpose::Save, getNonEmptyFileName(),
                                                 collector.getSaveFileAsDataFilters(false));
    if (file.name.isEmpty()) return {};
    const int index = collector.getSaveFileAsDataIndexUsingFileName(file.name);
    if (index < 0)
        return doUnsupportedSaveFileAsProcessing(collector, file.name,
                                                 collector.getSaveFileAsDataIndexUsingFilter(file.filter));
    const Gq_MvSaveFileAsData entry = collector.getSaveFileAsData(index);
    return {entry.extensions, entry.defaultExtension, file.name};
}

Gq_MvSaveFileAsChoice Gq_MvModel::doUnsupportedSaveFileAsProcessing(Gq_MvDataCollector& collector,
                                                                    const QString& fileName, int index) {
    Gq_MvSaveFileAsData entry = collector.getSaveFileAsData(index);
    if (entry.defaultExtension.isEmpty()) entry = collector.getSaveFileAsData(0);
    if (entry.defaultExtension.isEmpty()) return {};

    QString name = fileName;
    Gq_MvDataCollector::appendExtensionIfNeeded(name, entry.extensions, entry.defaultExtension, true);
    // The file dialog has asked only about the name that was typed.
    if (name != fileName && !mayReplace(name)) return {};
    return {entry.extensions, entry.defaultExtension, name};
}

bool Gq_MvModel::doSaveFilePrimitive(const Gq_MvModelFileNames& fileNames) {
    const QScopedValueRollback names(extendedFileNames, &fileNames);
    return onSaveModel(fileNames[0]);
}

void Gq_MvModel::defineCmdTargets() {
    defineCmdHandler(fileCloseName(), SLOT(onFileCloseCmd()));
    defineCmdHandler(fileSaveName(), SLOT(onFileSaveCmd()));
    defineCmdUpdater(fileSaveName(), SLOT(onUpdateFileSaveCmd(Gq_MvCmdWidget*)));
    defineCmdHandler(fileSaveAsName(), SLOT(onFileSaveAsCmd()));
}

bool Gq_MvModel::onCmdRequest(Gq_MvCmdRequest* request) {
    return Gq_MvCmdTarget::onCmdRequest(request) || (factory_ && factory_->onCmdRequest(request));
}

bool Gq_MvModel::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    return hasCmdHandler(cmdId) && gui::findCommandHelp(factory_, cmdId, helpFileName);
}
