#pragma once

// Base of the objects that a process has once. The name, which may be null, is kept as a pointer.
class UT_STATOBJ {
public:
    explicit constexpr UT_STATOBJ(const char* name) : name_(name) {}

    constexpr const char* getName() const { return name_; }

private:
    const char* name_;
};
