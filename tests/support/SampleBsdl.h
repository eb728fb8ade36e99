#pragma once

// For tests: the BSDL file of a made-up device that uses everything a reader has to know.
inline constexpr char kSampleBsdl[] = R"BSDL(-- Comments are skipped.
entity AB12_DIP is
generic (PHYSICAL_PIN_MAP : string := "DIP16");

port (TCK, TDI, TMS, TRST : in bit;
      TDO : out bit;
      CLOCK : in bit;
      D : inout bit_vector (2 downto 0);
      Q : buffer bit_vector (0 to 1);
      VCC, GND : linkage bit);

use STD_1149_1_2001.all;
use AB12_CELLS.all;
attribute COMPONENT_CONFORMANCE of AB12_DIP : entity is "STD_1149_1_2001";

attribute PIN_MAP of AB12_DIP : entity is PHYSICAL_PIN_MAP;
constant DIP16 : PIN_MAP_STRING :=
    "TCK : 1, TDI : 2, TMS : 3, TRST : 4, TDO : 5, CLOCK : 6," &
    "D : (11, 12, 13), Q : (A1, B2), VCC : (16, 9), GND : 8"; constant SO16 : PIN_MAP_STRING := "TCK : 7";
attribute PORT_GROUPING of AB12_DIP : entity is "Differential_Voltage ((Q(0), Q(1)))";

attribute TAP_SCAN_IN of TDI : signal is true;
attribute TAP_SCAN_MODE of TMS : signal is true;
attribute TAP_SCAN_OUT of TDO : signal is true;
attribute TAP_SCAN_RESET of TRST : signal is true;
attribute TAP_SCAN_CLOCK of TCK : signal is (10.0e6, BOTH);
attribute COMPLIANCE_PATTERNS of AB12_DIP : entity is "(CLOCK, D(0)) (00, 1X)";

attribute INSTRUCTION_LENGTH of AB12_DIP : entity is 4;
attribute INSTRUCTION_OPCODE of AB12_DIP : entity is
    "BYPASS (1111, 0111), EXTEST (0000), SAMPLE (0001), PRELOAD (0001)," &
    "IDCODE (0010), USERCODE (0011), HIGHZ (0100), ISC_READ (1000)";
attribute INSTRUCTION_CAPTURE of AB12_DIP : entity is "XX, 01";
attribute INSTRUCTION_PRIVATE of AB12_DIP : entity is "ISC_READ";
attribute INSTRUCTION_DISABLE of AB12_DIP : entity is "HIGHZ";
attribute INSTRUCTION_GUARD of AB12_DIP : entity is "HIGHZ";
attribute IDCODE_REGISTER of AB12_DIP : entity is
    "XXXX" & "0001001000110100" & "00001010101" & "1," &  -- version, part, maker
    "11110001001000110100000010101011";
attribute USERCODE_REGISTER of AB12_DIP : entity is "XXXXXXXXXXXXXXXXXXXXXXXXXXXXXXX1";
attribute REGISTER_ACCESS of AB12_DIP : entity is
    "BYPASS (HIGHZ), ISC_DATA[16] (ISC_READ CAPTURES 0000000000000001, SAMPLE)";

attribute BOUNDARY_CELLS of AB12_DIP : entity is "BC_1, BC_2";
attribute BOUNDARY_LENGTH of AB12_DIP : entity is 5;
attribute BOUNDARY_REGISTER of AB12_DIP : entity is
    "4 (BC_1, CLOCK, input, X)," &
    "3 (BC_1, *, control, 1)," &
    "2 (BC_2, D(0), bidir, X, 3, 1, Z)," &
    "1 (BC_1, Q(0), output3, 0, 3, ONE, WEAK0)," &
    "0 (BC_1, *, internal, X)";
attribute RUNBIST_EXECUTION of AB12_DIP : entity is
    "Wait_Duration (1.0e-3, TCK 1000), Observing HIGHZ At_Pins, Expect_Data 0101";
attribute INTEST_EXECUTION of AB12_DIP : entity is "Wait_Duration (TCK 10, CLOCK 5), Observing Boundary At_Pins";

attribute NOTE : BSDL_EXTENSION;
attribute NOTE of AB12_DIP : entity is "anything + $ at all";
attribute EFPGA_TAPS : BSDL_EXTENSION;
attribute EFPGA_TAPS of AB12_DIP : entity is "(6, 8) (37)";
attribute EFPGA_TAPS_IDCODE_REGISTER : BSDL_EXTENSION;
attribute EFPGA_TAPS_IDCODE_REGISTER of AB12_DIP : entity is "EFPGA_1 (0X01)";
attribute EFPGA_TAPS_OPCODES : BSDL_EXTENSION;
attribute EFPGA_TAPS_OPCODES of AB12_DIP : entity is "EFPGA_1_IDCODE (001001), EFPGA_1_SAMPLE (FACE)";

attribute ISC_PIN_BEHAVIOR of AB12_DIP : entity is "HIGHZ";
attribute ISC_FIXED_SYSTEM_PINS of AB12_DIP : entity is "D(0), CLOCK";
attribute ISC_STATUS of AB12_DIP : entity is "Not Implemented";
attribute ISC_BLANK_USERCODE of AB12_DIP : entity is "11111111111111111111111111111111";
attribute ISC_SECURITY of AB12_DIP : entity is
    "ISC_Disable_Read 7, ISC_Disable_Program *, ISC_Disable_Erase 5, ISC_Disable_Key 4-0";
attribute ISC_FLOW of AB12_DIP : entity is
    "flow_enable Unprocessed Exit_On_Error " &
    "  Initialize (ISC_ENABLE 6:15 wait TCK 1)," &
    "flow_read(array) " &
    "  Initialize (ISC_ADDRESS 16:$addr=0 wait 1.0e-3 min, 2.0e-3 max) " &
    "  Repeat 2 (ISC_READ wait TCK 3, 1.0e-6 16:$data?! * 00FF :CRC:OST)" &
    "    (ISC_STEP 8:$addr+1, 8:$addr<<2, 8:$data~ wait TCK 1) " &
    "  Terminate Loop min 1 max 5 ((ISC_POLL wait TCK 1 8:!*!, 4:?)(ISC_DONE wait TCK 2))";
attribute ISC_PROCEDURE of AB12_DIP : entity is
    "proc_enable = (flow_enable), proc_read(array) = (flow_read(array), flow_missing)";
attribute ISC_ACTION of AB12_DIP : entity is
    "read(array) = (proc_enable recommended, proc_read(array) proprietary optional), " &
    "test proprietary = (proc_enable, proc_missing)";
attribute ISC_ILLEGAL_EXIT of AB12_DIP : entity is "ISC_READ";
attribute ISC_DESIGN_WARNING of AB12_DIP : entity is "Takes long.";
attribute DESIGN_WARNING of AB12_DIP : entity is "Has ""quotes"" -- and no comment.";
end AB12_DIP;

package AB12_CELLS is
use STD_1149_1_2001.all;
constant AB_1 : CELL_INFO;
end AB12_CELLS;
package body AB12_CELLS is
use STD_1149_1_2001.all;
constant AB_1 : CELL_INFO := ((BIDIR_IN, EXTEST, PI), (BIDIR_OUT, SAMPLE, X));
end AB12_CELLS;
)BSDL";
