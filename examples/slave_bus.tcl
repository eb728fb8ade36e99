# Lists the slaves of a debug slave bus, and sets each transceiver with one channel to its lowest line rate.
#     tclsh slave_bus.tcl host=NAME:PORT
# The bus is on the first user scan chain of the first device behind a network virtual cable.
set asksForHelp [expr {$argv in {-h --help}}]
if {$argc != 1 || $asksForHelp} {
    puts [expr {$asksForHelp ? "stdout" : "stderr"}] "Usage: tclsh slave_bus.tcl host=NAME:PORT"
    exit [expr {$asksForHelp ? 0 : 2}]
}
source $env(DORVEL)/scripts/pelorin.tcl
namespace path ::pelorin

set device 0
set bus 1
set oneChannelTransceiver 67
# In MHz. The design doesn't know its clocks, so the script tells them.
set systemClock 50
set referenceClock 125

proc showMessage {session type text} {
    set errorsAndWarnings {256 512}
    if {$type in $errorsAndWarnings} {puts stderr $text}
}

# An array is the question and takes the answer.
proc lineRate {session slave} {
    array set request [list line_rate "" refclk_freq $::referenceClock]
    pelkbus_get_parameters $session $slave request
    return $request(line_rate)
}

proc setLowestLineRate {session slave} {
    array set request [list line_rate "" refclk_freq $::referenceClock]
    set choices [pelkbus_get_parameter_choices $session $slave request]
    foreach choice $choices {puts "  offers $choice"}
    set request(line_rate) [lindex [lsort -real -index 0 $choices] 0]
    set request(sysclk_freq) $::systemClock
    pelkbus_set_parameters $session $slave request
}

set session [peljtag_session create showMessage]
peljtag_target open $session dorvel_dvc 0 $argv
peljtag_target lock $session 1000
peljtag_tap autodetect_chain $session 0

set count [pelkbus_get_slave_count $session $device $bus]
if {$count == 0} {puts stderr "The device has no slave bus. Does it run its design?"}
for {set index 0} {$index < $count} {incr index} {
    set slave [list $device $bus $index]
    pelkbus_get_slave_info $session $slave info
    pelkbus_initialize $session $slave
    array unset registers ;# empty, to get all
    pelkbus_get_registers $session $slave registers
    puts "slave $index: type $info(slave_type), [array size registers] registers"
    if {$info(slave_type) == $oneChannelTransceiver} {
        puts "  runs at [lineRate $session $slave]"
        setLowestLineRate $session $slave
        puts "  now runs at [lineRate $session $slave]"
    }
}
peljtag_session destroy $session
exit [expr {$count == 0}]
