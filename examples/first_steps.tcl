# The system's main job in one script: finds the devices of a chain, configures the first one, reads back how it
# does, and drives its signals and its slave bus.
#
#     tclsh first_steps.tcl BOARD DESIGN [KEY=VALUE…]
#
# BOARD is a virtual cable (name:port), DESIGN a configuration file. Alone they make the script use the engine
# itself; with more, such as port=50001, it works through that debug server.
if {$argc < 2} {
    set asksForHelp [expr {$argv in {-h --help}}]
    puts [expr {$asksForHelp ? "stdout" : "stderr"}] "Usage: tclsh first_steps.tcl BOARD DESIGN \[KEY=VALUE...\]"
    exit [expr {$asksForHelp ? 0 : 2}]
}
set server [lassign $argv board design]
source $env(DORVEL)/scripts/[expr {$server eq "" ? "pelorin.tcl" : "pelorin_client.tcl"}]
namespace path ::pelorin

proc showMessage {session type text} {
    set errorsAndWarnings {256 512}
    if {$type in $errorsAndWarnings} {puts stderr "  [string trimright $text]"}
}

# Draws a line that grows with the bits that were sent.
set drawn 0
proc showProgress {session total current phase} {
    for {} {$total > 0 && $::drawn < 50 * $current / $total} {incr ::drawn} {puts -nonewline #}
    flush stdout
    return 1 ;# go on
}

set session [peljtag_session create showMessage $server]
peljtag_target open $session dorvel_dvc 0 host=$board
peljtag_target lock $session 1000 ;# the chain is ours now

peljtag_tap autodetect_chain $session 0
puts "Devices on the scan chain:"
for {set device 0} {$device < [peljtag_tap get_device_count $session]} {incr device} {
    set code [peljtag_tap get_device_idcode $session $device]
    puts "  $device: [peljtag_db get_device_name_for_idcode $session $code], code [format %08X 0b$code]"
}

puts "\nConfiguring device 0:"
set clearFirst 1
set askForDone 4
set result [pelfpga_configure_device_with_file $session 0 $design [expr {$clearFirst | $askForDone}] showProgress]
set isDone [expr {$result & 1}]
puts [expr {$isDone ? "\n  It runs its design now." : "\n  It doesn't start: its DONE stays low."}]

# The status register comes as bits with a name for each; those that are set tell the device's state.
set usercode [expr {[pelfpga_get_usercode $session 0] & 0xFFFFFFFF}]
lassign [pelfpga_get_config_reg $session 0 32] status names
set bits 0x$status
set raised {}
foreach name [split [string trimright $names \0] ,] {
    if {$bits & 1} {lappend raised $name}
    set bits [expr {$bits >> 1}]
}
puts "\nRead back: user code [format %08X $usercode], status $status:\n  [join $raised ", "]"
if {!$isDone} {exit 1}

puts "\nDriving signals inside the design (this board wires its leds back to its switches):"
set core {0 1 1} ;# device, user scan chain, place behind the hub
set asyncOutput 2
set asyncInput 3
pelknob_init_core $session $core
pelknob_define_bus $session $core leds $asyncOutput {0 1 2 3}
pelknob_define_bus $session $core switches $asyncInput {0 1 2 3}
foreach outputs(leds) {5 A} {
    pelknob_write_values $session $core outputs
    pelknob_read_values $session $core inputs
    puts "  leds set to $outputs(leds), switches read $inputs(switches)"
}

if {$server eq ""} { ;# its commands don't work through a server
    set slave {0 1 0}
    pelkbus_write $session $slave 100 2 C0DE1234
    puts "Slave bus: the word at 101 reads [pelkbus_read $session $slave 101 1]"
}
peljtag_session destroy $session ;# also unlocks and closes the target
