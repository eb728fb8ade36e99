#pragma once

#include <QObject>
#include <vector>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/docview/Gq_MvCmdTarget.h"
#include "gui/docview/Gq_MvModelFileNames.h"

class Gq_MenuData;
class Gq_MvDataCollector;
class Gq_MvFactory;
class Gq_MvView;
class Gq_MvViewFrame;

// The base of what a document tells its views about a change.
class DORVEL_API Gq_MvModelChange {
public:
    virtual ~Gq_MvModelChange() = default;
};

enum class Gq_MvCloseFileChoice : int { CancelClose = -1, DiscardChanges = 0, SaveChanges = 1 };

// Where the user wants a document saved. Without a file name he has chosen nothing.
struct Gq_MvSaveFileAsChoice {
    QString extensions{};
    QString defaultExtension{};
    Gq_MvModelFileNames fileNames{};
};

// A document. A program derives from it, overrides onOpenModel, onSaveModel and deleteContents, and calls
// setModified; the questions around saving and closing are asked here. It handles "file-close", "file-save"
// and "file-save-as", and passes other commands to its factory.
//
// It belongs to its factory, and deletes itself from the event loop when its last view has gone.
class DORVEL_API Gq_MvModel : public QObject, public Gq_Initializable, public Gq_MvCmdTarget {
    Q_OBJECT
    Q_PROPERTY(bool isModified READ isModified WRITE setModified)
    Q_PROPERTY(QString fileName READ getFileName WRITE setFileName)
    Q_PROPERTY(QString title READ getTitle WRITE setTitle)

public:
    explicit Gq_MvModel(Gq_MvFactory* factory = nullptr, int modelType = 0);
    // Its views stay, without a model.
    ~Gq_MvModel() override;

    QObject* qObject() { return this; }
    Gq_MvFactory* getFactory() const { return factory_; }
    int getModelType() const { return modelType_; }

    virtual QString getFileName() const { return fileName_; }
    // The file's name, or the title for a document that has no file yet.
    virtual QString getNonEmptyFileName() const;
    // The title that was set; else the file's name without its folder; else "Untitled1" and so on.
    virtual QString getTitle() const;
    // Whether that names the same file, however it is written.
    bool hasFileName(const QString& fileName) const;
    bool isModified() const { return modified_; }

    // Without it a document stays alive, and keeps its contents, when its views have gone.
    void setAutoDelete(bool autoDelete) { autoDelete_ = autoDelete; }
    bool isAutoDelete() const { return autoDelete_; }

    // The views of the document, except those in windows that are closed and only wait to be deleted.
    std::vector<Gq_MvView*> getViews() const;
    int getViewCount() const { return static_cast<int>(getViews().size()); }
    // The menus while this view is active; by default what the factory answers.
    virtual Gq_MenuData* getMenuData(Gq_MvViewFrame* frame, Gq_MvView* view);
    // Brings the document's first view before the user.
    virtual void activateMainView();
    // Calls onModelChanged of every view. The change stays the caller's.
    virtual void broadcastModelChange(Gq_MvModelChange* change);

    // These three tell the user of their own failures and answer false. An override of the last two does its
    // work and then calls the base, which takes the name and, on saving, clears the modified flag.
    virtual bool onNewModel() { return true; }
    virtual bool onOpenModel(const QString& fileName);
    virtual bool onSaveModel(const QString& fileName);
    // All names of the document that is being loaded or saved; null outside those three.
    static const Gq_MvModelFileNames* getExtendedFileNames();
    static void setExtendedFileNames(const Gq_MvModelFileNames* names);
    // Closes the views. When none is left, an auto-delete document is emptied and deleted.
    virtual void onCloseModel();
    // Clears the file's name, the title and the modified flag. An override also frees the program's own data.
    virtual void deleteContents();

