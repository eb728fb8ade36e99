#include "tools/memmerge/engine/messages/Catalogue.h"

namespace memmerge {
namespace {

using enum Message;

// Scripts look for these texts, so their slips of the pen stay.
constexpr MessageDef kCatalogue[] = {
    {Free, ""},
    {FileNotFound,
     "File '%s' can not be found, or is busy.\n"
     "    Please ensure that the file is available in the correct\n"
     "    directory location, or isn't being locked by another\n"
     "    application."},
    {FileNotCreated,
     "File '%s' can not be created, or is write protected.\n"
     "    Please ensure that the directory path exists, or the file\n"
     "    isn't write protected or being locked by another application."},
    {UnknownExtension, "Unknown file extension on data file '%s'."},
    {UnknownBitFileDevice, "Unrecognized device type in .bit file, '%s'."},
    {NothingToDump, "A data file to dump was missing."},
    {IllegalToken, "Illegal token '%s', '%s' expected."},
    {IllegalIdentifierExpected, "Illegal identifier '%s', %s expected."},
    {LineEnded, "EOL encountered, %s expected."},
    {NoSectionData, "Data file '%s' had no section data."},
    {IdentifierAtLineEnd, "Unexpected identifier '%s' encountered at EOL."},
    {UnexpectedSymbol, "Unexpected symbol '%s', '%s' expected."},
    {UnexpectedKeywordExpected, "Unexpected keyword '%s', '%s' expected."},
    {UnexpectedKeyword, "Unexpected keyword '%s', %s."},
    {MissingKeyword, "Missing keyword. '%s' found, '%s' expected."},
    {MissingTerminator, "Missing statement terminator. '%s' found, '%s' expected."},
    {MissingBusBlockAddress, "Missing BUS_BLOCK address specification. '%s' found instead."},
    {MissingSpaceAddress, "Missing ADDRESS_SPACE address specification. '%s' found instead."},
    {LaneGap,
     "Bit lane GAP in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]'\n"
     "    '%s [%ld:%ld]'"},
    {LaneGapBefore,
     "Bit lane GAP before Bit Lane, in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]'"},
    {LaneGapAfter,
     "Bit lane GAP after Bit Lane, in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]'"},
    {LaneOverlap,
     "Bit lane OVERLAP in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]'\n"
     "    '%s [%ld:%ld]'"},
    {AddressGap,
     "Address GAP in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]'\n"
     "    '%s [0x%08lX:0x%08lX]'"},
    {AddressOverlap,
     "Address OVERLAP in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]'\n"
     "    '%s [0x%08lX:0x%08lX]'"},
    {InconsistentLaneOrder,
     "Inconsistent bit lane ordering in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]'\n"
     "    '%s [%ld:%ld]'"},
    {InconsistentLaneWidth,
     "Inconsistent bit lane width in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]' is by %ld\n"
     "    '%s [%ld:%ld]' is by %ld"},
    {IllegalLaneWidth,
     "Illegal bit lane width in ADDRESS_SPACE '%s'.\n"
     "    '%s [%ld:%ld]' is %ld bits wide. Only %s bit widths are allowed for this device."},
    {InconsistentBusBlock,
     "Inconsistent bus block definition in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]' is defined as %ld bytes,\n"
     "    but %ld Bit Lane bytes was found."},
    {InconsistentBusBlockSize,
     "Inconsistent bus block byte size in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]' is %ld bytes\n"
     "    '%s [0x%08lX:0x%08lX]' is %ld bytes"},
    {InconsistentSpaceSize,
     "Inconsistent address space size in ADDRESS_SPACE '%s'.\n"
     "    ADDRESS_SPACE was defined as 0x%08lX bytes, but the ADDRESS_RANGE total is 0x%08lX bytes."},
    {InconsistentBusBlockOrder,
     "Inconsistent bus block bit lane ordering in ADDRESS_SPACE '%s'.\n"
     "    '%s [0x%08lX:0x%08lX]' is %s justified\n"
     "    '%s [0x%08lX:0x%08lX]' is %s justified"},
    {SegmentOutOfBounds,
     "Out of bounds code segment for ram space in '%s'.\n"
     "    Memory space '%s' occupies [0x%08lX:0x%08lX]\n"
     "    Code segment #%ld occupies [0x%08lX:0x%08lX]"},
    {SegmentBeyondAddresses,
     "Data segment starting at 0x%08lX, has exceeded 0xFFFFFFFF addressing boundary.\n"},
    {NoSpaceForSegment,
     "Matching ADDRESS_SPACE for code segment #%ld not found in '%s'.\n"
     "    Code segment #%ld occupies [0x%08lX:0x%08lX]"},
    {DuplicateName, "Duplicate ADDRESS_SPACE or ADDRESS_MAP name usage '%s'."},
    {DuplicateInstance, "Duplicate instance name usage in address space '%s'."},
    {MissingExtension, "Missing file extension on file name '%s'."},
    {IllegalPathStart, "Illegal file or path name symbol '%s'."},
    {IllegalPathEnd, "Illegal file or path name symbol '%s'."},
    {OpenComment, "Unmatched nested '/*..*/' style comment. EOF encountered"},
    {IllegalDataValue,
     "Illegal MEM file data value '%s'.\n"
     "    Make sure that prefixes (such as '0x') aren't used."},
    {IllegalMemorySize,
     "Illegal MEMORY address space size for ADDRESS_SPACE '%s' (0x%08lX bytes).\n"
     "    Size must be an even multiple of the BUS_BLOCK bus widths (0x%08lX bytes)."},
    {NullReleased, "Release of NIL pointer."},
    {UnknownReleased, "Release of unknown memory pointer, 0x%08lX."},
    {OutOfMemory,
     "Out of memory allocating '%s' object of %ld bytes.\n"
     "    Total memory already in use is %lld bytes."},
    {MemoryLeak,
     "Memory allocation leak of %ld bytes at 0x%08lX for %s.\n"
     "    Total memory in use at allocation was %ld bytes."},
    {BusBlockAddresses,
     "Address range definitions for BUS_BLOCKs will are no supported.\n"
     "    Use Address range definition for the ADDRESS_SPACE instead."},
    {LanesNotLocated,
     "Not all BitLanes in ADDRESS_SPACE '%s' have BMM location constraints.\n"
     "    Some data for this ADDRESS_SPACE may be lost during BIT file\n"
     "    replacement. Verify that the BMM file has location constraints\n"
     "    for all BitLanes."},
    {BramPlaced, "%s, BRAM '%s' placed at %s."},
    {CommandLine, "Command line = '%s'."},
    {CommandPath, "Command path = '%s'."},
    {Renamed,
     "Blockweave's name has been changed to Memweave. Please update all your\n"
     "resources to use this new name."},
    {CorruptedFile, "Unknown or corrupted data file format, '%s'."},
    {EmptyFile, "File '%s' was empty or had no %s content."},
    {DuplicateMapId, "Duplicate ADDRESS_MAP ID value '%ld'in '%s' MAP, already used in '%s' ADDRESS_MAP."},
    {NullFileName, "A null file name was given for a '%s' file."},
    {MissingBmmFile, "Missing .bmm file name."},
    {MissingReplacementFile, "Missing missing .elf or .mem file name for .bit BRAM replacement."},
    {MissingDataFile, "bd: option missing .elf or .mem filename argument."},
    {UnknownDataClause, "Expected a 'tag' or 'tag' keyword in -bd option. Instead, encountered '%s'."},
    {SecondBoot, "Only one 'boot' specifier is allowed in a -bd option."},
    {SecondTagList, "Only one 'tag' address space name list is allowed in a -bd option."},
    {MissingTag,
     "Expected the 'tag' address space name in -bd option.\n"
     "    Instead, encountered next option or end of options."},
    {InfoError, "mf: %s, '%s'."},
    {DuplicateReference, "mf: reference name '%s' is already used."},
    {IllegalInfoSeparator,
     "mf: illegal BMM Creation Separator argument '%s'.\n"
     "    Instead, encountered '%s'."},
    {MissingInfoFile, "mf: option missing .bmm filename argument."},
    {IllegalLetter, "Illegal type specifier for %s option, '%s'. Only those in the set '%s' are allowed."},
    {DuplicateLetter, "Duplicate type specifier for %s option, '%s'."},
    {SecondOutputName, "Previous -o option already defined a %s output name."},
    {MissingOutputLetters, "Missing file type specifier for -o option."},
    {MissingOutputName, "Missing file name for -o option."},
    {OptionFileError, "Option error in -f option file, '%s'."},
    {SecondOptionFile, "Only one -f option can exist, or can't be used in an option file."},
    {UnsupportedDevice, "Unsupported FPGA device name '%s'."},
    {IllegalSwitch, "%s: Illegal on/off modifier '%s'."},
    {IllegalStyle, "intstyle: Illegal option modifier '%s'. Only 'silent', 'kem', or 'zorun' is allowed."},
    {MissingStyle, "intstyle: Missing option modifier. Either 'silent', 'kem', or 'zorun' must be used."},
    {NoBootAddress, "CPU booting was requested from a file that doesn't contain a boot address, '%s'."},
    {UnknownReference, "mf: reference name '%s' wasn't defined in a previous reference definition."},
    {UnknownTag,
     "ADDRESS_SPACE or ADDRESS_MAP tag name '%s' was not found.\n"
     "    Some data may have not been translated."},
    {UnmatchedParenthesis, "Unmatched expression parenthesis '%s', %s found instead."},
    {UnmatchedDirective, "Unmatched preprocessing directive '%s', %s."},
    {MismatchedDirective, "Unexpected preprocessing directive '%s' that does not match '%s' at line %ld."},
    {MacroRedefined, "Illegal preprocessing macro redefinition."},
    {MacroRepeated, "Duplicate preprocessing macro definition."},
    {Verbatim, "%s"},
    {NoLoop, "An enclosing #while or #for loop was not found for the #%s statement."},
    {IllegalIdentifier, "Illegal identifier '%s', %s."},
    {UnknownRegister,
     "Unrecognized register address %ld from command word value '0x%08lX' with accumulated CRC '0x%08lX' at "
     "%ld bytes into .bit file, '%s'."},
    {BramNotInNetlist,
     "The BRAM instance '%s' could not be found in the netlist.\n"
     "    Please verify the instance name in the BMM file and the netlist."},
    {LocationReplaced,
     "The BRAM instance '%s' already has a LOC constraint.\n"
     "    It will be replaced by the BRAM LOC constraint specified in the BMM file."},
    {MissingBmmAndPart,
     "Both the BMM file name and part name must be specified.\n"
     "    Please verify the BMM file and part name are specified."},
    {InconsistentRangeSize,
     "Inconsistent address range size in ADDRESS_RANGE '%s'.\n"
     "    ADDRESS_RANGE was defined as 0x%09llX bytes, but the devices total 0x%09llX bytes."},
    {IllegalDeviceSize,
     "Illegal ADDRESS_TEMPLATE size specification. Only one number is allowed, which is the total memory "
     "device byte size."},
    {InconsistentPath,
     "Inconsistent instance path '%s', in ADDRESS_SPACE '%s'.\n"
     "    All instance paths in an ADDRESS_SPACE must be either relative or absolute"},
    {IllegalInstanceBase,
     "Illegal ADDRESS_INSTANCE base address specification. Only one number is allowed, which is the instance "
     "base address."},
    {DuplicateTemplateInstance, "Duplicate instance name usage, '%s', in address space '%s'."},
    {DuplicateSymbol, "Duplicate symbol name '%s', already used in previous symbol definition."},
    {IllegalTemplateSize,
     "Illegal ADDRESS_TEMPLATE size specification. Only one number is allowed, which is the total address "
     "byte size."},
    {BramUpdated, "BRAM '%s' at '%s' location successfully updated with design data."},
    {InconsistentLocation,
     "The BRAM '%s' is placed in site '%s'. The BMM File has this BRAM LOC'ed at '%s'.\n"
     "    This is inconsistent."},
    {DesignWithoutBmm,
     "The design '%s' is missing any BMM information for\n"
     "    given BRAM data files. BRAMs can't be initialized with the given data without\n"
     "    BMM information. Either BMM information must be given to RnlBuild with a '-bm'\n"
     "    option, or embedded BMM information must be included in the source HDL."},
    {BramsNotPlaced,
     "BRAM(s) in the specified BMM File did not receive updated PLACED'ed information.\n"
     "    %s"},
    {UnknownMemoryType,
     "Unknown memory type, '%s', for the specified device '%s'. Or unknown user defined memory type."},
    {DuplicateLocation,
     "Duplicate BRAM location constraint, 'X%ldY%ld'. Another BRAM is already LOC'ed to this location.\n"
     "    Devices with multiple BRAM sizes can have different constraint values for the same location."},
    {InconsistentRangeWidth,
     "Inconsistent address range width in ADDRESS_RANGE.\n"
     "    ADDRESS_RANGE was defined as a %ld bus width, ADDRESS_SPACE was defined as a %ld bus width."},
    {LocationIsFixed,
     "Illegal BRAM location constraint operation. BRAM '%s' is hard LOC'ed to 'X%ldY%ld'.\n"
     "    An attempt was made to change the location to '%s'.\n"
     "    A BRAM must be soft PLACED'ed instead to change the location constraint."},
    {SecondStart, "Only one 'start' address is allowed in a -bd option."},
    {ReplacementUnsupported,
     "Bit file replacement of BRAMs for this device is not yet supported.\n"
     "    Support will be added in a later Kem release."},
    {InitFileReplaced,
     "The BRAM instance '%s' already had the INIT file'%s' defined in the BMM file.\n"
     "    It was be replaced by the INIT file'%s' specified in the design."},
    {MissingSymbol, "Missing symbol. %s not found, %s expected."},
    {NoBmmFiles, "No BMM files were specified with '-bm' options."},
    {NoBlockRams,
     "No BMM Address Spaces were found that contained BRAMs.\n"
     "    Only BRAM constructed Address Spaces can be used for %s.\n"
     "    Please verify that the BMM Memory types are RAMB style Memories."},
    {BitFileUnsupported,
     "Currently %s bit files are not supported by Memweave during bit stream replacement.\n"
     "    Instead, use the same -bd option used on the Memweave command line\n"
     "    on the Carder command line when making the %s bit file. This\n"
     "    will replace the same BRAM contents, but instead during the bit file\n"
     "    creation process."},
    {ExtensionReplaced, "File %s will be replaced with the extension .%s."},
};

constexpr bool isInOrder() {
    std::size_t expected = 0;
    for (const MessageDef& entry : kCatalogue) {
        if (static_cast<std::size_t>(entry.number) != expected++) return false;
    }
    return true;
}
static_assert(isInOrder());

}  // namespace

std::span<const MessageDef> messageCatalogue() { return kCatalogue; }

}  // namespace memmerge
