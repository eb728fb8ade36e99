# Gives a script the ::pelorin:: commands for JTAG, FPGAs and virtual I/O, which then run at a debug server:
#     source $env(DORVEL)/scripts/pelorin_client.tcl
#     set session [::pelorin::peljtag_session create 0 server=localhost port=50001]
# `package require` can't load these packages, since their version is no number.
apply {{installation} {
    if {[lsearch -index 1 [info loaded {}] Peljtagdtcl] >= 0} {
        error "This interpreter uses the engine already, and can't work through the debug server as well."
    }
    # The first package holds what the others share.
    foreach package {PelJtag PelFpga PelKnob} {
        load $installation/lib/linux64/lib${package}ClientDTcl.so
    }
}} [file dirname [file dirname [file normalize [info script]]]]
