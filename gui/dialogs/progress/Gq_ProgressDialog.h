#pragma once

#include <QDialog>

#include "platform/Export.h"

class Gq_ProgressBar;
class QLabel;
class QPushButton;

// A text, a Gq_ProgressBar and Cancel. The program shows it, drives it from the GUI thread (see
// Gq_InvokeInGuiThread) and keeps the event loop running. It is accepted when the progress reaches the total,
// and rejected when the user confirms Cancel, which Escape and the close button of the title bar press too.
class DORVEL_API Gq_ProgressDialog : public QDialog {
    Q_OBJECT

public:
    // In a dialog made by this constructor each click on Cancel emits cancel() twice.
    explicit Gq_ProgressDialog(QWidget* parent = nullptr, const char* name = nullptr, bool modal = false,
                               Qt::WindowFlags flags = {});
    Gq_ProgressDialog(const char* caption, QWidget* parent, const char* name = nullptr, bool modal = false,
                      Qt::WindowFlags flags = {});

    // The window shows it with the percentage, which setCaption, reset and step bring up to date.
    const QString& getCaption() const { return caption_; }
    void setCaption(const char* caption);
    QString getText() const;
    int getTotalSteps() const;
    int getProgress() const;
    QString getProgressString() const;

    QObject* qObject() { return this; }

public slots:
    // These three act on the bar as the functions of Gq_ProgressBar do.
    void reset();
    void step();
    void tick();
    // Emits cancel(), asks the user whether he means it, and then rejects.
    virtual void onCancel();
    virtual void onHelp() {}
    virtual void onComplete() { accept(); }
    // While Cancel is hidden, the user can't close the dialog.
    void showCancel(bool status = true);
    // The Help button is hidden at first.
    void showHelp(bool status = true);
    void setText(const char* description);
    void setTotalSteps(int totalSteps);
    void setProgress(int progress);
    void setProgress(int progress, int totalSteps);

signals:
    // Emitted before the user is asked to confirm, so also when he then says no.
    void cancel();
    void help();
    // Emitted at each step or setProgress that leaves the progress at the total.
    void complete();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private slots:
    void cancelClick();
    void helpClick();

private:
    void refreshCaption();
    void checkCompletion();

    QString caption_;
    QLabel* text_;
    Gq_ProgressBar* bar_;
    QPushButton* cancelButton_;
    QPushButton* helpButton_;
};
