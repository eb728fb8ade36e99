#pragma once

#include <string>

// Tells the user that one of his files ceases to be XML at this line, and what that means to him.
void warnOfDamagedXml(const std::string& path, int line);
