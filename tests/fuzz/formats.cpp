/*
 * Joins the name of each format to its seeds and its reader. main looks formats up here, and the
 * test suite runs one test per line.
 */
#include "tests/fuzz/formats.h"

// The names become parts of test names, so they are limited to letters, digits and underscores,
// and no two may be equal. A format takes part in runs only through its line here.
const std::vector<Format> kFormats = {
    {"archive", archiveSeeds, readArchive},
    {"bsdl", bsdlSeeds, readBsdl},
    {"container", containerSeeds, readContainer},
    {"keyed_file", keyedFileSeeds, readKeyedFile},
    {"usage_template", usageTemplateSeeds, readUsageTemplate},
    {"records", recordSeeds, readRecords},
    {"command_file", commandFileSeeds, readCommandFile},
    {"configuration", configurationSeeds, readConfiguration},
    {"message_catalogue", messageCatalogueSeeds, readMessageCatalogue},
    {"message_filter", messageFilterSeeds, readMessageFilter},
    {"message_log", messageLogSeeds, readMessageLog},
    {"packets", packetSeeds, readPackets},
    {"core_commands", coreCommandSeeds, readCoreCommands},
    {"string_containers", stringContainerSeeds, readStringContainers},
    {"expression", expressionSeeds, readExpression},
    {"equation", equationSeeds, readEquation},
    {"segmented_file", segmentedFileSeeds, readSegmentedFile},
    {"pointer_file", pointerFileSeeds, readPointerFile},
    {"name_cache", nameCacheSeeds, readNameCache},
    {"reply", replySeeds, readReply},
};
