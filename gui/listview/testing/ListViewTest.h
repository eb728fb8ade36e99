/*
 * Gives tests a list view of 300 by 200 pixels over a model built from an outline, and turns the
 * signals it emits into short text entries. A test calls show() first, since the other helpers
 * work on the view made there, then clicks at points found by item name and compares the log or
 * the names of the rows. Items are looked up by the text in their first column, so names should be
 * unique within an outline.
 */
#pragma once

#include <QTest>

#include "gui/listview/Gq_ListView.h"
#include "gui/listview/Gq_ListViewItemIterator.h"
#include "gui/listview/testing/TreeModel.h"
#include "gui/testing/GuiTest.h"

namespace gui::test {

// A shown list view on a TreeModel, whose signals are written into a log.
class ListViewTest : public GuiTest {
protected:
    struct View : Gq_ListView {
        QDrag* dragObject() override {
            // Counts the request and hands back no drag, so tests can check that one was asked
            // for.
            ++drags;
            return nullptr;
        }
        int drags = 0;
    };

    void TearDown() override {
        // The slots write to the log, which is declared last and would be destroyed first; ending
        // the view here keeps the log alive for whatever it still emits.
        view.reset();
        GuiTest::TearDown();
    }

    void show(const QString& outline, Gq_ListView::SelectionMode mode = Gq_ListView::Single) {
        // The old view goes first, as it was given a pointer to the model that the next line
        // replaces.
        view.reset();
        model = std::make_unique<TreeModel>(outline);
        view = std::make_unique<View>();
        view->setSelectionMode(mode);
        view->setModel(model.get());
        view->resize(300, 200);
        showActive(*view);
        settle();
        // Connected after the view has settled, so what it emits until then stays out of the log.
        logSignals();
        log.clear();
    }

    static QString nameOf(Gq_ListViewItem* item) { return item ? item->text(0) : "-"; }
    Gq_ListViewItem* item(const QString& name) const { return view->findItem(name, 0); }
    QString current() const { return nameOf(view->currentItem()); }
    QString takeLog() { return std::exchange(log, {}).join(", "); }

    // The names of the shown rows, from the top.
    QString shownRows() const {
        QStringList names;
        // Steps from the top edge of one item to the next: heights of 20 give y = 0, 20, 40, until
        // no item is found.
        for (int y = 0; Gq_ListViewItem* shown = view->itemAt({0, y}); y += shown->height())
            names << nameOf(shown);
        return names.join(' ');
    }

    QPoint textOf(const QString& name) const { return {70, view->itemRect(item(name)).center().y()}; }
    QPoint expanderOf(const QString& name) const {
        // With a step of 20, an item at depth 2 gives x = 2 * 20 + 10 = 50.
        return {item(name)->depth() * view->treeStepSize() + 10, textOf(name).y()};
    }
    void clickAt(QPoint point, Qt::KeyboardModifiers modifiers = {},
                 Qt::MouseButton button = Qt::LeftButton) {
        QTest::mouseClick(view->viewport(), button, modifiers, point);
    }

    std::unique_ptr<TreeModel> model;
    std::unique_ptr<View> view;
    QStringList log;

private:
    void logSignals() {
        using Item = Gq_ListViewItem*;
        using Point = const QPoint&;
        // The parameter's type picks the overload. `pressed` is connected in both forms, so a
        // press that emits both logs "pressed a" and "pressed a/0".
        const auto withItem = [this](void (Gq_ListView::*signal)(Item), QString name) {
            QObject::connect(view.get(), signal, [=, this](Item item) { log << name + ' ' + nameOf(item); });
        };
        const auto withColumn = [this](void (Gq_ListView::*signal)(Item, Point, int), QString name) {
            QObject::connect(view.get(), signal, [=, this](Item item, Point, int column) {
                log << QString("%1 %2/%3").arg(name, nameOf(item)).arg(column);
            });
        };
        withItem(&Gq_ListView::selectionChanged, "selected");
        withItem(&Gq_ListView::currentChanged, "current");
        withItem(&Gq_ListView::pressed, "pressed");
        withItem(&Gq_ListView::clicked, "clicked");
        withItem(&Gq_ListView::doubleClicked, "double");
        withItem(&Gq_ListView::returnPressed, "return");
        withItem(&Gq_ListView::spacePressed, "space");
        withItem(&Gq_ListView::expanded, "expanded");
        withItem(&Gq_ListView::collapsed, "collapsed");
        withColumn(&Gq_ListView::pressed, "pressed");
        withColumn(&Gq_ListView::clicked, "clicked");
        withColumn(&Gq_ListView::doubleClicked, "double");
        withColumn(&Gq_ListView::rightButtonPressed, "rightPressed");
        withColumn(&Gq_ListView::rightButtonClicked, "rightClicked");
        QObject::connect(view.get(), qOverload<>(&Gq_ListView::selectionChanged),
                         [this] { log << "selection"; });
        QObject::connect(view.get(), &Gq_ListView::mouseButtonPressed,
                         [this](int button) { log << QString("down %1").arg(button); });
        QObject::connect(view.get(), &Gq_ListView::mouseButtonClicked,
                         [this](int button) { log << QString("up %1").arg(button); });
        QObject::connect(view.get(), qOverload<Item, int>(&Gq_ListView::itemRenamed),
                         [this](Item, int column) { log << QString("renamed %1").arg(column); });
        QObject::connect(view.get(), qOverload<Item, int, const QString&>(&Gq_ListView::itemRenamed),
                         [this](Item, int, const QString& text) { log << "renamed to " + text; });
    }
};

}  // namespace gui::test
