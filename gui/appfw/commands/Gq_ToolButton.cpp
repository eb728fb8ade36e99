#include "gui/appfw/commands/Gq_ToolButton.h"

#include <QStyleOption>
#include <QToolBar>

#include "gui/appfw/Gq_MainFrame.h"

namespace {

bool liesInMainWindow(const QWidget* toolBar) {
    return toolBar && qobject_cast<QMainWindow*>(toolBar->parentWidget());
}

}  // namespace

template <class Leader>
void Gq_ToolButton::follow(const Leader& leader) {
    setIconSize(leader.iconSize());
    setToolButtonStyle(leader.toolButtonStyle());
    connect(&leader, &Leader::iconSizeChanged, this, &QToolButton::setIconSize);
    connect(&leader, &Leader::toolButtonStyleChanged, this, &QToolButton::setToolButtonStyle);
}

Gq_ToolButton::Gq_ToolButton(QToolBar* toolBar, int cmdId)
    : QToolButton(toolBar), cmdId_(cmdId), followsAWindow_(liesInMainWindow(toolBar)) {
    setAutoRaise(true);
    setFocusPolicy(Qt::NoFocus);
    if (!toolBar) return;
    follow(*toolBar);
    toolBar->addWidget(this);
}

// The main window may be younger than the button, so it is looked for when the size first matters.
QSize Gq_ToolButton::sizeHint() const {
    const Gq_MainFrame* window = Gq_MainFrame::getInstance();
    if (!followsAWindow_ && window) {
        auto& self = const_cast<Gq_ToolButton&>(*this);
        self.followsAWindow_ = true;
        if (!liesInMainWindow(parentWidget())) {
            if (parentWidget()) parentWidget()->disconnect(this);
            self.follow<QMainWindow>(*window);
        }
    }
    return QToolButton::sizeHint();
}

// Qt takes the size of the tool bar, which knows nothing of the window's.
void Gq_ToolButton::initStyleOption(QStyleOptionToolButton* option) const {
    QToolButton::initStyleOption(option);
    option->iconSize = iconSize();
}
