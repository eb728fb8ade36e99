#pragma once

#include "gui/appfw/settings/Gq_ShowChoice.h"
#include "gui/dialogs/Gq_Dialog.h"

class Gq_DontShowMeAgainDialogUi;
class QBoxLayout;

// A notice that the user can turn off for good. His choice is stored when the dialog ends:
//
//     Gq_DontShowMeAgainDialog notice("SlowCable", tr("Cable"), tr("This cable is slow."));
//     if (notice.showMeAgain()) notice.exec();
class DORVEL_API Gq_DontShowMeAgainDialog : public Gq_Dialog {
    Q_OBJECT

public:
    // `registryKeyTail` is the notice's name in the settings. The middle button rejects the dialog, as Escape
    // and closing do; without `middleButtonRejects` the program connects it itself. When the dialog is
    // rejected, the user's choice is stored only with `saveShowChoiceWhenMiddleButtonClicked`.
    Gq_DontShowMeAgainDialog(const char* registryKeyTail, const QString& caption, const QString& text,
                             QWidget* parent = nullptr, Gq_Settings* settings = nullptr,
                             bool showMiddleButton = false, const QString& middleButtonText = {},
                             bool middleButtonRejects = true,
                             bool saveShowChoiceWhenMiddleButtonClicked = false, const char* name = nullptr,
                             bool modal = true, Qt::WindowFlags flags = {});

    // False only when the user has turned the notice off; the argument makes no difference.
    bool showMeAgain(bool unknownIsShow = true) const;
    virtual Gq_ShowChoice getShowChoiceFromRegistry() const;
    // Stores the state of the check box; the dialog calls it when it ends. False when nothing was stored.
    virtual bool saveShowChoiceInRegistry();
    Gq_ShowChoice getShowChoiceFromCheckBox() const;

    // The key "HEAD/TAIL" under which the settings keep the user's choice.
    virtual QString getRegistryKey() const {
        return buildRegistryKey(getRegistryKeyHead(), getRegistryKeyTail());
    }
    // An empty head stands for the default one.
    void setRegistryKeyHead(const char* head) { keyHead_ = head; }
    QString getRegistryKeyHead() const { return keyHead_.isEmpty() ? getDefaultRegistryKeyHead() : keyHead_; }
    void setRegistryKeyTail(const char* tail) { keyTail_ = tail; }
    QString getRegistryKeyTail() const { return keyTail_; }
    static QString getDefaultRegistryKeyHead() { return "Dont Show Me Again Dialogs"; }
    static QString buildRegistryKey(const QString& head, const QString& tail);
    static QString buildRegistryKey(const QString& tail) {
        return buildRegistryKey(getDefaultRegistryKeyHead(), tail);
    }

    void setText(const QString& text);
    QString getText() const;
    QPushButton* getMiddleButton() const;
    QBoxLayout* getButtonLayout() const;
    QString getMiddleButtonText() const { return getMiddleButton()->text(); }
    void setMiddleButtonText(const QString& text) { getMiddleButton()->setText(text); }
    bool isMiddleButtonVisible() const { return getMiddleButton()->isVisibleTo(this); }
    void setMiddleButtonVisibility(bool visible) { getMiddleButton()->setVisible(visible); }
    // Whether the dialog was rejected when it last ended, be it by the middle button, Escape or closing.
    bool middleButtonClicked() const { return wasRejected_; }
    bool saveShowChoiceInRegistryWhenMiddleButtonClicked() const { return savesWhenRejected_; }

protected:
    void accept() override;
    void reject() override;
    bool saveWidgetState() override;

private:
    Gq_DontShowMeAgainDialogUi* form_;
    QString keyHead_;
    QString keyTail_;
    bool wasRejected_ = false;
    bool savesWhenRejected_;
};
