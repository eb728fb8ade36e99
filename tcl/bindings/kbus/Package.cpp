// The package pelkbustcl: the debug slave bus.
#include <ranges>
#include <string>

#include "engine/api/PelKbus.h"
#include "engine/container/StringContainers.h"
#include "tcl/bindings/jtag/runtime/Command.h"
#include "tcl/bindings/jtag/runtime/Parameters.h"

namespace bindings {
namespace {

// The width of a word on the bus as bursts pack it. At four bits to a digit it fixes
// kDigitsInWord, so the two change together.
constexpr std::uint32_t kBitsInWord = 16;
constexpr int kDigitsInWord = 4;

// A named array because a string literal can't be a template argument.
constexpr char kSlaveUsage[] = "PEL_SLAVE_REF [list deviceIndex busHandle slaveIndex]";
using Slave = Reference<PEL_SLAVE_REF, kSlaveUsage>;

// Output takes a function as its template argument, so the fixed width needs a function of its
// own. The word 0x2A becomes "002A", where newHexNumber() by itself gives "2A".
Tcl_Obj* newWord(std::uint32_t word) { return newHexNumber(word, kDigitsInWord); }
using WordOut = Output<newWord>;

// The bus is asked for it only with the option; else the result is 0.
struct ErrorStatusOut : NumberOut {
    static constexpr int kOptionalWords = 1;
    bool isWanted = false;

    void read(Invocation& call) { isWanted = call.hasOption("-check_error"); }
    // The pointer leads to the inherited number, so the bus writes straight into the result. Since
    // `isWanted` starts as false, read() has to come first, or the option counts as absent.
    auto values() { return std::tuple(isWanted ? &number : nullptr); }
};

// An array of as many numbers as the word says, null for none, and that count.
struct NumberArray : Parameter {
    // Agrees with the calls of next() in read(): one here, two in Burst.
    static constexpr int kWords = 1;
    std::vector<std::uint32_t> numbers;

    // The new elements are zero, so an output holds defined numbers even where nothing is written
    // to it. After this the size must stay as it is, because values() hands out a pointer into the
    // vector.
    void read(Invocation& call) { numbers.resize(call.count(call.next(), kMostNumbers)); }
    // An empty vector may return any pointer from data(), so the null is chosen explicitly.
    auto values() {
        return std::tuple(numbers.empty() ? nullptr : numbers.data(),
                          static_cast<std::uint32_t>(numbers.size()));
    }
};

// The script's word sets the length of the list: for 3 it has three elements, whatever the engine
// wrote into them.
struct NumbersOut : NumberArray {
    void give(Invocation& call) {
        Tcl_Obj* const list = newList();
        for (const std::uint32_t number : numbers) append(list, newNumber(number));
        call.addResult(list);
    }
};

// The words of a burst are one hexadecimal number to scripts, with the first word in its last digits.
struct Burst : NumberArray {
    // The data word stands before the count, but its width depends on the count. So read() only
    // notes the index of the data, lets NumberArray take the count, and then reads the bits. With
    // the data "12345678" and the count 2 it reads 32 bits; numbers[0] becomes 0x5678 and
    // numbers[1] 0x1234.
    static constexpr int kWords = 2;

    void read(Invocation& call) {
        // Has to come before NumberArray::read(), which takes the next word as the count.
        const int dataWord = call.next();
        NumberArray::read(call);
        PelRT::Pel_ByteBuffer bits =
            call.bits(dataWord, static_cast<std::uint32_t>(numbers.size()) * kBitsInWord);
        for (std::size_t i = 0; i < numbers.size(); ++i)
            numbers[i] = bits.getBits(i * kBitsInWord, kBitsInWord);
    }
};

// The reverse of Burst: the numbers 0x5678 and 0x1234 become "12345678".
struct BurstOut : NumberArray {
    void give(Invocation& call) {
        // A multiple of 16, so no bits are left over in the last byte and newBits() drops no
        // digit: three words are 48 bits and twelve digits. For no words the result is empty.
        const std::size_t bitCount = numbers.size() * kBitsInWord;
        PelRT::Pel_ByteBuffer bits(bytesFor(bitCount), 0, 0);
        for (std::size_t i = 0; i < numbers.size(); ++i)
            bits.setBits(i * kBitsInWord, kBitsInWord, numbers[i]);
        call.addResult(newBits(bits, bitCount));
    }
};

// A number of words, and room for their digits.
struct DigitsOut : Parameter {
    static constexpr int kWords = 1;
    std::uint32_t wordCount = 0;
    std::string digits;

