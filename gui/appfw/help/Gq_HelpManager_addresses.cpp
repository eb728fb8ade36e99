// The addresses of the maker's web services.
#include <QLocale>
#include <QRegularExpression>
#include <algorithm>
#include <string_view>

#include "foundation/portability/files/Port_Version.h"
#include "gui/appfw/basics/Gq_String.h"
#include "gui/appfw/help/Gq_HelpManager.h"
#include "gui/appfw/help/detail/WebAddresses.h"
#include "gui/appfw/settings/detail/SettingsFile.h"

namespace {

using String = Gq_HelpManager::String;

constexpr char kLocaleKey[] = "SolvenoteLocale";
constexpr std::string_view kSearchedHeaders[] = {"ERROR:", "WARNING:", "FATAL_ERROR:", "USER_FATAL_ERROR:"};
constexpr std::string_view kEncodedCharacters = "% ;/?@=&<>\"#{}|\\^~[]`";
constexpr String::size_type kLongestSearchUrl = 450;

const char* localeWord() {
    const QLocale locale = QLocale::system();
    switch (locale.language()) {
        case QLocale::Chinese:
            return locale.territory() == QLocale::Taiwan ? "tw" : "cn";
        case QLocale::Korean:
            return "kr";
        case QLocale::Japanese:
            return "jp";
        default:
            return "en";
    }
}

String releaseValue(const char* key, const char* fallback) {
    const String value = Port::Version::getValue(key);
    return value.empty() ? String(fallback) : value;
}

// "12_1"
QString releaseNumbers() {
    const auto match =
        QRegularExpression("^(\\d+)\\.(\\d+)").match(Gq_String::convert(releaseValue("version", "")));
    return match.hasMatch() ? QString("%1_%2").arg(match.captured(1).toInt()).arg(match.captured(2).toInt())
                            : "8_1";
}

String percentEncoded(std::string_view text) {
    String encoded;
    for (const char character : text) {
        if (kEncodedCharacters.find(character) == std::string_view::npos) {
            encoded += character;
        } else {
            encoded += String::doFormat("%%%02X", int{character});
        }
    }
    return encoded;
}

}  // namespace

QString Gq_HelpManager::GetRedirectUrl() const {
    return QString(gui::web::kDocumentation) + "/documents/redirect?locale=" + localeWord();
}

QString Gq_HelpManager::getDorvelUserForumUrl() const {
    return GetRedirectUrl() + "&topic=forum+" + Gq_String::convert(releaseValue("product", "Kem"));
}

String Gq_HelpManager::GetTranslationUrl(const String& message) {
    const auto match = QRegularExpression("^\\w+:([^:]+):(\\d+) ").match(Gq_String::convert(message));
    if (!match.hasMatch()) return {};
    return String::doFormat("%s/messages/translate?message_class=%s&message_num=%s&sw_ver=%s",
                            gui::web::kJapaneseHomePage,
                            percentEncoded(Gq_String::convert(match.captured(1).toLower())),
                            Gq_String::convert(match.captured(2)), Gq_String::convert(releaseNumbers()));
}

String Gq_HelpManager::GetSolvenoteUrl(const String& message) {
    const std::string_view text = message;
    const auto beginsIt = [&](std::string_view header) {
        return text.starts_with(header) && text.size() >= header.size() + 2;
    };
    if (std::ranges::none_of(kSearchedHeaders, beginsIt)) return {};

    const char* server = GetSolvenoteLocale() == "jp" ? gui::web::kJapaneseSupport : gui::web::kSupport;
    const String release = releaseValue("version", "unknown");  // a release has one build
    String url =
        String::doFormat("%s/support/search?E=%s&B=%s&T=", server, release, release) + percentEncoded(text);
    url.Truncate(kLongestSearchUrl);
    return url;
}

void Gq_HelpManager::SetSolvenoteLocale(const QString& locale) {
    gui::toolkitSettings().writeEntry(kLocaleKey, locale);
}

QString Gq_HelpManager::GetSolvenoteLocale() {
    const QString stored = gui::toolkitSettings().readEntry(kLocaleKey);
    if (!stored.isEmpty()) return stored;
    return QLocale::system().language() == QLocale::Japanese ? "jp" : "en";
}
