#pragma once

#include <QPointer>
#include <QWidget>

#include "gui/docview/Gq_MvModel.h"

// The widget that shows a document in a Gq_MvViewFrame. A program derives from it, fills it in
// onInitialUpdate and follows the document in onModelChanged. It is the first to be asked about a command.
//
// Delete, Shift+Delete, Ctrl+Insert, Shift+Insert and Alt+Return run the edit commands that they stand for.
class DORVEL_API Gq_MvView : public QWidget, public Gq_Initializable, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    // Model and frame may be null.
    Gq_MvView(Gq_MvModel* model, Gq_MvViewFrame* frame, QWidget* parent = nullptr, const char* name = nullptr,
              Qt::WindowFlags flags = {});
    // The last view takes its document with it, unasked: to close one, close its frame.
    ~Gq_MvView() override;

    QObject* qObject() { return this; }
    // Null once the model has been deleted.
    Gq_MvModel* getModel() const { return model_; }
    Gq_MvViewFrame* getViewFrame() const;
    // Only stores it; the frames keep their own lists.
    virtual void setViewFrame(Gq_MvViewFrame* frame);

    // The menus for the main window while this view's frame is active; null for the default ones.
    virtual Gq_MenuData* getMenuData(Gq_MvViewFrame* frame);
    // Brings the view before the user, wherever it is and however minimized, and gives it the focus.
    virtual void setActiveWindow();

    bool onCmdRequest(Gq_MvCmdRequest* request) override;

protected slots:
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }
    virtual void onModelChanged(Gq_MvModelChange*) {}

protected:
    // Called when the view is first shown.
    virtual void onInitialUpdate() {}
    // Makes the view forget its frame, if it is this one.
    void clearViewFrame(Gq_MvViewFrame* frame);

    void initialize() override { defineCmdTargets(); }
    QObject* getTargetObject() override { return this; }
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;
    void showEvent(QShowEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    friend class Gq_MvViewFrame;

    const QPointer<Gq_MvModel> model_;
    QPointer<Gq_MvViewFrame> frame_;
    bool needsInitialUpdate_ = true;
};
