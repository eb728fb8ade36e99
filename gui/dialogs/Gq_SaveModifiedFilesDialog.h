#pragma once

#include "gui/dialogs/Gq_QueryListDialog.h"

// Asks which of the modified files to save. Each entry has a check box, which is ticked at first. Entries
// drop the pointer that addItem is given.
class DORVEL_API Gq_SaveModifiedFilesDialog : public Gq_QueryListDialog {
    Q_OBJECT

public:
    explicit Gq_SaveModifiedFilesDialog(QWidget* parent = nullptr, Gq_Settings* settings = nullptr,
                                        const char* name = nullptr, bool modal = true,
                                        Qt::WindowFlags flags = {});

    bool isChecked(int index) const;
    QStringList getCheckedTexts() const;

protected slots:
    void checkAll() { setAllCheckFlags(true); }
    void uncheckAll() { setAllCheckFlags(false); }

protected:
    QTreeWidgetItem* createListViewItem(const QString& text, void* data, QTreeWidget* listView,
                                        QTreeWidgetItem* after) override;

private:
    void setAllCheckFlags(bool checked);
};
