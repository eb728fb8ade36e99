/*
 * Keeps a window's list of views, lets its caption follow a document, and decides whether it may
 * close. The views enter and leave the list from their own constructor and destructor. Title and
 * modification signals are connected when the frame is first shown, and lead to setMarkedCaption.
 * A close event asks the documents of the views in closeEvent; event() then records the outcome
 * through closeEnded.
 */
#include "gui/docview/Gq_MvViewFrame.h"

#include <QCloseEvent>
#include <algorithm>

#include "gui/appfw/images/Gq_IconFactory.h"
#include "gui/docview/Gq_MvApplication.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/docview/detail/Commands.h"

Gq_MvViewFrame::Gq_MvViewFrame(QWidget* parent, const char* name, Qt::WindowFlags flags)
    : QMainWindow(parent, flags) {
    setObjectName(name);
    setAttribute(Qt::WA_DeleteOnClose);
}

// The views are deleted after this, as child widgets.
Gq_MvViewFrame::~Gq_MvViewFrame() {
    // Without a frame the destructors of the views don't call removeView, whose list has been
    // destroyed by then. The models are cut off so that their signals don't reach a frame that is
    // going.
    for (Gq_MvView* view : views_) {
        view->clearViewFrame(this);
        if (view->getModel()) view->getModel()->disconnect(this);
    }
}

QString Gq_MvViewFrame::caption() const { return windowTitle().replace("[*][*]", "[*]"); }

// Qt takes "[*]" in a window title as the place of its own modified mark, and shows a doubled one
// literally. So "a[*]" is stored as "a[*][*]", and caption() turns it back.
void Gq_MvViewFrame::setCaption(const QString& text) {
    const Gq_MvModel* const model = followedModel();
    captionIsMarked_ = text.endsWith('*') && model && model->isModified();
    setWindowTitle(QString(text).replace("[*]", "[*][*]"));
}

void Gq_MvViewFrame::changeEvent(QEvent* event) {
    QMainWindow::changeEvent(event);
    if (event->type() == QEvent::WindowTitleChange) emit captionChanged(caption());
}

// A title may itself end in a '*', so the caption can't tell whether it is marked.
void Gq_MvViewFrame::setMarkedCaption(const QString& text, bool marked) {
    // setCaption sets captionIsMarked_ by a guess from the text, so the known value has to be
    // stored after it.
    const QString wanted = marked ? text + '*' : text;
    if (wanted != caption()) setCaption(wanted);
    captionIsMarked_ = marked;
}

void Gq_MvViewFrame::onModelTitleChanged(const QString& newTitle) {
    if (const Gq_MvModel* model = followedModel(); model && captionFollowsTitle_)
        setMarkedCaption(newTitle, model->isModified());
}

void Gq_MvViewFrame::onModelModificationChanged(bool isModified) {
    const QString text = caption();
    // Only a '*' that is the mark is taken off. An unmodified document titled "a*" gives "a**"
    // when it is changed, and "a*" again when it is saved.
    setMarkedCaption(captionIsMarked_ && text.endsWith('*') ? text.chopped(1) : text, isModified);
}

void Gq_MvViewFrame::showEvent(QShowEvent* event) {
    // The exchange stands first in the condition, so the first show counts even when there is no
    // model yet. The signals connected are those of the model followed at that moment.
    if (const Gq_MvModel* model = followedModel(); !std::exchange(wasShown_, true) && model) {
        connect(model, &Gq_MvModel::titleChanged, this, &Gq_MvViewFrame::onModelTitleChanged);
        connect(model, &Gq_MvModel::modificationChanged, this, &Gq_MvViewFrame::onModelModificationChanged);
        onModelTitleChanged(model->getTitle());
    }
    QMainWindow::showEvent(event);
}

void Gq_MvViewFrame::addView(Gq_MvView* view) {
    views_.push_back(view);
    // Focus given to the frame goes on to its first view; the proxy is set anew whenever the list
    // changes, and is null for an empty one.
    setFocusProxy(getFirstView());
}

void Gq_MvViewFrame::removeView(Gq_MvView* view) {
    std::erase(views_, view);
    setFocusProxy(getFirstView());
}

void Gq_MvViewFrame::acquireViews(Gq_MvViewFrame* frame) {
    if (!frame || frame == this) return;
    // getViews answers a copy, so removeView can change the list during the loop.
    for (Gq_MvView* view : getViews()) {
        removeView(view);
        view->setViewFrame(frame);
        frame->addView(view);
    }
}

