# Calls every command and subcommand on a board of two devices, and compares the results with those of the tables.
# Fails too when the tables or the manual leave one out, or when the manual has another usage text.
#     tclsh all_commands.tcl BOARD DESIGN [port=NUMBER]
set server [lassign $argv board design]
source $env(DORVEL)/scripts/[expr {$server eq "" ? "pelorin.tcl" : "pelorin_client.tcl"}]
namespace path ::pelorin

set faults 0
proc fault {text} {
    puts "$text\n"
    incr ::faults
}

proc contentOf {file} {
    set channel [open $file rb]
    try {read $channel} finally {close $channel}
}

proc sorted {arrayName} {lsort -stride 2 [array get ::$arrayName]}
proc hear {session type text} {lappend ::heard $text}
proc progress {args} {set ::lastReport $args; return 1}

proc noteCall {words operation} {
    set command [namespace tail [lindex $words 0]]
    set ::reached([expr {[string match peljtag_* $command] ? "$command [lindex $words 1]" : $command}]) 1
}
foreach command [info commands ::pelorin::*] {trace add execution $command enter noteCall}

# Each row has a script and a pattern for its result. An error reads "! CODE" when it is the engine's, else "! TEXT".
proc expect {rows} {
    foreach {script pattern} $rows {
        set ::heard {}
        if {[catch {uplevel #0 $script} result options]} {
            set code [dict get $options -errorcode]
            set result "! [expr {[lindex $code 0] eq "PEL_FAILURE" ? [lindex $code 2] : $result}]"
        }
        if {![string match $pattern $result] || [string match !* $result] != [string match !* $pattern]} {
            fault "$script\n  gives [string range $result 0 300]\n  not   $pattern\n  heard $::heard"
        }
    }
}

set mine 00010010001101000101011001110011
set devices "$mine 5 1 1 mine\n"
regexp {BSDL\((.*)\)BSDL} [contentOf ../../../tests/support/SampleBsdl.h] -> bsdl
set channel [open $design.bsd w]
puts $channel $bsdl
close $channel
set bits [contentOf $design]

# Sessions and the device database need no target.
expect {
    {set s [peljtag_session create hear $server]} {PelHandle[1-9]*}
    {peljtag_session get_api_version} {73984 {Version 12.1 *}}
    {peljtag_session send_message $s 512 careful; set heard} careful
    {expr {[peljtag_session get_target_count $s] >= 2}} 1
    {set size [peljtag_session get_target_xml_size_by_index $s 0]} {[1-9]*}
    {expr {$size - [string length [lindex [peljtag_session get_target_by_index $s 0 $size] 0]]}} 1
    {peljtag_session get_target_by_index $s 0 6} {<?xml ?* Pel*Plugin}
    {peljtag_session get_target_by_index $s 0 0} {{} ?* Pel*Plugin}

    {peljtag_db add_device_data $s more $devices [expr {[string length $devices] - 1}]} {}
    {peljtag_db add_device_data $s more $devices 40} {! }
    {peljtag_db lookup_device $s $mine} {mine 5 11111}
    {peljtag_db lookup_device $s [string repeat 1 32]} {{} 0 {}}
    {peljtag_db get_device_name_for_idcode $s $mine} mine
    {peljtag_db get_irlength_for_idcode $s $mine} 5
    {peljtag_db get_bypass_for_idcode $s $mine} 11111
    {peljtag_db parse_bsdl $s sample $bsdl [string length $bsdl]} {AB12_DIP 4 XXXX0001001000110100000010101011 0111}
    {peljtag_db parse_bsdl_file $s $design.bsd} {AB12_DIP 4 XXXX0001001000110100000010101011 0111}
    {peljtag_db parse_bsdl_file $s $design.none} {! PEL_RESULT_CODE_UNKNOWN_ERROR}

    {list [peljtag_target lock $s 0] [llength $heard]} {0 1}
    {peljtag_target get_info $s} {! PEL_RESULT_CODE_TARGET_NOT_OPEN}
    {peljtag_tap get_device_count PelHandle6553600} {! PEL_RESULT_CODE_INVALID_HANDLE}
}

# The board's cable lacks some operations; Subcommands_test.cpp sees those arrive at a cable that has them.
expect {
    {llength [set info [peljtag_target open $s dorvel_dvc 0 host=$board]]} 12
    {list [lindex $info 0] [string equal $info [peljtag_target get_info $s]]} {dorvel_dvc 1}
    {peljtag_target clean_locks $s} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target is_connected $s} 1
    {peljtag_target get_lock_status $s} 3
    {peljtag_target lock $s 1000} 2
    {peljtag_target lock $s 0} 2
    {peljtag_target set_option $s speed fast} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target get_option $s speed 100} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target send_command $s what ever 4 100 0 -textinput} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target set_pin $s 2 1} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target get_pin $s 1} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target pulse_pin $s 3 5} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target wait_time $s 10} {}
    {peljtag_target set_wait_time_and_retries $s 10 2} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_target flush $s} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_file is_file_output $s} 0
    {peljtag_file write_comment $s comment} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_file write_header $s header} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_file scan_end_state $s 0 1} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {peljtag_file start_operation $s 3} {! PEL_RESULT_CODE_UNKNOWN_ERROR}

    {peljtag_tap interrogate_chain $s 0; peljtag_tap get_irlength $s 1} 0
    {peljtag_tap autodetect_chain $s 0; peljtag_tap get_irlength $s 1} 10
    {peljtag_tap get_device_count $s} 2
    {peljtag_tap get_bypass_cmd $s 0} 1111111111
    {peljtag_tap set_bypass_cmd $s 0 1111} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {format %08X 0b[set code [peljtag_tap get_device_idcode $s 1]]} 242F0321
    {peljtag_tap navigate $s 0 5 10} {}
    {peljtag_tap shift_chain_dr $s 1 1 0 32 0} 242F0321
    {peljtag_tap shift_chain_ir $s 2 1 0 20 F} 00000
    {peljtag_tap shift_chain_dr $s 3 1 0 14 123} 048C
    {peljtag_tap shift_device_ir $s 1 3 1 0 10 3C9} {??[159D]}
    {peljtag_tap shift_device_dr $s 1 3 1 0 32 0 -hextdimask F -hextdomask F} 242F0321
    {peljtag_tap shift_device_dr $s 1 3 1 0 0 0} {}
    {peljtag_target unlock $s; peljtag_target get_lock_status $s} 3
}

