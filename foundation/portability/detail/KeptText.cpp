#include "foundation/portability/detail/KeptText.h"

#include <array>
#include <utility>

namespace Port {
namespace {

using Texts = std::array<std::string, static_cast<std::size_t>(KeptText::kCount)>;

// A pointer, so that static objects may still ask after the main thread's own objects are gone.
thread_local Texts* texts = nullptr;

struct Release {
    ~Release() { delete std::exchange(texts, nullptr); }
};

}  // namespace

char* keepForThread(KeptText of, std::string text) {
    thread_local Release atThreadEnd;
    if (!texts) texts = new Texts;
    std::string& kept = (*texts)[static_cast<std::size_t>(of)];
    kept = std::move(text);
    return kept.data();
}

}  // namespace Port
