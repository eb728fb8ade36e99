#include "gui/dialogs/find/Gq_FindSettings.h"

#include "gui/appfw/settings/detail/SettingsFile.h"

using gui::toolkitSettings;

namespace {

constexpr char kUpKey[] = "find/isFindUp";
constexpr char kCaseKey[] = "find/isFindMatchCase";
constexpr char kWholeWordsKey[] = "find/isFindMatchWholeWords";
constexpr char kExpressionKey[] = "find/isFindPatternRegexp";
constexpr char kFindHistoryKey[] = "find/findpatternlist";
constexpr char kReplaceHistoryKey[] = "find/replacepatternlist";
constexpr int kHistoryLength = 25;

// Answers the new history; an empty one when the text was in it.
QStringList addToHistory(const char* key, const QString& text) {
    QStringList history = toolkitSettings().readListEntry(key);
    if (history.contains(text)) return {};
    history = QStringList{text} + history.mid(0, kHistoryLength - 1);
    gui::changeSettings(toolkitSettings(), [&](QSettings& file) { file.setValue(key, history); });
    return history;
}

}  // namespace

Gq_FindSettings* Gq_FindSettings::getInstance() {
    static auto* const instance = new Gq_FindSettings;
    return instance;
}

bool Gq_FindSettings::isFindUpDirection() const { return toolkitSettings().readBoolEntry(kUpKey); }

void Gq_FindSettings::findUpDirection(bool up) { toolkitSettings().writeEntry(kUpKey, up); }

bool Gq_FindSettings::isFindMatchCase() const { return toolkitSettings().readBoolEntry(kCaseKey); }

void Gq_FindSettings::findMatchCase(bool match) { toolkitSettings().writeEntry(kCaseKey, match); }

bool Gq_FindSettings::isFindMatchWholeWords() const {
    return toolkitSettings().readBoolEntry(kWholeWordsKey);
}

void Gq_FindSettings::findMatchWholeWords(bool match) { toolkitSettings().writeEntry(kWholeWordsKey, match); }

bool Gq_FindSettings::isFindPatternRegexpr() const { return toolkitSettings().readBoolEntry(kExpressionKey); }

void Gq_FindSettings::findPatternRegexpr(bool isExpression) {
    toolkitSettings().writeEntry(kExpressionKey, isExpression);
}

QStringList Gq_FindSettings::getPastFindStrings() const {
    return toolkitSettings().readListEntry(kFindHistoryKey);
}

QStringList Gq_FindSettings::getPastReplaceStrings() const {
    return toolkitSettings().readListEntry(kReplaceHistoryKey);
}

void Gq_FindSettings::addFindString(QString text) {
    const QStringList history = addToHistory(kFindHistoryKey, text);
    if (!history.isEmpty()) emit findStringAdded(text, history);
}

void Gq_FindSettings::addReplaceString(QString text) { addToHistory(kReplaceHistoryKey, text); }
