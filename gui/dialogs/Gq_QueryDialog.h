#pragma once

#include "gui/dialogs/Gq_Dialog.h"

class Gq_QueryDialogUi;
class QBoxLayout;
class QComboBox;
class QLineEdit;

// Asks for one answer, typed or chosen from a list. Any answer is accepted, an empty one too.
class DORVEL_API Gq_QueryDialog : public Gq_Dialog {
    Q_OBJECT

public:
    enum Type : int { LineEdit, ComboBox };

    explicit Gq_QueryDialog(Type type = LineEdit, QWidget* parent = nullptr, Gq_Settings* settings = nullptr,
                            const char* name = nullptr, bool modal = true, Qt::WindowFlags flags = {});
    ~Gq_QueryDialog() override;

    // A place where a program may publish the dialog that is open; null again when that is destroyed. The
    // setter answers the earlier one.
    static Gq_QueryDialog* setInstance(Gq_QueryDialog* dialog);
    static Gq_QueryDialog* getInstance();

    void setType(Type type);
    Type getType() const { return type_; }

    // An answer that is none of the possible ones joins them, unless there are none yet.
    void setAnswer(const QString& answer);
    // The answer changes only with setAnswer and when the dialog is accepted, not while the user types.
    QString getAnswer() const { return answer_; }
    // Replaces the answers of the combo box. The answer that is set stays chosen if it is among them.
    void setPossibleAnswers(const QStringList& answers);
    QStringList getPossibleAnswers() const;

    void setTopLabelText(const QString& text);
    QString getTopLabelText() const;
    void setTopLabelVisibility(bool visible);
    bool isTopLabelVisible() const;
    void setLeftLabelText(const QString& text);
    QString getLeftLabelText() const;
    void setLeftLabelVisibility(bool visible);
    bool isLeftLabelVisible() const;

    // A small "..." button beside the answer, hidden until the program shows and connects it.
    QPushButton* getRightButton() const;
    QLineEdit* getLineEdit() const;
    QComboBox* getComboBox() const;
    // Further widgets go into these layouts, as children of getImpWidget().
    QBoxLayout* getAnswerLayout() const;
    QBoxLayout* getButtonLayout() const;
    QWidget* getImpWidget() const;

protected:
    void accept() override;

private:
    Gq_QueryDialogUi* form_;
    Type type_ = LineEdit;
    QString answer_;
};
