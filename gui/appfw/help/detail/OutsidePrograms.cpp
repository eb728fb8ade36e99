/*
 * Turns a command as a user writes it into a program and its arguments, and starts it. The command
 * is split before commandFor puts the document in, so blanks and quotes in the document can't make
 * further arguments. firstInstalled writes the paths it finds in the form that splitCommandLine
 * reads back, and startProgram takes the finished list.
 */
#include "gui/appfw/help/detail/OutsidePrograms.h"

#include <QFileInfo>
#include <QProcess>

namespace gui {
namespace {

// Reads behind an opening quote, up to and with the closing one.
QString takeQuoted(QStringView& text) {
    QString argument;
    while (!text.isEmpty()) {
        const bool isEscapedQuote = text.startsWith(u"\\\"");
        // Dropping the backslash leaves the quote in front, to be added as a plain character.
        if (isEscapedQuote) text = text.mid(1);
        const QChar character = text.front();
        text = text.mid(1);
        if (character != '"' || isEscapedQuote) {
            // For "a\"b"c\d" the quote before c is dropped, as no blank follows it, and reading
            // goes on to the last one: a"bc\d.
            argument += character;
        } else if (text.isEmpty() || text.front() == ' ') {
            break;
        }
    }
    return argument;
}

}  // namespace

QStringList splitCommandLine(const QString& command) {
    QStringList arguments;
    for (QStringView rest = command; !rest.isEmpty();) {
        if (rest.front() == ' ') {
            rest = rest.mid(1);
        } else if (rest.front() == '"') {
            rest = rest.mid(1);
            const QString argument = takeQuoted(rest);
            // An empty "" is kept when something follows it, but dropped at the very end of the
            // command.
            if (!argument.isEmpty() || !rest.isEmpty()) arguments << argument;
        } else {
            const qsizetype length = rest.contains(' ') ? rest.indexOf(' ') : rest.size();
            arguments << rest.left(length).toString();
            rest = rest.mid(length);
        }
    }
    return arguments;
}

QStringList commandFor(const QString& command, const QString& document) {
    const QString placeholder = "%1";
    QStringList arguments = splitCommandLine(command);
    if (arguments.isEmpty() || arguments.first().contains(placeholder)) return {};
    for (QString& argument : arguments) {
        if (!argument.contains(placeholder)) continue;
        argument.replace(argument.indexOf(placeholder), placeholder.size(), document);
        return arguments;
    }
    return arguments << document;
}

QString withoutAnchor(const QString& path) {
    // Without a '#' the index is -1, for which left() returns the whole path.
    const QString name = path.left(path.lastIndexOf('#'));
    return !QFileInfo::exists(path) && QFileInfo::exists(name) ? name : path;
}

QString findProgram(const QString& name) {
    for (const QString& folder : qEnvironmentVariable("PATH").split(':')) {
        const QFileInfo file(folder + '/' + name);
        // Relative folders such as "." are skipped, so a program lying in the current folder isn't
        // picked up.
        if (folder.startsWith('/') && file.isFile() && file.isExecutable()) return file.filePath();
    }
    return {};
}

QString firstInstalled(std::initializer_list<const char*> names) {
    for (const char* name : names) {
        QString path = findProgram(name);
        if (path.isEmpty()) continue;
        // Only a blank calls for quotes: outside them, splitCommandLine keeps a '"' as it is.
        return path.contains(' ') ? '"' + path.replace('"', "\\\"") + '"' : path;
    }
    return {};
}

bool startProgram(QStringList arguments) {
    if (arguments.isEmpty()) return false;
    const QString name = arguments.takeFirst();
    const QString program = name.contains('/') ? name : findProgram(name);
    return !program.isEmpty() && QProcess::startDetached(program, arguments);
}

}  // namespace gui