    // Called when the frame is to close. True when the document stays open in another frame, or may go.
    virtual bool viewFrameWantsToClose(Gq_MvViewFrame* frame);
    // Asks about changes, and saves them if so wanted; with `closeNow` it then closes the document. False
    // when the user cancels or the saving fails.
    virtual bool doCloseFileActions(bool closeNow);
    bool isDoingCloseFileActions() const { return doingCloseFileActions_; }
    // Asks for a name when there is none, or the file can't be written.
    virtual bool doSaveFileActions();
    virtual bool doSaveFileAsActions();

public slots:
    // Ignores an empty name. Enters the name among the recent files.
    virtual void setFileName(const QString& fileName);
    // An empty one brings the default back.
    virtual void setTitle(const QString& title);
    virtual void setModified(bool isModified);

    virtual void onFileCloseCmd() { doCloseFileActions(true); }
    virtual void onFileSaveCmd() { doSaveFileActions(); }
    virtual void onUpdateFileSaveCmd(Gq_MvCmdWidget* widget);
    virtual void onFileSaveAsCmd() { doSaveFileAsActions(); }

signals:
    void fileNameChanged(const QString& newFileName);
    void titleChanged(const QString& newTitle);
    void modificationChanged(bool isModified);
    // Emitted from the constructor and the destructor of Gq_MvView: don't use the view as its derived class.
    // Connect a slot that closes windows or quits with Qt::QueuedConnection; a removed view has gone by then.
    void viewAdded(Gq_MvView* view);
    void viewRemoved(Gq_MvView* view);
    void lastViewRemoved(Gq_MvView* view);
    void modelChanged(Gq_MvModelChange* modelChange);

protected slots:
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }

protected:
    // The steps of the flows above, for programs that want one of them otherwise.
    virtual void addFileNameToRecentFileList(const QString& fileName);
    virtual Gq_MvCloseFileChoice getUsersCloseFileChoice();
    virtual void getSaveFileAsData(Gq_MvDataCollector& collector);
    virtual Gq_MvSaveFileAsChoice getUsersSaveFileAsChoice(Gq_MvDataCollector& collector);
    // Called for a name whose extension isn't listed. Appends that of the collector's entry `index`, and asks
    // before this would replace a file.
    virtual Gq_MvSaveFileAsChoice doUnsupportedSaveFileAsProcessing(Gq_MvDataCollector& collector,
                                                                    const QString& fileName, int index);
    virtual bool doSaveFilePrimitive(const Gq_MvModelFileNames& fileNames);
    virtual void doCloseModelPrimitive() { onCloseModel(); }
    virtual void destroyAllViews();

    void addView(Gq_MvView* view);
    void removeView(Gq_MvView* view);

    void initialize() override { defineCmdTargets(); }
    void defineCmdTargets() override;
    QObject* getTargetObject() override { return this; }
    bool onCmdRequest(Gq_MvCmdRequest* request) override;
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;

private:
    friend class Gq_MvApplication;
    friend class Gq_MvFactory;
    friend class Gq_MvModifiedFileChoice;
    friend class Gq_MvView;

    // Its last window has been closed, with the user's leave; the event loop does the rest.
    bool isAboutToGo() const { return !views_.empty() && getViews().empty(); }
    // False, and the user is told, when another document that he sees has this file: each would undo what the
    // other saves.
    bool isFreeToTake(const QString& fileName) const;
    // Marks the document as unmodified, so that closing it asks no more. The changes count again if it then
    // stays open, since one of the windows has refused to close; at a logout always, since another program
    // may call that off.
    void giveUpChanges();

    Gq_MvFactory* const factory_;
    const int modelType_;
    std::vector<Gq_MvView*> views_;
    QString fileName_;
    QString title_;
    mutable QString defaultTitle_;
    bool modified_ = false;
    bool changesMayGo_ = false;  // the user has given them up, and nothing has changed since
    bool autoDelete_ = true;
    bool doingCloseFileActions_ = false;
};
