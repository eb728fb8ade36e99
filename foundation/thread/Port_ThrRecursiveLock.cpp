/*
 * Defines only the virtual destructor; the locking itself is inline in the header.
 */
#include "foundation/thread/Port_ThrRecursiveLock.h"

Port_ThrRecursiveLock::~Port_ThrRecursiveLock() = default;
