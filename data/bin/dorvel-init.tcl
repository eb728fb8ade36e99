# Read by dtclsh and before the script of a task. It only offers the package: a script that doesn't say
# `package require dorvel` finds Tcl as it is in tclsh.
apply {{dir} {source [file join $dir pkgIndex.tcl]}} [file join [file dirname [info script]] .. dorvel bin]
