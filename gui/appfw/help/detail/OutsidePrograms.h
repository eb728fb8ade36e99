#pragma once

#include <QStringList>

// Starts browsers and readers. No shell is involved, so a document's name is one argument whatever it holds.
namespace gui {

// Splits at blanks. An argument that begins with a double quote runs to one that is followed by a blank or
// the end; inside it \" is a double quote, and other double quotes are dropped.
QStringList splitCommandLine(const QString& command);

// The command's arguments, with the document in place of the first "%1" or else at the end. Empty when that
// would leave no program, or make the document the program.
QStringList commandFor(const QString& command, const QString& document);

// The file of "file#place". A '#' may also stand in a path itself.
QString withoutAnchor(const QString& path);

// The path of a program in one of the absolute folders of PATH; empty when there is none.
QString findProgram(const QString& name);

// The first of these programs that is installed, written so that it is one word of a command.
QString firstInstalled(std::initializer_list<const char*> names);

// Starts the program that is the first argument and lets it run by itself. False when it doesn't start.
bool startProgram(QStringList arguments);

}  // namespace gui
