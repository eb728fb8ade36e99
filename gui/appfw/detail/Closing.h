#pragma once

#include <QObject>

class QEvent;

namespace gui {

// Lives while a window or a document is being closed, which may ask the user or save something. A quit() from
// elsewhere waits for the end of the outermost closing.
class Closing {
public:
    enum What { kWindow, kDocuments };
    explicit Closing(What what);
    ~Closing();
    Closing(const Closing&) = delete;
    Closing& operator=(const Closing&) = delete;

    static bool isUnderWay();
    // Whether the user is asked about documents, or these are being saved, so that they must not go.
    static bool isOfDocuments();
    // Whether the application has to ignore this, since it is a Quit that waits.
    static bool postpones(const QEvent& event);
    // Whether a quit() has waited, when this is the outermost closing. Now the caller has to care for it.
    bool takeQuit();

private:
    const int outerDepth_;
    const QObject context_;  // of connections for as long as this lives
};

}  // namespace gui
