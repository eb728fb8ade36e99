# Gives a script the ::pelorin:: commands, with the engine in its own process:
#     source $env(DORVEL)/scripts/pelorin.tcl
# `package require` can't load these packages, since their version is no number.
apply {{installation} {
    if {[lsearch -index 1 [info loaded {}] Peljtagclientdtcl] >= 0} {
        error "This interpreter works through the debug server already, and can't use the engine as well."
    }
    # The first package holds what the others share.
    foreach package {PelJtag PelFpga PelCore PelKnob PelKbus} {
        load $installation/lib/linux64/lib${package}DTcl.so
    }
}} [file dirname [file dirname [file normalize [info script]]]]