expect {
    {pelfpga_is_config_supported $s $code} 1
    {pelfpga_is_config_supported $s [string repeat 1 32]} 0
    {pelfpga_is_sys_mon_supported $s $code} 1
    {pelfpga_get_user_chain_count $s $code} 4
    {pelfpga_is_configured $s 0} 0
    {pelfpga_configure_device $s 0 bit 9 $bits [expr {[string length $bits] - 1}] progress} 26
    {lassign $lastReport who total current; expr {$who eq $s && $total == $current}} 1
    {list [catch {pelfpga_configure_device $s 0 bit 9 abc 5 0} text] $text {*}$heard}
        "1 {} {Error: Real fileData is different than specified.\nReal length:3  -  specified length:5\n}"
    {pelfpga_configure_device_with_file $s 0 $design 5 0} 25
    {pelfpga_is_configured $s 0} 1
    {format %X [pelfpga_get_usercode $s 0]} 5EED0001
    {lassign [pelfpga_get_config_reg $s 0 32] value names; list [string length $value] [string length $names]} {8 8192}
    {string trimright $names \0} {CRC_ERROR,*,DONE,*,RBCRC_ERROR, }
    {lindex [pelfpga_get_instruction_reg $s 0 10] 0} {??[159D]}
    {pelfpga_set_sys_mon_reg $s 0 0x48 0a5; pelfpga_get_sys_mon_reg $s 0 48} A5
    {pelfpga_run_sys_mon_command_sequence $s 0 {48 49 49} {0 BEEF 0} {0 1 0} 3} {A5 BEEF BEEF}
    {pelfpga_run_sys_mon_command_sequence $s 0 49 8000BEEF 1 1} 8000BEEF
    {pelfpga_run_sys_mon_command_sequence $s 0 {} {} {} 0} {}
    {pelfpga_run_sys_mon_command_sequence $s 0 {1 2 3} {0 0} {0 0} 2} {! Usage: ::pelorin::pelfpga_run_sys*}
    {pelfpga_run_sys_mon_command_sequence $s 0 {1 2} {0 zz} {0 0} 2} {! Usage: Data List should have 2 elements}
}

