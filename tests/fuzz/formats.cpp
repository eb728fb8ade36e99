#include "tests/fuzz/formats.h"

const std::vector<Format> kFormats = {
    {"archive", archiveSeeds, readArchive},
    {"bsdl", bsdlSeeds, readBsdl},
    {"container", containerSeeds, readContainer},
    {"keyed_file", keyedFileSeeds, readKeyedFile},
    {"usage_template", usageTemplateSeeds, readUsageTemplate},
    {"command_file", commandFileSeeds, readCommandFile},
    {"configuration", configurationSeeds, readConfiguration},
    {"packets", packetSeeds, readPackets},
};
