#pragma once

#include <QFileDialog>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>

#include "gui/appfw/commands/Gq_CmdManager.h"
#include "gui/appfw/commands/MenuItems.h"
#include "gui/docview/Gq_MvApplication.h"
#include "gui/testing/GuiTest.h"

namespace gui::test {

// The fixture of tests with documents, which reach commands as a user does: by the active window's menus.
class DocumentTest : public GuiTest {
protected:
    std::unique_ptr<Gq_Application> makeApplication(int& argc, char** argv) override {
        return std::make_unique<Gq_MvApplication>(argc, argv);
    }
    static Gq_MvApplication& application() { return *Gq_MvApplication::getInstance(); }

    // The command's item, as it is when its menu has just been opened.
    static QAction& menuItem(const char* command) {
        const QWidget* const window = QApplication::activeWindow();
        const QMenuBar* const bar =
            window ? window->findChild<QMenuBar*>(QString(), Qt::FindDirectChildrenOnly) : nullptr;
        for (const QAction* title : bar ? bar->actions() : QList<QAction*>()) {
            emit title->menu()->aboutToShow();
            if (QAction* const item =
                    findItem(title->menu(), Gq_CmdManager::getInstance()->getCmdId(command)))
                return *item;
        }
        throw std::runtime_error(std::string("no menu of the active window has ") + command);
    }
    static bool isEnabled(const char* command) { return menuItem(command).isEnabled(); }
    static void choose(const char* command) {
        QAction& item = menuItem(command);
        EXPECT_TRUE(item.isEnabled()) << command;
        item.trigger();
        settle();
    }

    // The next dialog is the file dialog; the name is typed into it. Its filters are noted in `fileFilters`.
    void expectFileDialog(const QString& name) {
        expectDialog([this, name](QDialog& dialog) {
            const auto* const files = qobject_cast<QFileDialog*>(&dialog);
            if (!files) {
                ADD_FAILURE() << "the file dialog was expected, not " << dialog.windowTitle().toStdString();
                return dialog.reject();
            }
            fileFilters = files->nameFilters();
            child<QLineEdit>(dialog, "fileNameEdit").setText(name);
            dialog.accept();
        });
    }

    QStringList fileFilters;
};

}  // namespace gui::test
