/*
 * Remembers, under one lock, which arguments went into a translated text. add() stores a constant
 * copy, and find() hands out a share in it that stays valid after the lock is released.
 */
#include "components/msgdispatch/catalogue/TranslationCache.h"

#include "foundation/portstd/Port_WideText.h"
#include "foundation/thread/Port_ThrGuard.h"

namespace {

std::string keyOf(const char* application, int number, const wchar_t* text) {
    // The zero characters keep the parts apart. Without them number 1 with the text "2x" and
    // number 12 with the text "x" would have the same key.
    return std::string(application) + '\0' + std::to_string(number) + '\0' + Port::toUtf8(text);
}

}  // namespace

void TranslationCache::add(const char* application, int number, const wchar_t* text,
                           MessageArguments arguments) {
    for (auto& argument : arguments) argument.value = {};  // it may refer to a text of the caller
    // Made before the lock is taken, and dropped when the key exists already.
    auto kept = std::make_shared<const MessageArguments>(std::move(arguments));
    const Port_ThrGuard guard(lock_);
    translations_.try_emplace(keyOf(application, number, text), std::move(kept));
}

std::shared_ptr<const MessageArguments> TranslationCache::find(const char* application, int number,
                                                               const wchar_t* text) {
    const Port_ThrGuard guard(lock_);
    const auto found = translations_.find(keyOf(application, number, text));
    return found == translations_.end() ? nullptr : found->second;
}
