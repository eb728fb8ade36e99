#pragma once

#include "gui/dialogs/Gq_Dialog.h"

class Gq_FindReplaceDialogUi;
class QStatusBar;

// Collects what to find, and what to put in its place. It searches nothing itself: the program connects to
// the four signals, reads the getters and may answer with statusMessage(). None of the four buttons closes
// the dialog.
class DORVEL_API Gq_FindReplaceDialog : public Gq_Dialog {
    Q_OBJECT

public:
    enum Mode : int { FindMode, ReplaceMode };

    // The caption is "FindReplace" until setMode or setCaption is called.
    explicit Gq_FindReplaceDialog(Mode mode = FindMode, QWidget* parent = nullptr, const char* name = nullptr,
                                  bool modal = false, Qt::WindowFlags flags = {});

    Mode getMode() const { return mode_; }
    // Also chooses what the mode begins with: FindMode the search downwards, ReplaceMode the whole file.
    void setMode(Mode mode);
    void statusMessage(const QString& text);
    void showOrHideMarkAllButton(bool show);
    // These four also clear the check boxes that they show or hide.
    void showOrHideSearchOptions(bool show);
    void showOrHideMatchCaseCheckBox(bool show);
    void showOrHideMatchWholeWordCheckBox(bool show);
    void showOrHideRegexpCheckBox(bool show);

    QString getFindString() const;
    void setFindString(const QString& text);
    // Empty in FindMode.
    QString getReplacementString() const;
    void setReplacementString(const QString& text);
    // The lists of earlier texts. Setting one leaves what is typed.
    QStringList getFindComboContents() const;
    void setFindComboContents(const QStringList& texts);
    QStringList getReplacementComboContents() const;
    void setReplacementComboContents(const QStringList& texts);

    bool isFindMatchCase() const;
    void setFindMatchCase(bool match);
    bool isFindMatchWholeWords() const;
    void setFindMatchWholeWords(bool match);
    bool isFindPatternRegexpr() const;
    void setFindPatternRegexpr(bool isExpression);
    bool isFindUpDirection() const;
    void setFindUpDirection(bool up);
    // Whether the user wants to search only in the selection.
    bool isSelection() const;
    // Whether the user may choose to search only in the selection.
    bool isScopeSelectionEnabled() const;
    void setScopeSelectionEnabled(bool enabled);

    // Options and texts go to Gq_FindSettings and come from there, when the program calls these.
    virtual void saveSettingToRegistry();
    virtual void loadSettingFromRegistry();

public slots:
    // While the selection is chosen, Replace All is the only operation: Find and Replace are disabled.
    void setSelection(bool selection);

signals:
    void find();
    void markAll();
    void replace();
    void replaceAll();

private:
    void updateComboLists();

    Gq_FindReplaceDialogUi* form_;
    QStatusBar* statusBar_;
    Mode mode_ = FindMode;
};
