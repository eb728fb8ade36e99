#pragma once

#include <QLabel>
#include <QPointer>

#include "gui/appfw/keyboard/Gq_KeyboardMonitor.h"
#include "platform/Export.h"

// A label for a status bar that shows one text while a lock key is on and another while it is off. Every
// change, also one made by a setter, shows when the event loop next runs. Only a press in another program's
// window goes unnoticed, until requestUpdate() or the next press here.
class DORVEL_API Gq_KeyboardStateStatusPane : public QLabel {
    Q_OBJECT

public:
    using State = Gq_KeyboardMonitor::State;
    // How a text is shown. Blank keeps its room, Hidden doesn't.
    enum Policy : int { Hidden, Blank, Dimmed, Normal };

    Gq_KeyboardStateStatusPane(State state, const QString& onText, Policy onPolicy, const QString& offText,
                               Policy offPolicy, QWidget* parent = nullptr, const char* name = nullptr);

    State getState() const { return state_; }
    QString getOnText() const { return onText_; }
    QString getOffText() const { return offText_; }
    Policy getOnPolicy() const { return onPolicy_; }
    Policy getOffPolicy() const { return offPolicy_; }
    void setState(State state) { change(state_, state); }
    void setOnText(const QString& text) { change(onText_, text); }
    void setOffText(const QString& text) { change(offText_, text); }
    void setOnPolicy(Policy policy) { change(onPolicy_, policy); }
    void setOffPolicy(Policy policy) { change(offPolicy_, policy); }
    void requestUpdate();

    // Applies a policy to any label; `color` is that of its normal text.
    static void updateContentsHelper(QLabel* label, const QString& text, Policy policy, const QColor& color);

    QObject* qObject() { return this; }

protected:
    virtual bool isStateEnabled() const;
    virtual void updateContents(const QString& text, Policy policy);

protected slots:
    virtual void onKeyboardStateChange(int state);

private:
    template <class Value>
    void change(Value& field, const Value& value) {
        field = value;
        requestUpdate();
    }

    State state_;
    QString onText_;
    QString offText_;
    Policy onPolicy_;
    Policy offPolicy_;
    QColor normalColor_;
};

// The panes of the three lock keys, grey while the lock is off. The tool tip is for the program to set.
class DORVEL_API Gq_CapsLockStatusPane : public Gq_KeyboardStateStatusPane {
public:
    explicit Gq_CapsLockStatusPane(QWidget* parent = nullptr, const char* name = nullptr);
    static QString getStandardText() { return tr("CAPS"); }
    static QString getStandardToolTip() { return tr("CapsLock State"); }
};

class DORVEL_API Gq_NumLockStatusPane : public Gq_KeyboardStateStatusPane {
public:
    explicit Gq_NumLockStatusPane(QWidget* parent = nullptr, const char* name = nullptr);
    static QString getStandardText() { return tr("NUM"); }
    static QString getStandardToolTip() { return tr("NumLock State"); }
};

class DORVEL_API Gq_ScrollLockStatusPane : public Gq_KeyboardStateStatusPane {
public:
    explicit Gq_ScrollLockStatusPane(QWidget* parent = nullptr, const char* name = nullptr);
    static QString getStandardText() { return tr("SCRL"); }
    static QString getStandardToolTip() { return tr("ScrollLock State"); }
};

// Tells whether the QTextEdit or QPlainTextEdit with the focus inserts or overwrites; hidden unless that is a
// writable one in the pane's window. Changing the mode at the Insert key is the editor's business.
class DORVEL_API Gq_TextEditInsertModeStatusPane : public Gq_KeyboardStateStatusPane {
    Q_OBJECT

public:
    explicit Gq_TextEditInsertModeStatusPane(QWidget* parent = nullptr, const char* name = nullptr);

    static QString getStandardOnText() { return tr("INS"); }
    static QString getStandardOffText() { return tr("OVR"); }
    static QString getStandardToolTip() { return tr("Insert Mode"); }

    bool eventFilter(QObject* receiver, QEvent* event) override;

protected:
    bool isStateEnabled() const override;
    void updateContents(const QString& text, Policy policy) override;

protected slots:
    void onTextEditDestroyed() { editor_ = nullptr; }

private:
    QPointer<QWidget> editor_;
};
