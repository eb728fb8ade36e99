#pragma once

#include <vector>

#include "foundation/portability/components/CitI_IInterface.h"
#include "gui/appfw/Gq_Application.h"
#include "gui/docview/Gq_MvCmdTarget.h"
#include "gui/docview/Gq_MvModelFileNames.h"
#include "gui/docview/Gq_MvModifiedFileChoice.h"

class Gq_MvMainFrame;
class Gq_NewDialog;

// What the user has chosen to create or to open. Without a factory he has chosen nothing.
struct Gq_MvNewFileChoice {
    Gq_MvFactory* factory = nullptr;
    int modelType = 0;
    Gq_MvModelFileNames fileNames{};
};

struct Gq_MvOpenFileChoice {
    Gq_MvFactory* factory = nullptr;
    int modelType = 0;
    Gq_MvModelFileNames fileNames{};
};

// What a component offers that runs "file-new" in place of the framework; see newFileComponentClassId.
class DORVEL_API Gq_INewFileDialog : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{A7E1C1F9-946D-4228-826C-104DDC566C6F}"};

    // Asks the user what to create, and creates it. The framework passes true for `interactive`, and null for
    // `mainFrame` when there is no main window.
    virtual void runNewFile(bool interactive, Gq_MvMainFrame* mainFrame) = 0;
};

// The application of a program with documents. It knows the factories, and handles "file-new", "file-open",
// the recent files, "file-exit", the help commands, and files that are dropped on the program. When the user
// logs out of the desktop it asks about all modified documents, and Cancel calls the logout off.
//
// Each file operation is a flow (do…Actions) of steps that can be overridden one by one: collect from the
// factories (get…Data), ask the user (getUsers…Choice), carry the choice out (do…Primitive).
class DORVEL_API Gq_MvApplication : public Gq_Application, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    // The class of the component that "file-new" looks for first, also in the library libGuiParts if there is
    // one, and the interface that it needs.
    static constexpr Port::DUID newFileComponentClassId{"{A6C29A4A-608E-41AE-9F27-C555F02452F1}"};
    static constexpr Port::DUID newFileDialogInterfaceId = Gq_INewFileDialog::InterfaceId;

    Gq_MvApplication(int& argc, char** argv);
    ~Gq_MvApplication() override;

    // Null while there is none.
    static Gq_MvApplication* getInstance();

    // Adds a kind of document, and initializes its factory. That stays the caller's, and leaves the list when
    // it is deleted.
    void addFactory(Gq_MvFactory* factory);
    void removeFactory(Gq_MvFactory* factory);
    bool hasFactory(const Gq_MvFactory* factory) const;
    int getFactoryCount() const { return static_cast<int>(factories_.size()); }
    std::vector<Gq_MvFactory*> getFactories() const { return factories_; }

    // Opens the file, or activates its document. False, without a message, when no factory lists its
    // extension ("*.*" doesn't count here); also when loading fails.
    bool openFile(const QString& fileName);
    // The folder and the filter that the Open dialog starts with. A program may change them.
    QString& getFileDialogDirectoryRef() { return fileDialogDirectory_; }
    QString& getFileOpenDialogFilterRef() { return fileOpenDialogFilter_; }

    // Asks about all modified documents and saves them; false when the user cancels or a save fails. With
    // `exitWhenDone` it then closes all windows.
    virtual bool doExitApplicationActions(bool exitWhenDone);
    // Whether all windows are being closed for the program to end.
    bool isExiting() const { return exiting_; }
    void setExitingFlag(bool exiting) { exiting_ = exiting; }

    bool notify(QObject* receiver, QEvent* event) override;

public slots:
    virtual void onFileExitCmd() { doExitApplicationActions(true); }
    virtual void onFileNewCmd() { doNewFileActions(); }
    virtual void onFileOpenCmd() { doOpenFileActions(); }
    // Puts the recent files into the menu, at most 16.
    virtual void onUpdateFileMruListCmd(Gq_MvCmdWidget* cmdWidget);
    virtual void onFileMruFileCmd(int cmdId);
    virtual void onHelpWhatsThisCmd();
    virtual void onHelpTopicsCmd();
    virtual void onHelpOnlineDocsCmd();
    virtual void onHelpSupportHomeCmd();
    virtual void onHelpAppNotesHomeCmd();
    virtual void onHelpTivoroHomeCmd();
    virtual void onHelpUserForumCmd();
    virtual void onHelpDorvelHomeCmd();
    virtual void onHelpAboutCmd() { showAboutDialog(); }

signals:
    void factoryAdded(Gq_MvFactory* factory);
    void factoryRemoved(Gq_MvFactory* factory);

protected slots:
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }

protected:
    virtual void addFactoryData(Gq_MvDataCollector& collector);

    // The user is asked only where there is more than one kind of file.
    virtual void doNewFileActions();
    virtual void getNewFileData(Gq_MvDataCollector& collector) { addFactoryData(collector); }
    virtual Gq_MvNewFileChoice getUsersNewFileChoice(Gq_MvDataCollector& collector);
    virtual void initializeNewDialog(Gq_NewDialog& dialog, Gq_MvDataCollector& collector);
    virtual void doNewFilePrimitive(const Gq_MvNewFileChoice& choice);

    virtual void doOpenFileActions();
    virtual void getOpenFileData(Gq_MvDataCollector& collector) { addFactoryData(collector); }
    // With `withAllFilesEntry` the dialog also offers a filter for all files.
    virtual Gq_MvOpenFileChoice getUsersOpenFileChoice(Gq_MvDataCollector& collector, bool withAllFilesEntry);
    // Called for a file that no factory lists. Tells the user so, and answers an empty choice.
    virtual Gq_MvOpenFileChoice doUnsupportedOpenFileProcessing(Gq_MvDataCollector& collector,
                                                                const QString& fileName);
    virtual bool doOpenFilePrimitive(const Gq_MvOpenFileChoice& choice);

    // A recent file that can't be opened is reported, and leaves the list.
    virtual void doOpenMruFileActions(const QString& fileName);
    virtual Gq_MvOpenFileChoice getOpenMruFileChoice(Gq_MvDataCollector& collector, const QString& fileName);
    virtual Gq_MvOpenFileChoice doUnsupportedOpenMruFileProcessing(Gq_MvDataCollector&, const QString&) {
        return {};
    }
    // The framework doesn't call this one: openFile calls doOpenFilePrimitive.
    virtual bool doOpenMruFilePrimitive(const Gq_MvOpenFileChoice& choice) {
        return doOpenFilePrimitive(choice);
    }

    virtual void getModifiedFileData(Gq_MvDataCollector& collector) { addFactoryData(collector); }
    virtual Gq_MvModifiedFileChoice getUsersModifiedFileChoice(Gq_MvDataCollector& collector);
    virtual bool doModifiedFileChoicePrimitive(const Gq_MvModifiedFileChoice& choice) {
        return choice.carryOut();
    }
    // Closes all windows.
    virtual void doExitPrimitive();

    void initialize() override;
    void defineCmdTargets() override;
    QObject* getTargetObject() override { return this; }
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;
    bool event(QEvent* event) override;

private:
    void settleForLogout(QSessionManager& session);
    void giveUpAgreedChanges();

    std::vector<Gq_MvFactory*> factories_;
    QString fileDialogDirectory_;
    QString fileOpenDialogFilter_;
    bool exiting_ = false;

    QObject* activeSocket_ = nullptr;
    // The session manager's, while a logout goes on to which the user has agreed.
    QPointer<QObject> logoutSocket_;
    bool logoutGoesOn_ = false;
};
