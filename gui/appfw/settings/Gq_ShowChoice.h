#pragma once

#include <QString>

#include "platform/Export.h"

// Whether the user wants to see a notice again.
class DORVEL_API Gq_ShowChoice {
public:
    enum Value : int { DontShow, Show, Unknown };

    Gq_ShowChoice() = default;
    explicit Gq_ShowChoice(bool show) : value_(show ? Show : DontShow) {}
    Gq_ShowChoice(Value value) { setValue(value); }

    void setValue(Value value) { value_ = value == DontShow || value == Show ? value : Unknown; }
    Value getValue(bool unknownIsShow = true) const {
        return value_ == Unknown && unknownIsShow ? Show : value_;
    }

    // These two answer the word for a choice: the one in the settings, and the one for the user in his
    // language.
    static const char* encode(const Gq_ShowChoice& choice, bool unknownIsShow = true);
    static QString encodeAsLocalizedString(const Gq_ShowChoice& choice, bool unknownIsShow = true);
    // These two read those words, whatever their case. Any other text is Unknown.
    static Gq_ShowChoice decode(const char* text);
    static Gq_ShowChoice decodeFromLocalizedString(const QString& text);

private:
    Value value_ = Unknown;
};
