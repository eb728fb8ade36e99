#pragma once

#include <QPlainTextEdit>

// A text editor that changes between inserting and overwriting at the Insert key.
QPlainTextEdit* newEditor();
// Selects the next place of the text, going round at the end, and answers what to tell the user.
QString findAround(QPlainTextEdit& editor, const QString& text, QTextDocument::FindFlags flags = {},
                   bool isExpression = false);

// The tabs with the toolkit's small widgets; the first one is the editor.
QWidget* newWidgetPages(QPlainTextEdit* editor);
