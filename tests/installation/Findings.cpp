/*
 * Prints each failed condition to standard error and remembers the failure for the exit code.
 */
#include "tests/installation/Findings.h"

#include <iostream>

namespace {

bool allWell = true;

}  // namespace

bool check(bool holds, const std::string& otherwise) {
    if (!holds) std::cerr << otherwise << '\n';
    allWell = allWell && holds;
    return holds;
}

bool isAllWell() { return allWell; }
