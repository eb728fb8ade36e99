#pragma once

// Hooks for the assertions and traces of GUI programs. A released toolkit leaves them without effect.
class Gq_Debug {
public:
    static bool lassert(const char* /*file*/, int /*line*/, const char* /*expression*/) { return false; }
    static void trace(bool /*enabled*/, const char* /*format*/, ...) {}
};
