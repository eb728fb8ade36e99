// libGenWords.so: loaded when the task is first called. It knows nothing of Tcl.
#include <sstream>

#include "Words.h"

int countWords(const Script::String& text, Script::String& longest) {
    std::istringstream words{std::string(text)};
    int count = 0;
    for (std::string word; words >> word; ++count) {
        if (word.size() > longest.size()) longest = word;
    }
    return count;
}
