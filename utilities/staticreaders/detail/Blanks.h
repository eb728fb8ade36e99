/*
 * Defines the six blank characters, for searches and for single tests.
 */
#pragma once

#include <string_view>

inline constexpr std::string_view kBlanks = " \t\n\v\f\r";

constexpr bool isBlank(char c) { return c == ' ' || (c >= '\t' && c <= '\r'); }
