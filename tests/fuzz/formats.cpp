#include "tests/fuzz/formats.h"

const std::vector<Format> kFormats = {
    {"archive", archiveSeeds, readArchive},
    {"container", containerSeeds, readContainer},
};
