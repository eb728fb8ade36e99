#pragma once

// Marks what a shared library shows to others; everything else stays inside it.
// A class that is thrown, caught or cast across libraries must be marked too.
#define DORVEL_API __attribute__((visibility("default")))
