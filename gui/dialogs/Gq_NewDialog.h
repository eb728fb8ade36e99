#pragma once

#include "gui/dialogs/Gq_QueryListDialog.h"

// Asks which kind of file to create. A double click on an entry accepts the dialog. It can't be accepted
// while no entry is selected.
class DORVEL_API Gq_NewDialog : public Gq_QueryListDialog {
    Q_OBJECT

public:
    explicit Gq_NewDialog(QWidget* parent = nullptr, Gq_Settings* settings = nullptr,
                          const char* name = nullptr, bool modal = true, Qt::WindowFlags flags = {});

protected:
    void accept() override;
};
