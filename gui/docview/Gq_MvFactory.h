#pragma once

#include <QObject>
#include <map>
#include <vector>

#include "gui/docview/Gq_MvDataCollector.h"
#include "gui/docview/Gq_MvModel.h"

// One kind of document. A program derives from it, says which files it creates, opens and saves, makes its
// own model and view, and gives it to Gq_MvApplication::addFactory. A *model type* is a number of the
// factory's own choice, which the framework only passes on.
//
// Its commands are on the route of each of its documents, in the main window and floating.
class DORVEL_API Gq_MvFactory : public QObject, public Gq_Initializable, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    enum LoadModelType { LoadNew, LoadOpen };

    Gq_MvFactory() = default;
    // Deletes its documents without a question; not their views.
    ~Gq_MvFactory() override;

    QObject* qObject() { return this; }
    // The help file with the topics of its documents' commands.
    virtual QString getHelpFileName() const { return helpFileName_; }
    virtual void setHelpFileName(const QString& name) { helpFileName_ = name; }

    // Loads the file, also when it is open already; an empty name makes a new document. Null when that
    // fails, which the model has told the user. Its window shows from the event loop.
    Gq_MvModel* openModelFile(const QString& fileName, int modelType = 0);
    // Does what openModelFile does, for a document that may have several files.
    virtual Gq_MvModel* doLoadModelActions(LoadModelType type, int modelType,
                                           const Gq_MvModelFileNames& fileNames);

    // The open documents, the oldest first.
    std::vector<Gq_MvModel*> getModels() const { return models_; }
    int getModelCount() const { return static_cast<int>(models_.size()); }
    // The open document of that file, or null.
    Gq_MvModel* getModel(const QString& fileName) const;

    // Makes a document that is still empty. A program overrides it to make its own model.
    virtual Gq_MvModel* createModel(int modelType);
    // Makes the windows of a document that has been loaded, and another for "window-new". Answers how many it
    // has made.
    virtual int createViewsAndFrames(Gq_MvModel* model);
    // Null without a main window.
    virtual Gq_MvViewFrame* createViewAndFrame(Gq_MvModel* model);
    // Null unless the parent is a workspace.
    virtual Gq_MvViewFrame* createViewFrame(Gq_MvModel* model, QWidget* parent);
    virtual Gq_MvView* createView(Gq_MvModel* model, Gq_MvViewFrame* frame);

    // The type's name and its next number: "Untitled1". Numbers never come again.
    virtual QString createTitle(const Gq_MvModel* model);
    virtual QString getModelTypeName(int modelType);
    // The number that the last title of this type got; with `increment` the next one.
    virtual int getModelTypeSuffix(int modelType, bool increment);
    // The menus while one of its documents is active; they stay the factory's. Null for the main window's
    // own.
    virtual Gq_MenuData* getMenuData(Gq_MvViewFrame*, Gq_MvView*) { return nullptr; }

    // Calls those of the next four that the collector wants.
    virtual void addData(Gq_MvDataCollector& collector);
    // Adds the kinds of file that the factory creates: by default one, named after the class.
    virtual void addNewFileData(Gq_MvDataCollector& collector);
    // Adds the kinds of file that the factory opens: by default "All Files", unless the collector has that.
    virtual void addOpenFileData(Gq_MvDataCollector& collector);
    // Adds the kinds of file in which a document can be saved. By default there is none, and Save As saves
    // nothing.
    virtual void addSaveFileAsData(Gq_MvDataCollector&) {}
    virtual void addModifiedFileData(Gq_MvDataCollector& collector);

signals:
    void modelLoaded(Gq_MvModel* model);

protected slots:
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }

protected:
    // The place to give Gq_CmdManager the factory's own commands. It is called before defineCmdTargets.
    virtual void defineCmds() {}
    void addModel(Gq_MvModel* model) { models_.push_back(model); }
    void removeModel(Gq_MvModel* model) { std::erase(models_, model); }
    void ensureViewsAndFramesAreInitialized(Gq_MvModel* model);

    void initialize() override;
    QObject* getTargetObject() override { return this; }
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;

private:
    friend class Gq_MvModel;

    QString helpFileName_;
    std::vector<Gq_MvModel*> models_;
    std::map<int, int> lastSuffixOfType_;
};
