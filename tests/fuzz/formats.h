/*
 * Describes an input format as a name with two functions, and declares such functions along with
 * the table that joins them. A reader is offered the same input twice, as bytes in memory and as a
 * file, and uses the one that suits the code it calls. fuzz keeps the two alike by writing the
 * file before each call, main by loading the bytes from the file it is given. Readers may keep
 * static objects, since one process reads many inputs.
 */
#pragma once

#include <string>
#include <string_view>
#include <vector>

// A format whose bytes come from outside: a file, a packet, a reply. To add one, write a file with its
// two functions, declare them below and give it a line in formats.cpp.
struct Format {
    // Chosen on the command line, and also part of the names of tests and of the files that hold
    // inputs.
    const char* name;
    // Good examples, as small as they can be while using everything that the format offers.
    std::vector<std::string> (*seeds)();
    // Reads damaged bytes as the system would, here in memory and there as a file. It has to come back,
    // whatever they are; errors that a caller is told to expect are caught here.
    void (*read)(std::string_view bytes, const char* path);
};

std::vector<std::string> archiveSeeds();
void readArchive(std::string_view bytes, const char* path);
std::vector<std::string> bsdlSeeds();
void readBsdl(std::string_view bytes, const char* path);
std::vector<std::string> deviceListSeeds();
// Takes the data from the bytes; the path is only passed along to the engine.
void readDeviceList(std::string_view bytes, const char* path);
std::vector<std::string> pluginDescriptorSeeds();
// Points DOR_PEL_PLUGIN_PATH at its own folder for the rest of the process. readCoreCommands sets
// the same variable.
void readPluginDescriptor(std::string_view bytes, const char* path);
std::vector<std::string> containerSeeds();
// Appends to the file after reading it, so keep a copy of an input that is to be read more than
// once.
void readContainer(std::string_view bytes, const char* path);
std::vector<std::string> keyedFileSeeds();
void readKeyedFile(std::string_view bytes, const char* path);
std::vector<std::string> usageTemplateSeeds();
void readUsageTemplate(std::string_view bytes, const char* path);
std::vector<std::string> recordSeeds();
void readRecords(std::string_view bytes, const char* path);
std::vector<std::string> commandFileSeeds();
// Uses the file alone and ignores the bytes.
void readCommandFile(std::string_view bytes, const char* path);
std::vector<std::string> encodedTextSeeds();
void readEncodedText(std::string_view bytes, const char* path);
std::vector<std::string> releaseFileSeeds();
void readReleaseFile(std::string_view bytes, const char* path);
std::vector<std::string> settingsSeeds();
void readSettings(std::string_view bytes, const char* path);
std::vector<std::string> configurationSeeds();
void readConfiguration(std::string_view bytes, const char* path);
std::vector<std::string> bitFileSeeds();
void readBitFile(std::string_view bytes, const char* path);
std::vector<std::string> promFileSeeds();
void readPromFile(std::string_view bytes, const char* path);
std::vector<std::string> promTemplateSeeds();
void readPromTemplate(std::string_view bytes, const char* path);
std::vector<std::string> messageCatalogueSeeds();
void readMessageCatalogue(std::string_view bytes, const char* path);
std::vector<std::string> messageFilterSeeds();
void readMessageFilter(std::string_view bytes, const char* path);
std::vector<std::string> messageLogSeeds();
void readMessageLog(std::string_view bytes, const char* path);
std::vector<std::string> packetSeeds();
void readPackets(std::string_view bytes, const char* path);
std::vector<std::string> coreCommandSeeds();
// Ends the process with status 2 when the environment variable DORVEL isn't set or the session
// doesn't open.
void readCoreCommands(std::string_view bytes, const char* path);
std::vector<std::string> slaveDirectorySeeds();
void readSlaveDirectory(std::string_view bytes, const char* path);
std::vector<std::string> slaveRegistersSeeds();
void readSlaveRegisters(std::string_view bytes, const char* path);
std::vector<std::string> slaveParametersSeeds();
void readSlaveParameters(std::string_view bytes, const char* path);
std::vector<std::string> stringContainerSeeds();
void readStringContainers(std::string_view bytes, const char* path);
std::vector<std::string> expressionSeeds();
void readExpression(std::string_view bytes, const char* path);
std::vector<std::string> memoryMapSeeds();
// The map is always read for the same device, so an input means the same in every run.
void readMemoryMap(std::string_view bytes, const char* path);
std::vector<std::string> mergeOptionSeeds();
void readMergeOptions(std::string_view bytes, const char* path);
std::vector<std::string> memFileSeeds();
// Places the data in a fixed, good map, so that only the data is damaged. readElfFile does the
// same.
void readMemText(std::string_view bytes, const char* path);
std::vector<std::string> elfFileSeeds();
void readElfFile(std::string_view bytes, const char* path);
std::vector<std::string> mergedBitFileSeeds();
// Leaves the path alone and writes the bytes to a file in a folder of its own.
void readMergedBitFile(std::string_view bytes, const char* path);
std::vector<std::string> equationSeeds();
void readEquation(std::string_view bytes, const char* path);
std::vector<std::string> segmentedFileSeeds();
void readSegmentedFile(std::string_view bytes, const char* path);
std::vector<std::string> pointerFileSeeds();
void readPointerFile(std::string_view bytes, const char* path);
std::vector<std::string> netlistSeeds();
void readNetlist(std::string_view bytes, const char* path);
std::vector<std::string> propertyFilterSeeds();
void readPropertyFilter(std::string_view bytes, const char* path);
std::vector<std::string> nameCacheSeeds();
void readNameCache(std::string_view bytes, const char* path);
std::vector<std::string> requestSeeds();
void readRequest(std::string_view bytes, const char* path);
std::vector<std::string> replySeeds();
void readReply(std::string_view bytes, const char* path);
std::vector<std::string> svfSeeds();
void readSvf(std::string_view bytes, const char* path);
std::vector<std::string> dsvfSeeds();
void readDsvf(std::string_view bytes, const char* path);
std::vector<std::string> firmwareSeeds();
void readFirmware(std::string_view bytes, const char* path);
std::vector<std::string> cableDatabaseSeeds();
void readCableDatabase(std::string_view bytes, const char* path);
std::vector<std::string> cableServerReplySeeds();
void readCableServerReply(std::string_view bytes, const char* path);
std::vector<std::string> hostBitfileSeeds();
// Expects only hostaccess::Failure; another exception gets out and ends the run.
void readHostBitfile(std::string_view bytes, const char* path);

// A const at namespace scope is private to its file unless it was declared extern before, so
// formats.cpp has to include this header.
extern const std::vector<Format> kFormats;
