#pragma once

#include <QLabel>
#include <QToolBar>
#include <QToolButton>

#include "gui/dialogs/preview/detail/PreviewLayoutCombo.h"

class Gq_PrintPreviewDialog;

// The tool bar of the preview. Its widgets are made late, when the dialog's derived class can be asked about
// each.
class Gq_PrintPreviewButtonArea : public QToolBar {
public:
    Gq_PrintPreviewButtonArea(Gq_PrintPreviewDialog& dialog, QWidget* parent);

    void createToolBarWidgets();
    // Null before that, and for one that the dialog has refused.
    template <class Widget = QToolButton>
    Widget* widget(const char* name) const {
        return findChild<Widget*>(name, Qt::FindDirectChildrenOnly);
    }
    PreviewLayoutCombo* combo() const { return combo_; }

    // These hold for the combo box whether it exists yet or not.
    void addPreviewLayout(const PreviewLayout& layout);
    void removeAllPreviewLayouts();
    void chooseLayout(const PreviewLayout& layout);
    void setComboEnabled(bool enabled);

private:
    using Slot = void (Gq_PrintPreviewDialog::*)();

    bool wants(const char* name);
    void createToolButton(const char* name, const QIcon& icon, const QString& toolTip, Slot slot,
                          const QString& label = {});
    void createCombo();
    void createPageLabel();
    void addGap();
    void addSeparatorIfWanted(const char* name);

    Gq_PrintPreviewDialog& dialog_;
    PreviewLayoutCombo* combo_ = nullptr;
    QList<PreviewLayout> layouts_{{1, 1}, {1, 2}, {2, 1}, {2, 2}};
    PreviewLayout chosenLayout_;
    bool isComboEnabled_ = true;
};