set io {0 1 1}
expect {
    {list [pelknob_is_knob_core $s $io] [pelknob_is_knob_core $s {0 1 0}]} {1 0}
    {pelknob_is_knob_core $s {0 1}} {! Usage: ::pelorin::pelknob_is_knob_core *}
    {pelknob_is_knob_core $s {0 1 x}} {! Usage: PEL_CORE_REF \[list deviceIndex userRegNumber coreIndex\]}
    {pelknob_get_core_info $s $io core; list [array size core] $core(core_type) $core(async_input_count)} {12 9 5}
    {pelknob_get_core_info $s $io nowhere::core} {! can't set "nowhere::core(*}
    {pelknob_init_core $s $io} {}
    {pelknob_define_signal $s $io led 2 4} {}
    {pelknob_define_bus $s $io pair 2 {3 0}} {}
    {pelknob_define_bus $s $io none 2 {}} {! Usage: ::pelorin::pelknob_define_bus *}
    {pelknob_define_bus $s $io none 2 {1 -1}} {! Usage: \[list bitIndexes...\]}
    {array set out {led 1 pair 1}; pelknob_write_values $s $io out} {}
    {set in(old) 1; pelknob_read_values $s $io in; list $in(async_in_data) [info exists in(old)]} {18 0}
    {pelknob_set_port_bits $s $io 02 0A 6 unread unread 0; pelknob_get_port_bits $s $io 5 0} {12 02 08 {} {} {} {} {}}
    {pelknob_set_port_bits $s $io - - 0 [string repeat 02 15]01 3 2; pelknob_get_port_bits $s $io 0 3} {{} {} {} 2 3 1 3 1}
    {pelknob_undefine_name $s $io led 2; pelknob_write_values $s $io out} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
    {pelknob_terminate_core $s $io; pelknob_read_values $s $io in} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
}

# These two packages have no client library.
set plain {0 1 0}
set transceiver {0 1 4}
if {$server eq ""} {
    expect {
        {pelcore_is_cores_supported $s $code} 1
        {pelcore_get_core_count $s 0 1} 2
        {pelcore_get_core_status $s $io 64} {{1 9 10 1 2} 50001C02A1090101}
        {set answer [pelcore_run_core_command $s $io 0 0 20 0 -WRITE_ONLY]} ?????
        {string equal $answer [pelcore_run_core_command_sequence $s {0 1 1 0 1 14 0} 20 0]} 1
        {pelcore_run_core_command $s $io 0 0 20 0 -write_only} {}
        {pelcore_run_core_command_sequence $s {0 1 1 0 0 14 0} 0 0} {}

        {pelkbus_get_slave_count $s 0 1} 6
        {pelkbus_get_slave_handles $s 0 1 3} {0 1 2}
        {pelkbus_get_slave_handles $s 0 1 0} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
        {pelkbus_get_slave_handles $s 0 1 4294967295} {! Usage: *}
        {pelkbus_get_bus_info $s 0 1 bus; set bus(period_int)} 20
        {pelkbus_get_slave_info $s $transceiver slave; set slave(slave_type)} 67
        {pelkbus_test_slave_interface $s $plain} 0
        {pelkbus_disable_slave $s $plain} {}
        {pelkbus_enable_slave $s {0 1 x}} {! Usage: PEL_SLAVE_REF \[list deviceIndex busHandle slaveIndex\]}
        {pelkbus_enable_slave $s $plain} {}
        {pelkbus_broadcast_single_write $s 0 1 100 FF -check_error} 0
        {pelkbus_single_slave_read $s $transceiver 0x100} {00FF 0}
        {pelkbus_single_slave_write $s $plain 101 5678} 0
        {pelkbus_single_slave_read_modify_write $s $plain 101 8000 FF} 0
        {pelkbus_single_slave_write_and_inspect $s $plain 102 19ABC} {9ABC 0}
        {pelkbus_read $s $plain 100 3} 9ABC807800FF
        {pelkbus_read $s $plain 100 0} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
        {pelkbus_burst_slave_write $s $plain 100 1 333322221111 2} 0
        {pelkbus_write $s $plain 102 1 abcd} {}
        {pelkbus_write $s $plain 102 2 abcd} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
        {pelkbus_burst_slave_read $s $plain 100 1 3} {ABCD22221111 0}
        {pelkbus_burst_slave_read $s $plain 100 0 2} {11111111 0}

        {pelkbus_initialize $s $plain} {}
        {array set registers {MODE 5 COUNTER 12345678}; pelkbus_set_registers $s $plain registers} {}
        {array set asked {CONTROL {} COUNTER {}}; pelkbus_get_registers $s $plain asked; sorted asked}
            {CONTROL 0050 COUNTER 12345678}
        {pelkbus_terminate $s $plain; pelkbus_get_registers $s $plain asked} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
        {pelkbus_initialize $s $transceiver} {}
        {array set rate {line_rate {} refclk_freq 125}; pelkbus_get_parameter_choices $s $transceiver rate}
            {{2500.000 FB=2, REF=1, DIVSEL=1} {1250.000 *}}
        {array set rate {line_rate {1250 FB=2, REF=1, DIVSEL=2} sysclk_freq 50}} {}
        {pelkbus_set_parameters $s $transceiver rate} {}
        {pelkbus_get_parameters $s $transceiver rate; set rate(line_rate)} {1250.000 FB=2, REF=1, DIVSEL=2}
    }
    # A word for a slave that isn't there leaves an error on the bus.
    set spoil {0 1 0 4 0 1D 00900000  0 1 0 5 0 13 020000  0 1 0 6 0 12 0}
    expect {
        {pelcore_run_core_command_sequence $s $spoil 0 0; pelkbus_get_bus_error_status $s 0 1 6} {[1-7] ? ? ? ? ?}
        {pelkbus_single_slave_read $s $plain 100 -check_error} {1111 [1-7]}
        {pelkbus_single_slave_read $s $plain 100 -CHECK_ERROR} {1111 0}
        {pelkbus_reset_slave $s $plain} {}
        {pelkbus_clear_bus_error_status $s 0 1; pelkbus_get_bus_error_status $s 0 1 6} {0 0 0 0 0 0}
        {pelkbus_reset_bus $s 0 1} {}
    }
}

expect {
    {peljtag_tap set_device_count $s 3; peljtag_tap get_device_count $s} 3
    {peljtag_tap set_irlength $s 2 6; peljtag_tap get_irlength $s 2} 6
    {peljtag_tap set_device_idcode $s 2 $mine; string equal $mine [peljtag_tap get_device_idcode $s 2]} 1
    {peljtag_target close $s} {}
    {peljtag_session destroy $s} {}
    {peljtag_session destroy $s} {! PEL_RESULT_CODE_UNKNOWN_ERROR}
}

if {$server eq ""} {
    expect {{source $env(DORVEL)/scripts/pelorin_client.tcl} {! This interpreter uses the engine already*}}
} else {
    expect {{source $env(DORVEL)/scripts/pelorin.tcl} {! This interpreter works through the debug server already*}}
}

# The lines of the manual that begin with a command, against what the command says of too many or too few words.
set manual [regexp -all -inline -line {^    ::pelorin::pel\S+ .*$} [contentOf ../../../docs/tcl.md]]
set misnamed {get_cable_info get_info "tap interrogate " "tap interrogate_chain " " command hexasync" " hexasync"}
foreach command [array names reached] {
    catch {{*}$command {*}[expr {[string match *get_api_version $command] ? "more" : ""}]} complaint
    regexp {^wrong # args: should be "(.*?) ?"$} $complaint -> usage
    set line [lsearch -exact $manual "    [string map $misnamed $usage]"]
    if {$line < 0} {fault "The manual lacks $usage"}
    set manual [lreplace $manual $line $line]
}
foreach line $manual {
    if {[info commands [lindex [split [string trim $line]] 0]] ne ""} {fault "No table calls$line"}
}
foreach command [info commands ::pelorin::*] {
    if {[array names reached -regexp "^[namespace tail $command]( |$)"] eq ""} {fault "No table calls $command"}
}
exit [expr {$faults > 0}]
