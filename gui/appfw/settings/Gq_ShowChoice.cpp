#include "gui/appfw/settings/Gq_ShowChoice.h"

#include "gui/appfw/Gq_Application.h"

namespace {

struct Words {
    const char* stored;
    const char* shown;
};
// By Gq_ShowChoice::Value.
constexpr Words kWords[] = {{"DontShow", "Don't Show"}, {"Show", "Show"}, {"Unknown", "Unknown"}};

Gq_ShowChoice choiceWithText(const QString& text, auto encode) {
    for (const auto value : {Gq_ShowChoice::DontShow, Gq_ShowChoice::Show}) {
        if (text.compare(QString(encode(value, false)), Qt::CaseInsensitive) == 0) return value;
    }
    return {};
}

}  // namespace

const char* Gq_ShowChoice::encode(const Gq_ShowChoice& choice, bool unknownIsShow) {
    return kWords[choice.getValue(unknownIsShow)].stored;
}

QString Gq_ShowChoice::encodeAsLocalizedString(const Gq_ShowChoice& choice, bool unknownIsShow) {
    return Gq_Application::tr(kWords[choice.getValue(unknownIsShow)].shown, "Gq_ShowChoiceValue");
}

Gq_ShowChoice Gq_ShowChoice::decode(const char* text) { return choiceWithText(text, encode); }

Gq_ShowChoice Gq_ShowChoice::decodeFromLocalizedString(const QString& text) {
    return choiceWithText(text, encodeAsLocalizedString);
}
