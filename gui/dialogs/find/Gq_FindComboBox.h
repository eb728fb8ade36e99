#pragma once

#include <QComboBox>

#include "gui/appfw/basics/Gq_HostServices.h"
#include "platform/Export.h"

// A search field for a tool bar. A text that the user confirms goes to the program's Gq_IFindTextService, and
// then its Gq_IFindCommandService is asked for the command "edit-find-from-combobox". Either may be missing.
class DORVEL_API Gq_FindComboBox : public QComboBox {
    Q_OBJECT

public:
    static constexpr Port::DUID findCommandServiceId = Gq_IFindCommandService::InterfaceId;
    static constexpr Port::DUID findTextServiceId = Gq_IFindTextService::InterfaceId;

    // With `useFindHistory` the list is that of Gq_FindSettings, and follows it.
    explicit Gq_FindComboBox(QWidget* parent = nullptr, const char* name = nullptr,
                             bool useFindHistory = true);

    static const char* editFindFromComboBoxName() { return "edit-find-from-combobox"; }
    // Asks the program's command service to run the search.
    virtual void postFindFromComboBoxCommand();
    // Tells the program's text service what to search for.
    virtual void setCurrentSearchString(const QString& text);

    // The width doesn't depend on the entries.
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    QObject* qObject() { return this; }

protected slots:
    // Searches for a text that the user has confirmed.
    virtual void findComboBoxOperation(const QString& text);
    // Takes up the list of earlier texts after `text` has joined it.
    virtual void setContents(const QString& text, const QStringList& findStringList);

private:
    int fixedWidth() const;
};
