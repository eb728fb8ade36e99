/*
 * Declares a tree of exception classes in which a handler can choose how much it catches. Two
 * macros write the classes: one for families, whose protected constructors take a text, and one
 * for members, which fix that text. A member's constructor passes its origin and text up through
 * each family to Port::Exception. Since a base must be complete, a family has to stand above its
 * members.
 */
#pragma once

#include "foundation/portability/messages/Port_Exception.h"
#include "platform/Export.h"

// What the cable layer and the readers of its files throw. Catch one kind, its family, TamborException or
// Port::Exception.
//     throw DorCommNS::CableNotFoundException(PORT_ORIGIN("Pel"));
namespace DorCommNS {

class DORVEL_API TamborException : public Port::Exception {
public:
    // The first four parameters are what PORT_ORIGIN fills in. A member has the same four, and its
    // family's constructor adds the text to them.
    TamborException(const char* application, const char* sourceFile, const char* revision, int line,
                    const char* text)
        : Port::Exception(application, sourceFile, revision, line, text) {}
    // Throwing an object needs a way to copy or move it. With the copy functions and the
    // destructor declared, the compiler adds no moves, so an rvalue is copied as well.
    TamborException(const TamborException&) = default;
    TamborException& operator=(const TamborException&) = default;
    // Not inline, so that compilers which place a class's virtual table by such a function put it
    // into one object file.
    ~TamborException() override;

    // Does what report() does.
    virtual void generateReport() const;
};

// A family is there to be caught; what is thrown is one of its members, each with its own text.
#define DORCOMM_FAMILY(name, base)                                                            \
    class DORVEL_API name : public base {                                                     \
    protected:                                                                                \
        name(const char* application, const char* sourceFile, const char* revision, int line, \
             const char* text)                                                                \
            : base(application, sourceFile, revision, line, text) {}                          \
    }
// The closing semicolon is left to the place of use. Derivation is public, as a handler for a base
// can't catch a class that inherits it privately.
#define DORCOMM_EXCEPTION(name, family, text)                                                 \
    class DORVEL_API name : public family {                                                   \
    public:                                                                                   \
        name(const char* application, const char* sourceFile, const char* revision, int line) \
            : family(application, sourceFile, revision, line, text) {}                        \
    }

// The command classes throw three of these: OutOfRangeException for a word index that doesn't
// exist, InvalidArgumentException for a command line that is missing or wrong, and
// DataMismatchException for an open quotation or a command without a format.
DORCOMM_FAMILY(LogicException, TamborException);
DORCOMM_EXCEPTION(OutOfRangeException, LogicException, "Out of range.\n");
DORCOMM_EXCEPTION(InvalidArgumentException, LogicException, "Invalid argument.\n");
DORCOMM_EXCEPTION(DataMismatchException, LogicException, "Data mismatch.\n");
DORCOMM_EXCEPTION(DataNotFoundException, LogicException, "Data not found.\n");

// Among the handlers of one try block, those for members must come before the one for their
// family, which would otherwise take them all.
DORCOMM_FAMILY(DeviceException, TamborException);
DORCOMM_EXCEPTION(DeviceProtectedException, DeviceException, "Device protected.\n");
DORCOMM_EXCEPTION(DeviceOperationException, DeviceException, "Device operation error.\n");
DORCOMM_EXCEPTION(DeviceWrongFileForThisDeviceException, DeviceException, "Wrong file for this device.\n");
DORCOMM_EXCEPTION(DeviceNotSupportedException, DeviceException, "Device not supported.\n");

// A sibling of DeviceException and not a part of it: a handler for device errors doesn't see those
// of the chain.
DORCOMM_FAMILY(DeviceChainException, TamborException);
DORCOMM_EXCEPTION(NoDevicesOnChainException, DeviceChainException, "No devices on chain.\n");
DORCOMM_EXCEPTION(DeviceChainUnstableException, DeviceChainException, "Chain unstable.\n");
DORCOMM_EXCEPTION(AllDevicesUnknownChainException, DeviceChainException, "All devices unknown.\n");

// Has no members of its own, but lets one handler take both cable and file errors.
DORCOMM_FAMILY(StreamException, TamborException);

DORCOMM_FAMILY(CableException, StreamException);
DORCOMM_EXCEPTION(CableNotFoundException, CableException, "Cable not found.\n");
DORCOMM_EXCEPTION(CableNoConnectionException, CableException, "Cable no connection or lost connection.\n");
DORCOMM_EXCEPTION(CableNoPowerException, CableException, "Cable has no power.\n");
DORCOMM_EXCEPTION(CableOpenErrorException, CableException, "Cable open error.\n");
DORCOMM_EXCEPTION(CableWriteErrorException, CableException, "Cable write error.\n");
DORCOMM_EXCEPTION(CableReadErrorException, CableException, "Cable read error.\n");
// Belongs to the cables in spite of its text, so a handler for FileException misses it.
DORCOMM_EXCEPTION(CableFileNotFoundException, CableException, "Cable file not found.\n");
DORCOMM_EXCEPTION(CableOperationErrorException, CableException, "Cable Operation error.\n");

DORCOMM_FAMILY(FileException, StreamException);
DORCOMM_EXCEPTION(FileOpenErrorException, FileException, "File open error.\n");
DORCOMM_EXCEPTION(FileNotExistException, FileException, "File does not exist.\n");
DORCOMM_EXCEPTION(FileAccessErrorException, FileException, "File access error.\n");
DORCOMM_EXCEPTION(FileWrongFormatException, FileException, "File wrong format error.\n");
DORCOMM_EXCEPTION(FileWrongExtensionException, FileException, "File wrong extension error.\n");
DORCOMM_EXCEPTION(FileSyntaxErrorException, FileException, "Syntax error in file.\n");
DORCOMM_EXCEPTION(FileEmptyException, FileException, "File is empty.\n");
DORCOMM_EXCEPTION(FileReadErrorException, FileException, "File read error.\n");
DORCOMM_EXCEPTION(FileWriteErrorException, FileException, "File write error.\n");
DORCOMM_EXCEPTION(FileCloseErrorException, FileException, "File close error.\n");

DORCOMM_FAMILY(ACDFileException, FileException);
// getCmdargs() throws this for an unknown command, so a handler for FileException or
// StreamException also gets a mistyped command name.
DORCOMM_EXCEPTION(ACDEntryNotFoundException, ACDFileException, "ACD entry not found.\n");

DORCOMM_FAMILY(BSDLFileException, FileException);
DORCOMM_EXCEPTION(BSDLReaderException, BSDLFileException, "Bsdl reader error.\n");

DORCOMM_FAMILY(RuntimeException, TamborException);
DORCOMM_EXCEPTION(CardmateRuntimeException, RuntimeException, "Cardmate run time error.\n");
// An abort also reaches handlers for RuntimeException and TamborException. Code that treats it
// differently from a failure has to catch it before those.
DORCOMM_EXCEPTION(AbortRuntimeException, RuntimeException, "Operation aborted.\n");
// Unrelated to DataMismatchException: a handler for LogicException doesn't catch it.
DORCOMM_EXCEPTION(ScanDataException, RuntimeException, "Scan Data Mismatch.\n");

#undef DORCOMM_FAMILY
#undef DORCOMM_EXCEPTION

}  // namespace DorCommNS
