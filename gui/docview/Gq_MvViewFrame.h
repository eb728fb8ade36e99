#pragma once

#include <QMainWindow>
#include <vector>

#include "gui/appfw/basics/Gq_Initializable.h"
#include "gui/docview/Gq_MvCmdTarget.h"

class Gq_MenuData;
class Gq_MvModel;
class Gq_MvView;

// The window around views. Its caption is the title of their document, with a '*' while that is modified. It
// closes only when the documents agree, and is then deleted with its views.
class DORVEL_API Gq_MvViewFrame : public QMainWindow, public Gq_Initializable, public Gq_MvCmdTarget {
    Q_OBJECT

public:
    explicit Gq_MvViewFrame(QWidget* parent = nullptr, const char* name = nullptr,
                            Qt::WindowFlags flags = {});
    ~Gq_MvViewFrame() override;

    QObject* qObject() { return this; }

    // The window's title. A "[*]" in it is shown as it stands, unlike in windowTitle().
    QString caption() const;
    virtual void setCaption(const QString& text);
    // Without it the caption is the program's, but the '*' still comes and goes.
    void setCaptionBasedOnModelTitle(bool based) { captionFollowsTitle_ = based; }
    bool isCaptionBasedOnModelTitle() const { return captionFollowsTitle_; }

    std::vector<Gq_MvView*> getViews() const { return views_; }
    int getViewCount() const { return static_cast<int>(views_.size()); }
    int getViewCount(Gq_MvModel* model) const;
    Gq_MvView* getFirstView() const { return views_.empty() ? nullptr : views_.front(); }
    Gq_MvModel* getFirstModel() const;
    // The first view in the active top-level window; null while another window or program is active.
    Gq_MvView* getActiveView() const;
    Gq_MvModel* getActiveModel() const;

    // The menus of the active view, or else of the first.
    virtual Gq_MenuData* getMenuData();
    // Closes a frame that shows nothing but this model; otherwise deletes only the model's views in it.
    // Answers the number of these views.
    virtual int destroyModelViewsAndMaybeClose(Gq_MvModel* model);
    // Whether the frame has been closed, and only waits for the event loop to delete it.
    bool isClosed() const { return closed_; }
    virtual void setActiveWindow() { activateWindow(); }

    // Asks the active view, then the frame itself, then the application.
    bool onCmdRequest(Gq_MvCmdRequest* request) override;

signals:
    void captionChanged(const QString& newCaption);

protected slots:
    virtual void onModelTitleChanged(const QString& newTitle);
    virtual void onModelModificationChanged(bool isModified);
    virtual void onPostedDoCmdRequest(int cmdId) { processDoCmdRequest(cmdId); }

protected:
    // Hands all views over to `frame`; the widgets stay where they are.
    virtual void acquireViews(Gq_MvViewFrame* frame);
    void addView(Gq_MvView* view);
    void removeView(Gq_MvView* view);
    void setFocus();

    void initialize() override { defineCmdTargets(); }
    QObject* getTargetObject() override { return this; }
    bool getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString& helpTopic) override;
    bool event(QEvent* event) override;
    // Does what Gq_MainFrame::closeEnded does.
    virtual void closeEnded(bool closed) { closed_ = closed; }
    void changeEvent(QEvent* event) override;
    void showEvent(QShowEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    friend class Gq_MvFloatingViewFrame;
    friend class Gq_MvMdiViewFrame;
    friend class Gq_MvView;

    Gq_MvView* leadingView() const;
    Gq_MvModel* followedModel() const;
    void setMarkedCaption(const QString& text, bool marked);
    // Moves the views and the central widget.
    void moveContentsTo(Gq_MvViewFrame& frame);

    std::vector<Gq_MvView*> views_;
    bool captionFollowsTitle_ = true;
    bool captionIsMarked_ = false;
    bool wasShown_ = false;
    bool closed_ = false;
};
