#include "gui/appfw/basics/Gq_String.h"

#include <QTextDocument>

#include "foundation/portstd/Port_WideText.h"

Port::StringBase<char> Gq_String::convert(const QString& text) { return text.toStdString(); }

QString Gq_String::convert(const Port::StringBase<char>& text) {
    return QString::fromStdWString(Port::toWide(text));
}

namespace gui {

QString toQString(const char* text) { return text ? QString::fromStdWString(Port::toWide(text)) : QString(); }

QString shownAsText(const QString& text) {
    return Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal) : text;
}

}  // namespace gui
