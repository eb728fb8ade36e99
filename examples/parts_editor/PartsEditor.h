#pragma once

#include "examples/parts_editor/PartsList.h"
#include "gui/docview/Gq_MvFactory.h"
#include "gui/docview/Gq_MvMainFrame.h"

// Ties the document, its view and its files together. It also handles Float and Dock, since it is on the
// commands' route both in the main window and in a floating one.
class PartsFactory : public Gq_MvFactory {
    Q_OBJECT

public:
    Gq_MvModel* createModel(int modelType) override { return new PartsList(this, modelType); }
    Gq_MvView* createView(Gq_MvModel* model, Gq_MvViewFrame* frame) override;
    Gq_MvViewFrame* createViewFrame(Gq_MvModel* model, QWidget* parent) override;
    QString getModelTypeName(int modelType) override;

    void addNewFileData(Gq_MvDataCollector& collector) override;
    void addOpenFileData(Gq_MvDataCollector& collector) override;
    void addSaveFileAsData(Gq_MvDataCollector& collector) override;

protected:
    void defineCmds() override;
    void defineCmdTargets() override;

private slots:
    void floatWindow();
    void dockWindow();
    void updateFloating(Gq_MvCmdWidget* widget);
    void updateDocking(Gq_MvCmdWidget* widget);
};

// Menus, a tool bar and two dock windows. Nobody handles Print and Undo, so they stay grey.
class PartsWindow : public Gq_MvMainFrame {
    Q_OBJECT

public:
    PartsWindow();

protected:
    Gq_MenuData* createDefaultMenuData() override;
    void initializeToolBars() override;

private:
    void addDock(const QString& title, QWidget* contents);
};
