#pragma once

#include <QString>
#include <optional>

#include "gui/appfw/commands/Gq_MenuManipulator.h"

// Stands for the menu item or tool button of one command while the command targets are asked about it. An
// updater writes what is to become of it; the window that asked reads that.
class DORVEL_API Gq_MvCmdWidget {
public:
    Gq_MvCmdWidget() = default;
    Gq_MvCmdWidget(int cmdId, const QString& menuText) { initialize(cmdId, menuText); }
    Gq_MvCmdWidget(const Gq_MvCmdWidget&) = delete;
    Gq_MvCmdWidget& operator=(const Gq_MvCmdWidget&) = delete;

    // Begins anew for another command. All that was set is forgotten, except the help file and topic and the
    // menu items that were added.
    void initialize(int cmdId, const QString& menuText) {
        state_ = {};
        state_.cmdId = cmdId;
        state_.menuText = menuText;
    }
    int getCmdId() const { return state_.cmdId; }

    void setEnabled(bool enabled) { state_.enabled = enabled; }
    bool isEnabled() const { return state_.enabled.value_or(false); }
    bool setEnabledWasCalled() const { return state_.enabled.has_value(); }
    void setHasHandlerTrue() { state_.hasHandler = true; }
    bool hasHandler() const { return state_.hasHandler; }
    // What the item or button is to be: as the updater has said or, when it has said nothing, enabled if
    // somebody handles the command.
    bool shouldBeEnabled() const { return state_.enabled.value_or(state_.hasHandler); }

    void setCheck(bool checked) { state_.checked = checked; }
    bool isChecked() const { return state_.checked.value_or(false); }
    bool setCheckWasCalled() const { return state_.checked.has_value(); }

    QString getMenuText() const { return state_.menuText; }
    void setMenuText(const QString& text) {
        state_.menuText = text;
        state_.menuTextWasSet = true;
    }
    bool setMenuTextWasCalled() const { return state_.menuTextWasSet; }

    // Adds a menu item that is shown in place of the one that was asked about. Several are shown in the order
    // in which they were added. Their shortcuts work once the menu has been open.
    void addMenuItemReplacement(int cmdId, const QString& text, const QString& accelText = {}) {
        manipulator_.addReplacement(getCmdId(), cmdId, text, accelText);
    }
    Gq_MenuManipulator& getMenuManipulatorRef() { return manipulator_; }

    void setCmdStatusLineAndToolTipText(const QString& statusLineText, const QString& toolTipText) {
        state_.statusLineText = statusLineText;
        state_.toolTipText = toolTipText;
    }
    void getCmdStatusLineAndToolTipText(QString& statusLineText, QString& toolTipText) const {
        statusLineText = state_.statusLineText;
        toolTipText = state_.toolTipText;
    }
    QString getCmdStatusLineText() const { return state_.statusLineText; }
    QString getCmdToolTipText() const { return state_.toolTipText; }

    void setCmdHelpFileNameAndTopic(const QString& helpFileName, const QString& helpTopic) {
        helpFileName_ = helpFileName;
        helpTopic_ = helpTopic;
    }
    void getCmdHelpFileNameAndTopic(QString& helpFileName, QString& helpTopic) const {
        helpFileName = helpFileName_;
        helpTopic = helpTopic_;
    }
    QString getCmdHelpFileName() const { return helpFileName_; }
    QString getCmdHelpTopic() const { return helpTopic_; }

private:
    struct State {
        int cmdId = 0;
        QString menuText;
        QString statusLineText;
        QString toolTipText;
        std::optional<bool> enabled;
        std::optional<bool> checked;
        bool hasHandler = false;
        bool menuTextWasSet = false;
    };

    State state_;
    QString helpFileName_;
    QString helpTopic_;
    Gq_MenuManipulator manipulator_;
};
