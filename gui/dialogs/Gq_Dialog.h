#pragma once

#include <QDialog>
#include <QLayout>
#include <QPointer>
#include <QPushButton>

#include "gui/appfw/settings/Gq_WidgetState.h"
#include "platform/Export.h"

class QShortcut;

// The base of dialogs with OK, Cancel and Help. A derived class that has Q_OBJECT gets a help topic, which is
// its name, and comes back where the user left it.
class DORVEL_API Gq_Dialog : public QDialog, public Gq_WidgetState {
    Q_OBJECT

public:
    enum LayoutType : int { HBoxLayout, VBoxLayout, GridLayout };

    // Without a parent the dialog becomes a child of the active window, unless that is a splash screen, and
    // is deleted with it. `settings` is where the dialog keeps its state; it stays the caller's, and null
    // stands for the application's. Without flags the dialog has a title bar with only a close button.
    explicit Gq_Dialog(QWidget* parent = nullptr, Gq_Settings* settings = nullptr, const char* name = nullptr,
                       bool modal = true, Qt::WindowFlags flags = {});
    ~Gq_Dialog() override;

    // Gives any widget an F1 key that calls `member`, written with SLOT(). `id` is ignored. The key belongs
    // to the widget.
    static QShortcut* createF1HelpAccel(QWidget* widget, const char* member, int id = 0, bool enabled = true);

    virtual QString getCaption() const { return windowTitle(); }
    virtual void setCaption(const QString& caption) { setWindowTitle(caption); }

    // Null when the dialog has no such button.
    QPushButton* getOkButton() const { return okButton_; }
    QPushButton* getCancelButton() const { return cancelButton_; }
    QPushButton* getHelpButton() const { return helpButton_; }
    // False also while the dialog itself isn't shown.
    virtual bool isHelpButtonVisible() const;
    // Also turns the F1 key on or off.
    virtual void setHelpButtonVisibility(bool visible);

    // Where help() leads. Unless set, these are the application's help file and the name of the derived
    // class.
    void setHelpFileName(const QString& file) { helpFileName_ = file; }
    void setHelpTopic(const QString& topic) { helpTopic_ = topic; }
    void setHelpFileNameAndTopic(const QString& file, const QString& topic);
    QString getHelpFileName() const;
    QString getHelpTopic() const;

    void setSettings(Gq_Settings* settings) { settings_ = settings; }
    // Whether the dialog's place and size are restored when it is first shown, and saved when it ends.
    bool saveAndRestorePlacement() const { return keepsPlacement_; }
    void setSaveAndRestorePlacementFlag(bool keep) { keepsPlacement_ = keep; }

    void setVisible(bool visible) override;
    void done(int result) override;
    QObject* qObject() { return this; }

public slots:
    // Shows the dialog's help topic. The Help button and F1 call it.
    virtual void help();
    // F1 is off at first; a Help button answers it whenever the button is shown.
    void disableF1Help() { setF1Wanted(false); }
    void enableF1Help() { setF1Wanted(true); }

protected:
    // Each names the button that works as OK, Cancel or Help: it sets the button's text and connects it. The
    // button that had the role before loses it; null leaves the role empty.
    void setOkButton(QPushButton* button);
    void setCancelButton(QPushButton* button);
    void setHelpButton(QPushButton* button);
    // Makes F1 press this button while that is visible and enabled. The dialog's own F1 key is off meanwhile,
    // since a key with two owners reaches neither.
    void giveF1To(QAbstractButton* button);

    // Answers the dialog's layout, and makes one without margins if there is none. With `autoAdd` the child
    // widgets that are in no layout when the dialog is first shown are put into it.
    QLayout* createLayout(bool autoAdd = true, QLayout::SizeConstraint mode = QLayout::SetMinimumSize,
                          LayoutType type = HBoxLayout);
    // Does nothing when the dialog has a layout already.
    void setLayout(QLayout* layout);
    QLayout* getLayout() const { return layout_; }

    // Called once, just before the dialog is first shown.
    virtual void polish();

    // These two answer false when there are no settings or no key, or when nothing usable is stored.
    virtual bool saveWidgetPlacement();
    virtual bool restoreWidgetPlacement();
    virtual Gq_Settings* getSettings() const;
    // The key of the placement in the settings, made from the name of the derived class. An empty key keeps
    // nothing.
    virtual QString getWidgetPlacementKey() const;
    bool saveWidgetState() override;
    bool restoreWidgetState() override;

    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    // Empty for Gq_Dialog itself.
    QString derivedClassName() const;
    void registerButton(QPointer<QPushButton>& role, QPushButton* button, const char* slot,
                        const QString& text);
    void setF1Wanted(bool wanted);

    Gq_Settings* settings_;
    QPointer<QLayout> layout_;
    QShortcut* f1_;
    QPointer<QAbstractButton> f1Button_;
    QPointer<QPushButton> okButton_;
    QPointer<QPushButton> cancelButton_;
    QPointer<QPushButton> helpButton_;
    QString helpFileName_;
    QString helpTopic_;
    bool f1Wanted_ = false;
    bool addsChildren_ = false;
    bool wasShown_ = false;
    bool keepsPlacement_ = true;
};

namespace gui {

// The parent of a dialog that has been given none: the active window, but never a splash screen, which closes
// by itself and would take the dialog with it.
QWidget* windowForDialogs();

// Owns a dialog while it runs. Unlike a dialog on the stack it does no harm when the parent is destroyed
// meanwhile: it is then null.
template <class Dialog>
class DialogHolder : public QPointer<Dialog> {
public:
    explicit DialogHolder(Dialog* dialog) : QPointer<Dialog>(dialog) {}
    DialogHolder(const DialogHolder&) = delete;
    ~DialogHolder() { delete this->data(); }
};

}  // namespace gui
