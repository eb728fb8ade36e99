/*
 * Ties a widget to its document and its frame for as long as it lives: the constructor enters it
 * in the lists of both, and the destructor takes it out again. Changes of the document arrive
 * through modelChanged. Commands are looked up in the view first and then in its model, and the
 * editing keys take the same way once something on it handles their command.
 */
#include "gui/docview/Gq_MvView.h"

#include <QKeyEvent>

#include "gui/docview/Gq_MvViewFrame.h"
#include "gui/docview/detail/Commands.h"

namespace {

constexpr QSize kMinimumSize(200, 200);

// Modifiers must match exactly, so Ctrl+Shift+Insert runs nothing. Delete on the keypad needs an
// entry of its own, because Qt reports it with KeypadModifier.
constexpr struct {
    Qt::KeyboardModifier modifier;
    Qt::Key key;
    const char* (*command)();
} kEditingKeys[] = {
    {Qt::ControlModifier, Qt::Key_Insert, &Gq_MvCmdTarget::editCopyName},
    {Qt::ShiftModifier, Qt::Key_Insert, &Gq_MvCmdTarget::editPasteName},
    {Qt::ShiftModifier, Qt::Key_Delete, &Gq_MvCmdTarget::editCutName},
    {Qt::AltModifier, Qt::Key_Return, &Gq_MvCmdTarget::editObjectPropertiesName},
    {Qt::NoModifier, Qt::Key_Delete, &Gq_MvCmdTarget::editDeleteName},
    {Qt::KeypadModifier, Qt::Key_Delete, &Gq_MvCmdTarget::editDeleteName},
};

void restoreIfMinimized(QWidget& window) {
    if (window.isMinimized()) window.setWindowState(window.windowState() & ~Qt::WindowMinimized);
}

}  // namespace

Gq_MvView::Gq_MvView(Gq_MvModel* model, Gq_MvViewFrame* frame, QWidget* parent, const char* name,
                     Qt::WindowFlags flags)
    : QWidget(parent, flags), model_(model), frame_(frame) {
    setObjectName(name);
    setAttribute(Qt::WA_DeleteOnClose);
    if (model) {
        model->addView(this);
        connect(model, &Gq_MvModel::modelChanged, this, &Gq_MvView::onModelChanged);
    }
    if (frame) frame->addView(this);
    setMinimumSize(kMinimumSize);
}

Gq_MvView::~Gq_MvView() {
    // Comes first, so that no signal set off by the removal below calls a slot of a view that is
    // half destroyed.
    if (model_) model_->disconnect(this);
    if (frame_) frame_->removeView(this);
    if (model_) model_->removeView(this);
}

Gq_MvViewFrame* Gq_MvView::getViewFrame() const { return frame_; }

void Gq_MvView::setViewFrame(Gq_MvViewFrame* frame) { frame_ = frame; }

void Gq_MvView::clearViewFrame(Gq_MvViewFrame* frame) {
    if (frame_ == frame) frame_ = nullptr;
}

Gq_MenuData* Gq_MvView::getMenuData(Gq_MvViewFrame* frame) {
    return model_ ? model_->getMenuData(frame, this) : nullptr;
}

void Gq_MvView::setActiveWindow() {
    if (!window()->isVisible() || window()->isMinimized()) {
        restoreIfMinimized(*window());
        show();
    }
    if (frame_) {
        restoreIfMinimized(*frame_);
        // Read before the frame is activated, since afterwards the answer could no longer tell
        // whether the window has to be raised.
        const bool wasActive = frame_->isActiveWindow();
        frame_->setActiveWindow();
        setFocus();
        if (!wasActive) window()->raise();
    }
    activateWindow();
}

void Gq_MvView::showEvent(QShowEvent* event) {
    // The flag is cleared before the call, so a show event that comes from within onInitialUpdate
    // doesn't start it again.
    if (std::exchange(needsInitialUpdate_, false)) onInitialUpdate();
    QWidget::showEvent(event);
}

void Gq_MvView::keyPressEvent(QKeyEvent* event) {
    for (const auto& [modifier, key, command] : kEditingKeys) {
        if (event->key() != key || event->modifiers() != modifier || !gui::isHandled(*this, command()))
            continue;
        event->accept();
        processDoCmdRequest(gui::commandId(command()));
        return;
    }
}

bool Gq_MvView::onCmdRequest(Gq_MvCmdRequest* request) {
    return Gq_MvCmdTarget::onCmdRequest(request) || (model_ && model_->onCmdRequest(request));
}

bool Gq_MvView::getCmdHelpFileNameAndTopic(int cmdId, QString& helpFileName, QString&) {
    return hasCmdHandler(cmdId) && gui::findCommandHelp(getModel(), cmdId, helpFileName);
}
