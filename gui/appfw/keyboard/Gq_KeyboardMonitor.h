#pragma once

#include <QObject>
#include <QSet>

#include "platform/Export.h"

// Watches the keyboard for the whole program: the keys that are held down, and the three lock keys. For the
// GUI thread.
//
// X tells of Caps Lock and Num Lock. For Scroll Lock, and on other platforms, the monitor counts the presses
// that the program sees, beginning with off.
class DORVEL_API Gq_KeyboardMonitor : public QObject {
    Q_OBJECT

public:
    enum State : int { NoState, CapsLock, ScrollLock, NumLock };

    // A child of the application. The first one is the one of getInstance().
    Gq_KeyboardMonitor();
    ~Gq_KeyboardMonitor() override;
    static Gq_KeyboardMonitor* getInstance();

    bool isStateEnabled(State state) const;
    // Whether the key is held down, going by the key events of this program.
    bool isKeyPressed(Qt::Key key) const { return pressed_.contains(key); }
    // Whether the key is held down at this moment, going by the window system where that tells. False for
    // keys that a common keyboard doesn't have.
    static bool isKeyPressedAsync(Qt::Key key);

    // The name of a key, such as "Key_Escape"; empty for a key that has none.
    static QString getKeyName(Qt::Key key);
    // The key with that name; Qt::Key_unknown for any text that isn't exactly such a name.
    static Qt::Key getKey(const QString& name);

    bool eventFilter(QObject* receiver, QEvent* event) override;
    QObject* qObject() { return this; }

signals:
    // Emitted once for each press of a lock key, from the event loop, when isStateEnabled has the new answer.
    void stateChanged(int state);

private slots:
    void onStateChange(int state) { emit stateChanged(state); }

private:
    void noteKey(int key, bool isPress);

    QSet<int> pressed_;
    QSet<State> countedOn_;
};
