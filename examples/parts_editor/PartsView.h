#pragma once

#include <QSplitter>

#include "examples/parts_editor/GroupTree.h"
#include "gui/docview/Gq_MvView.h"
#include "gui/listview/Gq_ListView.h"
#include "gui/table/Gq_BigTable.h"

// Its records are the document's parts.
class PartsTable : public Gq_BigTable {
public:
    enum Column { Name, Count, Fitted, Kind, ColumnCount };

    PartsTable(PartsList& list, QWidget* parent);

    // Keeps the order that the user has chosen.
    void showGroup(const QString& path);

    QString getText(void* record, int col) const override;
    Port::StringBase<char> getSortText(void* record, int col) const override;
    QVariant getAuxiliaryData(void* record, int col, const QString& auxName) const override;
    void setText(void* record, int col, const QString& text) override;
    void setAuxiliaryData(void* record, int col, const QString& auxName, const QVariant& variant) override;

protected:
    QWidget* createEditor(int row, int col, bool initFromCell) const override;
    void resizeEvent(QResizeEvent* event) override;

private:
    PartsList& list_;
};

// The groups beside the parts of the chosen one.
class PartsView : public Gq_MvView {
    Q_OBJECT

public:
    static constexpr char kAddPartCommand[] = "parts-add";

    PartsView(PartsList& list, Gq_MvViewFrame* frame);

    QSize sizeHint() const override { return {700, 320}; }

protected:
    void defineCmdTargets() override;
    void onInitialUpdate() override;
    void onModelChanged(Gq_MvModelChange* change) override;

private slots:
    void addPart();
    void copyParts();
    void deleteParts();
    void selectAllParts();
    void enableWithSelection(Gq_MvCmdWidget* widget);
    void enableWithParts(Gq_MvCmdWidget* widget);

private:
    void showGroups(const QString& chosenPath);
    std::vector<void*> selectedParts() const;

    PartsList& list_;
    QString chosenPath_;
    // The widgets are members, so that they go before the tree, and before the document does.
    GroupTree tree_;
    QSplitter splitter_{this};
    Gq_ListView groups_{&splitter_};
    PartsTable table_{list_, &splitter_};
};
