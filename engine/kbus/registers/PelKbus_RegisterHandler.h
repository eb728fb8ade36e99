#pragma once

#include <cstdint>
#include <iosfwd>
#include <string>
#include <utility>
#include <vector>

#include "engine/api/PelCore.h"
#include "engine/kbus/TextMap.h"
#include "engine/kbus/registers/RegisterFile.h"
#include "platform/Export.h"

namespace PelRT {

// Reads and writes the registers of a register file by their names, in any slave of that type. Values are as
// for a Register. Failures are those of PelKbus_Transaction; a name that the file doesn't have throws
// Pel_AbortException before anything is moved, and the session has been told.
class DORVEL_API PelKbus_RegisterHandler {
public:
    // Reads the file, or fails as RegisterFile does.
    PelKbus_RegisterHandler(std::uint32_t session, const std::string& fileName)
        : fileName_(fileName), file_(session, fileName) {}
    virtual ~PelKbus_RegisterHandler() = default;

    // An empty map receives all registers.
    virtual void getRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                              TextMap& registers) const = 0;
    virtual void setRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                              const TextMap& registers) const = 0;
    std::string getRegFilename() const { return fileName_; }

    // Prints what counts in a register file, as a register file.
    static void readAndPrint(std::uint32_t session, const std::string& fileName, std::ostream& out);

protected:
    using Selection = std::vector<std::pair<std::string, const Register*>>;

    Selection named(std::uint32_t session, const TextMap& registers) const;
    Selection namedOrAll(std::uint32_t session, const TextMap& registers) const;

private:
    std::string fileName_;
    RegisterFile file_;
};

// The handlers of one class that all slaves and sessions of the process share, one for each name of a file.
// They all last until the last use of any of them is given back; only then is a file read again. For any
// thread.
template <class Handler>
class DORVEL_API SharedRegisterHandlers {
public:
    // Answers the handler for a file, which this call makes if need be, and counts one more use of it. Throws
    // when the file can't be read.
    static const PelKbus_RegisterHandler* getRegisterHandler(std::uint32_t session,
                                                             const std::string& fileName);
    // Answers the handler for a file without counting a use; null when there is none.
    static const PelKbus_RegisterHandler* findRegisterHandler(const std::string& fileName);
    static void releaseRegisterHandler(const PelKbus_RegisterHandler* handler);
};

// One burst reads all words from the lowest to the highest address of the registers; to set them, a second
// one writes all these words back.
class DORVEL_API PelKbus_DefaultRegisterHandler final
    : public PelKbus_RegisterHandler,
      public SharedRegisterHandlers<PelKbus_DefaultRegisterHandler> {
public:
    using PelKbus_RegisterHandler::PelKbus_RegisterHandler;

    void getRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave, TextMap& registers) const override;
    void setRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                      const TextMap& registers) const override;
};

// Slower, but it touches only the words of the registers: each slice is read, or changed, by itself.
class DORVEL_API PelKbus_SingleRegisterHandler final
    : public PelKbus_RegisterHandler,
      public SharedRegisterHandlers<PelKbus_SingleRegisterHandler> {
public:
    using PelKbus_RegisterHandler::PelKbus_RegisterHandler;

    void getRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave, TextMap& registers) const override;
    void setRegisters(std::uint32_t session, const PEL_SLAVE_REF& slave,
                      const TextMap& registers) const override;
};

}  // namespace PelRT
