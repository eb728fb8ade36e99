/*
 * Feeds arbitrary bytes to the readers of a string map and a string vector, writes each result
 * back and reads that into a second container, aborting when the two differ.
 */
#include <cstdlib>
#include <string>

#include "engine/container/StringContainers.h"
#include "tests/fuzz/formats.h"

using PelRT::PelContainer;

std::vector<std::string> stringContainerSeeds() {
    // The lengths are given because the literals hold zero bytes, at which they would otherwise
    // end. The first is a, 0, 1, 0, b, b, 0, 2, 2, 0: ten bytes, where \000 takes all three octal
    // digits, so that the 1 stays a character.
    return {std::string("a\0001\0bb\00022\0", 10), std::string("x\0\0yz\0", 6)};
}

// Whatever the bytes were, what they made comes back from its own bytes.
void readStringContainers(std::string_view bytes, const char*) {
    const std::vector<unsigned char> given(bytes.begin(), bytes.end());
    std::vector<unsigned char> written;

    PelCstrHashMap map, mapAgain;
    PEL_CSTR_HASH_MAP mapHandle{&map}, mapAgainHandle{&mapAgain};
    PelContainer::streamDataToCstrHashMap(&mapHandle, given);
    PelContainer::cstrHashMapToStreamData(&mapHandle, written);
    PelContainer::streamDataToCstrHashMap(&mapAgainHandle, written);
    if (map.texts() != mapAgain.texts()) std::abort();

    PelCstrVector vector, vectorAgain;
    PEL_CSTR_VECTOR vectorHandle{&vector}, vectorAgainHandle{&vectorAgain};
    PelContainer::streamDataToCstrVector(&vectorHandle, given);
    PelContainer::cstrVectorToStreamData(&vectorHandle, written);
    PelContainer::streamDataToCstrVector(&vectorAgainHandle, written);
    if (vector.texts != vectorAgain.texts) std::abort();
}
