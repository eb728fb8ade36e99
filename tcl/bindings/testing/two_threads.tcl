# Configures two boards side by side, each on a thread of its own, while the main thread keeps a session as well.
#     tclsh two_threads.tcl BOARD DESIGN DEVICE BOARD DESIGN DEVICE
package require Thread

set prepare {
    source $env(DORVEL)/scripts/pelorin.tcl
    namespace path ::pelorin
    proc hear {session type text} {lappend ::heard $session}
    proc show {session args} {lappend ::shown $session; return 1}
}
set work {
    proc work {board design device} {
        for {set round 0} {$round < 5} {incr round} {
            set session [peljtag_session create hear]
            lassign {} ::heard ::shown
            peljtag_target open $session dorvel_dvc 0 host=$board
            peljtag_target lock $session 1000
            peljtag_tap autodetect_chain $session 0
            set answer [pelfpga_configure_device_with_file $session 0 $design 29 show]
            set found [peljtag_db get_device_name_for_idcode $session [peljtag_tap get_device_idcode $session 0]]
            set callers [lsort -unique [concat $::heard $::shown]]
            if {$answer != 27 || $found ne $device || $callers ne $session} {
                error "round $round of $session: answer $answer, device $found, callbacks for $callers"
            }
            peljtag_session destroy $session
        }
        return done
    }
}

eval $prepare
set own [peljtag_session create hear]
foreach place [list [lrange $argv 0 2] [lrange $argv 3 5]] {
    set thread [thread::create]
    thread::send $thread $prepare$work
    thread::send -async $thread [list work {*}$place] results($thread)
}
foreach thread [thread::names] {
    if {$thread eq [thread::id]} continue
    if {![info exists results($thread)]} {vwait results($thread)}
    if {$results($thread) ne "done"} {puts $results($thread); exit 1}
}
peljtag_session send_message $own 512 "still there"
if {$heard ne $own} {error "the main thread heard messages of $heard"}
