#pragma once

#include <QObject>
#include <QStringList>

#include "platform/Export.h"

// The options of searches and the texts that the user has looked for, shared by all programs of the toolkit.
// Each function reads or writes the settings.
class DORVEL_API Gq_FindSettings : public QObject {
    Q_OBJECT

public:
    static Gq_FindSettings* getInstance();

    bool isFindUpDirection() const;
    void findUpDirection(bool up);
    bool isFindMatchCase() const;
    void findMatchCase(bool match);
    bool isFindMatchWholeWords() const;
    void findMatchWholeWords(bool match);
    bool isFindPatternRegexpr() const;
    void findPatternRegexpr(bool isExpression);

    // The newest first, 25 at most. A text that is there already keeps its place.
    QStringList getPastFindStrings() const;
    QStringList getPastReplaceStrings() const;
    void addFindString(QString text);
    void addReplaceString(QString text);

    QObject* qObject() { return this; }

signals:
    void findStringAdded(const QString& text, const QStringList& findStringList);

private:
    Gq_FindSettings() = default;
};
