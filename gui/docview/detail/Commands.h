#pragma once

#include "gui/docview/Gq_MvCmdTarget.h"

class Gq_MvFactory;
class Gq_MvModel;

// What the classes of the document framework have in common in their dealings with commands.
namespace gui {

int commandId(const char* name);

// Commands that are named by a base and the numbers from 1. Their ids need not follow each other: a program
// may have asked for one of the names early.
struct CommandRange {
    const char* baseName;
    int count;

    // `index` counts from 0.
    int idOf(int index) const;
    // -1 for another command.
    int indexOf(int cmdId) const;
};

// One line of a class's table of commands; either slot may be null.
struct CommandBinding {
    const char* name;
    const char* handler;
    const char* updater = nullptr;
};

// Sends a request about the widget's command along the route that begins at `target`.
bool ask(Gq_MvCmdTarget& target, Gq_MvCmdRequest::Type type, Gq_MvCmdWidget& widget);
bool isHandled(Gq_MvCmdTarget& target, const char* cmdName);

// Sets `helpFileName` to the factory's help file, if that has a topic for the command. Null has none.
bool findCommandHelp(Gq_MvFactory* factory, int cmdId, QString& helpFileName);
bool findCommandHelp(const Gq_MvModel* model, int cmdId, QString& helpFileName);

// A file name or caption for a menu item or a tab, which would take its '&' for a mnemonic.
QString withoutMnemonic(QString text);
// "&1 text" for index 0.
QString numberedItem(int index, const QString& text);

// Whether the widget's window is the active one, or a tool window or dialog directly over it is.
bool isInActiveWindow(const QWidget& widget);

}  // namespace gui
