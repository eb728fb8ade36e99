#include <gtest/gtest.h>

#include "tests/fuzz/damage.h"

void PrintTo(const Format& format, std::ostream* out) { *out << format.name; }

namespace {

class Fuzz : public testing::TestWithParam<Format> {};

// The same inputs every time. When it fails, `fuzz FORMAT FILE` reads the last one again.
TEST_P(Fuzz, ComesBackFromDamagedInput) {
    fuzz(GetParam(), testing::TempDir() + "fuzz." + GetParam().name, 0, 3000, 20);
}

INSTANTIATE_TEST_SUITE_P(Format, Fuzz, testing::ValuesIn(kFormats),
                         [](const auto& info) { return info.param.name; });

}  // namespace
