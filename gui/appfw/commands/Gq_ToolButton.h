#pragma once

#include <QToolButton>

#include "platform/Export.h"

class QToolBar;

// The button of a command; Gq_CmdManager::insertCmd makes it. It follows the icon size and the button style
// of its tool bar, or of the program's main window when the bar isn't in one.
//
// To hide it, hide the bar's action for it.
class DORVEL_API Gq_ToolButton : public QToolButton {
    Q_OBJECT

public:
    // Appends itself to the bar.
    Gq_ToolButton(QToolBar* toolBar, int cmdId);

    int getCmdId() const { return cmdId_; }
    QSize sizeHint() const override;

protected:
    void initStyleOption(QStyleOptionToolButton* option) const override;

private:
    template <class Leader>
    void follow(const Leader& leader);

    int cmdId_;
    bool followsAWindow_;
};