    void read(Invocation& call) {
        wordCount = call.count(call.next(), kMostNumbers);
        // Four characters for each word, so a size of 2 makes room for eight. They start as zero
        // bytes, and give() passes on the full length, so whatever isn't overwritten reaches the
        // script as zero characters.
        digits.resize(wordCount * kDigitsInWord);
    }
    // The count goes before the buffer here, the other way round than in NumberArray.
    auto values() { return std::tuple(wordCount, digits.data()); }
    void give(Invocation& call) { call.addResult(newText(digits)); }
};

// Takes no word of the call, for the engine alone decides how many choices there are. `vector`
// points to `choices` of the same object, so a copy would still fill the original's.
struct ChoicesOut : Parameter {
    PelCstrVector choices;
    PEL_CSTR_VECTOR vector{&choices};

    auto values() { return std::tuple(&vector); }
    void give(Invocation& call) {
        Tcl_Obj* const list = newList();
        for (const std::string& choice : choices.texts) append(list, newText(choice));
        call.addResult(list);
    }
};

// Macros, since only literals join at compile time into one usage text. BUS and SLAVE have no
// blanks at their ends, so the text around them brings its own; CHECK starts with one.
#define BUS "handle deviceIndex busHandle"
#define SLAVE "handle [list deviceIndex busHandle slaveIndex]"
#define CHECK " (optional: -check_error)"

// Each row joins a usage text, which starts with the command's name, to an engine function and its
// parameters. These follow the order of the script's words, and each may stand for several
// arguments of the function: in pelkbus_read, `hexStartAddress` goes to HexNumber, and `size` to
// DigitsOut, which supplies both a count and a buffer. A change to a row has to keep text,
// parameters and function in step.
constexpr Command kCommands[] = {
    {"::pelorin::pelkbus_get_slave_count " BUS,
     call<PelKbus_getSlaveCount, Session, Number, Number, NumberOut>},
    {"::pelorin::pelkbus_get_slave_handles " BUS " count",
     call<PelKbus_getSlaveHandles, Session, Number, Number, NumbersOut>},
    {"::pelorin::pelkbus_get_bus_info " BUS " busInfoTclArray",
     call<PelKbus_getBusInfo, Session, Number, Number, ArrayOut>},
    {"::pelorin::pelkbus_get_slave_info " SLAVE " slaveInfoTclArray",
     call<PelKbus_getSlaveInfo, Session, Slave, ArrayOut>},
    {"::pelorin::pelkbus_initialize " SLAVE, call<PelKbus_initialize, Session, Slave>},
    {"::pelorin::pelkbus_terminate " SLAVE, call<PelKbus_terminate, Session, Slave>},
    {"::pelorin::pelkbus_read " SLAVE " hexStartAddress size",
     call<PelKbus_read, Session, Slave, HexNumber, DigitsOut>},
    {"::pelorin::pelkbus_write " SLAVE " hexStartAddress size hexData",
     call<PelKbus_write, Session, Slave, HexNumber, Number, Text>},
    {"::pelorin::pelkbus_get_registers " SLAVE " regsTclArray",
     call<PelKbus_getRegisters, Session, Slave, ArrayInOut>},
    {"::pelorin::pelkbus_set_registers " SLAVE " regsTclArray",
     call<PelKbus_setRegisters, Session, Slave, Array>},
    {"::pelorin::pelkbus_get_parameters " SLAVE " paramsTclArray",
     call<PelKbus_getParameters, Session, Slave, ArrayInOut>},
    {"::pelorin::pelkbus_set_parameters " SLAVE " paramsTclArray",
     call<PelKbus_setParameters, Session, Slave, Array>},
    {"::pelorin::pelkbus_get_parameter_choices " SLAVE " paramsTclArray",
     call<PelKbus_getParameterChoices, Session, Slave, Array, ChoicesOut>},
    {"::pelorin::pelkbus_broadcast_single_write " BUS " hexRegAddr hexBuffer" CHECK,
     call<PelKbus_broadcastSingleWrite, Session, Number, Number, HexNumber, HexNumber, ErrorStatusOut>},
    {"::pelorin::pelkbus_burst_slave_read " SLAVE " hexRegAddr incAddr numRead" CHECK,
     call<PelKbus_burstSlaveRead, Session, Slave, HexNumber, Number, BurstOut, ErrorStatusOut>},
    {"::pelorin::pelkbus_burst_slave_write " SLAVE " hexRegAddr incAddr hexBuffer numWrite" CHECK,
     call<PelKbus_burstSlaveWrite, Session, Slave, HexNumber, Number, Burst, ErrorStatusOut>},
    {"::pelorin::pelkbus_clear_bus_error_status " BUS,
     call<PelKbus_clearBusErrorStatus, Session, Number, Number>},
    {"::pelorin::pelkbus_disable_slave " SLAVE, call<PelKbus_disableSlave, Session, Slave>},
    {"::pelorin::pelkbus_enable_slave " SLAVE, call<PelKbus_enableSlave, Session, Slave>},
    {"::pelorin::pelkbus_get_bus_error_status " BUS " errorStatusLen",
     call<PelKbus_getBusErrorStatus, Session, Number, Number, NumbersOut>},
    {"::pelorin::pelkbus_reset_bus " BUS, call<PelKbus_resetBus, Session, Number, Number>},
    {"::pelorin::pelkbus_reset_slave " SLAVE, call<PelKbus_resetSlave, Session, Slave>},
    {"::pelorin::pelkbus_single_slave_read " SLAVE " hexRegAddr" CHECK,
     call<PelKbus_singleSlaveRead, Session, Slave, HexNumber, WordOut, ErrorStatusOut>},
    {"::pelorin::pelkbus_single_slave_read_modify_write " SLAVE " hexRegAddr hexWrOrMask hexWrAndMask" CHECK,
     call<PelKbus_singleSlaveReadModifyWrite, Session, Slave, HexNumber, HexNumber, HexNumber,
          ErrorStatusOut>},
    {"::pelorin::pelkbus_single_slave_write " SLAVE " hexRegAddr hexBuffer" CHECK,
     call<PelKbus_singleSlaveWrite, Session, Slave, HexNumber, HexNumber, ErrorStatusOut>},
    {"::pelorin::pelkbus_single_slave_write_and_inspect " SLAVE " hexRegAddr hexWrBuffer" CHECK,
     call<PelKbus_singleSlaveWriteAndInspect, Session, Slave, HexNumber, HexNumber, WordOut, ErrorStatusOut>},
    {"::pelorin::pelkbus_test_slave_interface " SLAVE " ",
     call<PelKbus_testSlaveInterface, Session, Slave, NumberOut>},
};

}  // namespace
}  // namespace bindings

// Tcl's `load` makes the name of the function from that of the file.
extern "C" {

// The other entry points call this one, so scripts get the same commands and the package name
// pelkbustcl whichever of the four names the library goes by.
DORVEL_API int Pelkbustcl_Init(Tcl_Interp* interp) {
    return bindings::providePackage(interp, "pelkbustcl", bindings::kProceduresOf<bindings::kCommands>);
}
DORVEL_API int Pelkbusclienttcl_Init(Tcl_Interp* interp) { return Pelkbustcl_Init(interp); }
DORVEL_API int Pelkbusdtcl_Init(Tcl_Interp* interp) { return Pelkbustcl_Init(interp); }
DORVEL_API int Pelkbusclientdtcl_Init(Tcl_Interp* interp) { return Pelkbustcl_Init(interp); }
}
