#pragma once

// The maker's servers. The toolkit only builds addresses on them; it fetches nothing.
namespace gui::web {

inline constexpr char kHomePage[] = "https://www.dorvel.example";
inline constexpr char kJapaneseHomePage[] = "https://japan.dorvel.example";
inline constexpr char kDocumentation[] = "https://docs.dorvel.example";
inline constexpr char kSupport[] = "https://support.dorvel.example";
inline constexpr char kJapaneseSupport[] = "https://japan.support.dorvel.example";

}  // namespace gui::web
