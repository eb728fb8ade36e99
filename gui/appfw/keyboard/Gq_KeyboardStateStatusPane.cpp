#include "gui/appfw/keyboard/Gq_KeyboardStateStatusPane.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPlainTextEdit>
#include <QTextEdit>

#include "gui/appfw/basics/Gq_Notifier.h"

Gq_KeyboardStateStatusPane::Gq_KeyboardStateStatusPane(State state, const QString& onText, Policy onPolicy,
                                                       const QString& offText, Policy offPolicy,
                                                       QWidget* parent, const char* name)
    : QLabel(parent),
      state_(state),
      onText_(onText),
      offText_(offText),
      onPolicy_(onPolicy),
      offPolicy_(offPolicy),
      normalColor_(palette().color(QPalette::Active, QPalette::WindowText)) {
    setObjectName(name);
    connect(Gq_KeyboardMonitor::getInstance(), &Gq_KeyboardMonitor::stateChanged, this,
            &Gq_KeyboardStateStatusPane::onKeyboardStateChange);
    requestUpdate();
}

void Gq_KeyboardStateStatusPane::requestUpdate() {
    Gq_Notifier::appendSlotCall(this, SLOT(onKeyboardStateChange(int)), state_);
}

void Gq_KeyboardStateStatusPane::onKeyboardStateChange(int state) {
    if (state != state_) return;
    const bool isOn = isStateEnabled();
    updateContents(isOn ? onText_ : offText_, isOn ? onPolicy_ : offPolicy_);
}

bool Gq_KeyboardStateStatusPane::isStateEnabled() const {
    return Gq_KeyboardMonitor::getInstance()->isStateEnabled(state_);
}

void Gq_KeyboardStateStatusPane::updateContents(const QString& text, Policy policy) {
    updateContentsHelper(this, text, policy, normalColor_);
}

void Gq_KeyboardStateStatusPane::updateContentsHelper(QLabel* label, const QString& text, Policy policy,
                                                      const QColor& color) {
    if (policy != Hidden) {
        QPalette colors = label->palette();
        for (const auto group : {QPalette::Active, QPalette::Inactive})
            colors.setColor(group, QPalette::WindowText, policy == Blank ? QColor(Qt::transparent) : color);
        label->setPalette(colors);
        label->setText(text);
        label->setEnabled(policy != Dimmed);
    }
    label->setHidden(policy == Hidden);
}

Gq_CapsLockStatusPane::Gq_CapsLockStatusPane(QWidget* parent, const char* name)
    : Gq_KeyboardStateStatusPane(State::CapsLock, getStandardText(), Normal, getStandardText(), Dimmed,
                                 parent, name) {}

Gq_NumLockStatusPane::Gq_NumLockStatusPane(QWidget* parent, const char* name)
    : Gq_KeyboardStateStatusPane(State::NumLock, getStandardText(), Normal, getStandardText(), Dimmed, parent,
                                 name) {}

Gq_ScrollLockStatusPane::Gq_ScrollLockStatusPane(QWidget* parent, const char* name)
    : Gq_KeyboardStateStatusPane(State::ScrollLock, getStandardText(), Normal, getStandardText(), Dimmed,
                                 parent, name) {}

Gq_TextEditInsertModeStatusPane::Gq_TextEditInsertModeStatusPane(QWidget* parent, const char* name)
    : Gq_KeyboardStateStatusPane(State::NoState, getStandardOnText(), Normal, getStandardOffText(), Normal,
                                 parent, name) {
    qApp->installEventFilter(this);
}

bool Gq_TextEditInsertModeStatusPane::eventFilter(QObject* receiver, QEvent* event) {
    switch (event->type()) {
        case QEvent::KeyPress:
            if (receiver == editor_ && static_cast<QKeyEvent*>(event)->key() == Qt::Key_Insert)
                requestUpdate();
            break;
        case QEvent::FocusIn:
            if (qobject_cast<QTextEdit*>(receiver) || qobject_cast<QPlainTextEdit*>(receiver)) {
                editor_ = static_cast<QWidget*>(receiver);
                requestUpdate();
            }
            break;
        case QEvent::FocusOut:
            if (receiver == editor_) editor_ = nullptr;
            if (receiver->isWidgetType()) requestUpdate();
            break;
        default:
            break;
    }
    return false;
}

// The two kinds of editor have no common base, but their properties have the same names.
bool Gq_TextEditInsertModeStatusPane::isStateEnabled() const {
    return !editor_ || !editor_->property("overwriteMode").toBool();
}

void Gq_TextEditInsertModeStatusPane::updateContents(const QString& text, Policy policy) {
    const bool applies = editor_ && editor_->hasFocus() && !editor_->property("readOnly").toBool() &&
                         editor_->window() == window();
    Gq_KeyboardStateStatusPane::updateContents(text, applies ? policy : Hidden);
}
