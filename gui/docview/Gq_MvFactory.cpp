#include "gui/docview/Gq_MvFactory.h"

#include <QMdiArea>
#include <QScopeGuard>

#include "gui/docview/Gq_MvMainFrame.h"
#include "gui/docview/Gq_MvMdiViewFrame.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/docview/detail/Commands.h"

namespace {

bool load(Gq_MvModel& model, Gq_MvFactory::LoadModelType type, const Gq_MvModelFileNames& fileNames) {
    const auto restoreNames = qScopeGuard(
        [outer = Gq_MvModel::getExtendedFileNames()] { Gq_MvModel::setExtendedFileNames(outer); });
    Gq_MvModel::setExtendedFileNames(&fileNames);
    return type == Gq_MvFactory::LoadNew ? model.onNewModel() : model.onOpenModel(fileNames[0]);
}

}  // namespace

Gq_MvFactory::~Gq_MvFactory() {
    for (Gq_MvModel* model : std::exchange(models_, {})) delete model;
}

void Gq_MvFactory::initialize() {
    defineCmds();
    defineCmdTargets();
}

Gq_MvModel* Gq_MvFactory::openModelFile(const QString& fileName, int modelType) {
    return doLoadModelActions(fileName.isEmpty() ? LoadNew : LoadOpen, modelType, fileName);
}

Gq_MvModel* Gq_MvFactory::doLoadModelActions(LoadModelType type, int modelType,
                                             const Gq_MvModelFileNames& fileNames) {
    Gq_MvModel* const model = createModel(modelType);
    if (!model) return nullptr;
    model->ensureInitializedNow();
    if (!load(*model, type, fileNames)) {
        const bool deletesItself = model->isAutoDelete();
        model->onCloseModel();
        if (!deletesItself) delete model;
        return nullptr;
    }
    createViewsAndFrames(model);
    ensureViewsAndFramesAreInitialized(model);
    emit modelLoaded(model);
    return model;
}

void Gq_MvFactory::ensureViewsAndFramesAreInitialized(Gq_MvModel* model) {
    for (Gq_MvView* view : model->getViews()) view->ensureInitializedNow();
    for (const Gq_MvView* view : model->getViews())
        if (view->getViewFrame()) view->getViewFrame()->ensureInitializedNow();
}

Gq_MvModel* Gq_MvFactory::getModel(const QString& fileName) const {
    for (Gq_MvModel* model : models_)
        if (!model->isAboutToGo() && model->hasFileName(fileName)) return model;
    return nullptr;
}

Gq_MvModel* Gq_MvFactory::createModel(int modelType) { return new Gq_MvModel(this, modelType); }

int Gq_MvFactory::createViewsAndFrames(Gq_MvModel* model) { return createViewAndFrame(model) ? 1 : 0; }

Gq_MvViewFrame* Gq_MvFactory::createViewAndFrame(Gq_MvModel* model) {
    const Gq_MvMainFrame* const mainFrame = Gq_MvMainFrame::getInstance();
    Gq_MvViewFrame* const frame = mainFrame ? createViewFrame(model, mainFrame->getMdiWorkspace()) : nullptr;
    if (!frame) return nullptr;
    if (Gq_MvView* const view = createView(model, frame)) frame->setCentralWidget(view);
    return frame;
}

Gq_MvViewFrame* Gq_MvFactory::createViewFrame(Gq_MvModel*, QWidget* parent) {
    return qobject_cast<QMdiArea*>(parent) ? new Gq_MvMdiViewFrame(parent) : nullptr;
}

Gq_MvView* Gq_MvFactory::createView(Gq_MvModel* model, Gq_MvViewFrame* frame) {
    return new Gq_MvView(model, frame, frame);
}

QString Gq_MvFactory::createTitle(const Gq_MvModel* model) {
    const int type = model->getModelType();
    return tr(getModelTypeName(type).toUtf8()) + QString::number(getModelTypeSuffix(type, true));
}

QString Gq_MvFactory::getModelTypeName(int) { return tr("Untitled"); }

int Gq_MvFactory::getModelTypeSuffix(int modelType, bool increment) {
    int& suffix = lastSuffixOfType_[modelType];
    if (increment || suffix == 0) ++suffix;
    return suffix;
}

void Gq_MvFactory::addData(Gq_MvDataCollector& collector) {
    if (collector.wantsNewFileData()) addNewFileData(collector);
    if (collector.wantsOpenFileData()) addOpenFileData(collector);
    if (collector.wantsSaveFileAsData()) addSaveFileAsData(collector);
    if (collector.wantsModifiedFileData()) addModifiedFileData(collector);
}

void Gq_MvFactory::addNewFileData(Gq_MvDataCollector& collector) {
    collector.addNewFileData(this, 0, QString::fromUtf8(metaObject()->className()) + " File");
}

void Gq_MvFactory::addOpenFileData(Gq_MvDataCollector& collector) {
    if (!collector.getOpenFileDataFilters(false).contains("*.*"))
        collector.addOpenFileData(this, 0, tr("All Files"), "*.*");
}

void Gq_MvFactory::addModifiedFileData(Gq_MvDataCollector& collector) {
    for (Gq_MvModel* model : models_)
        if (model->isModified() && !model->isAboutToGo())
            collector.addModifiedFileData(model, model->getNonEmptyFileName());
}

bool Gq_MvFactory::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    return hasCmdHandler(cmdId) && gui::findCommandHelp(this, cmdId, helpFileName);
}