void Gq_MvViewFrame::moveContentsTo(Gq_MvViewFrame& frame) {
    acquireViews(&frame);
    // Releases the widget from this frame, which would otherwise delete it along with itself.
    // There must be a central widget, since it is shown below.
    QWidget* const contents = takeCentralWidget();
    frame.setCentralWidget(contents);
    // Qt hides a widget when it gets another parent.
    contents->show();
    // The document may have got another name while that frame had no view of it.
    if (const Gq_MvModel* model = frame.followedModel()) frame.onModelTitleChanged(model->getTitle());
}

int Gq_MvViewFrame::getViewCount(Gq_MvModel* model) const {
    return static_cast<int>(std::ranges::count(views_, model, &Gq_MvView::getModel));
}

Gq_MvView* Gq_MvViewFrame::getActiveView() const {
    const auto found =
        std::ranges::find_if(views_, [](Gq_MvView* view) { return gui::isInActiveWindow(*view); });
    return found == views_.end() ? nullptr : *found;
}

Gq_MvView* Gq_MvViewFrame::leadingView() const { return getActiveView() ? getActiveView() : getFirstView(); }

Gq_MvModel* Gq_MvViewFrame::getActiveModel() const {
    return getActiveView() ? getActiveView()->getModel() : nullptr;
}

Gq_MvModel* Gq_MvViewFrame::getFirstModel() const {
    return getFirstView() ? getFirstView()->getModel() : nullptr;
}

// An active view without a model doesn't settle it: the first view's model is then taken. Null if
// that has none either.
Gq_MvModel* Gq_MvViewFrame::followedModel() const {
    return getActiveModel() ? getActiveModel() : getFirstModel();
}

Gq_MenuData* Gq_MvViewFrame::getMenuData() {
    return leadingView() ? leadingView()->getMenuData(this) : nullptr;
}

void Gq_MvViewFrame::setFocus() { leadingView() ? leadingView()->setFocus() : QMainWindow::setFocus(); }

void Gq_MvViewFrame::closeEvent(QCloseEvent* event) {
    if (closed_) return event->accept();
    Gq_IconFactory::clearGeneratedCachedIconSets();
    // Each document is asked once: views of A, A and B give two questions. The pointers are
    // guarded because an answer may delete a document that is still to be asked, or this frame;
    // after the latter no member may be touched. The first refusal ends the asking and keeps the
    // frame open.
    QList<QPointer<Gq_MvModel>> models;
    for (const Gq_MvView* view : views_)
        if (!models.contains(view->getModel())) models << view->getModel();

    const QPointer<Gq_MvViewFrame> alive = this;
    for (Gq_MvModel* model : models)
        if (model && (!model->viewFrameWantsToClose(this) || !alive)) return event->ignore();
    event->accept();
}

bool Gq_MvViewFrame::event(QEvent* event) {
    const QPointer<Gq_MvViewFrame> alive = this;
    const bool handled = QMainWindow::event(event);
    // Done here rather than in closeEvent, so that an override of that has had its say as well.
    // The frame may have been deleted meanwhile, hence the guard.
    if (event->type() == QEvent::Close && alive) closeEnded(event->isAccepted());
    return handled;
}

// With two of three views on the model, those two are deleted and the answer is 2. A frame without
// views is closed as well, since 0 equals 0. close() may still be refused by closeEvent, and the
// count is answered all the same.
int Gq_MvViewFrame::destroyModelViewsAndMaybeClose(Gq_MvModel* model) {
    const int count = getViewCount(model);
    if (count == getViewCount()) {
        close();
        return count;
    }
    // One by one, since a view may contain another.
    const auto next = [&] { return std::ranges::find(views_, model, &Gq_MvView::getModel); };
    while (next() != views_.end()) {
        Gq_MvView* const view = *next();
        // Unlisted and detached before the deletion, so that the destructor of the view has only
        // its model left to tell.
        removeView(view);
        view->clearViewFrame(this);
        delete view;
    }
    return count;
}

bool Gq_MvViewFrame::onCmdRequest(Gq_MvCmdRequest* request) {
    // The view has asked its model too, so the document comes before the frame.
    if (Gq_MvView* const view = getActiveView(); view && view->onCmdRequest(request)) return true;
    if (Gq_MvCmdTarget::onCmdRequest(request)) return true;
    return Gq_MvApplication::getInstance() && Gq_MvApplication::getInstance()->onCmdRequest(request);
}

bool Gq_MvViewFrame::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    return hasCmdHandler(cmdId) && gui::findCommandHelp(getActiveModel(), cmdId, helpFileName);
}
