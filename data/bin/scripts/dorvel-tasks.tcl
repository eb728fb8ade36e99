# Read when the package dorvel is loaded.

# What `foreach` calls when its last list is the handle of a native object. The handle is a collection when it answers
# `$handle elements` with a list.
proc ::dorvel::collection {operation args} {
    if {$operation ne "foreach"} {
        return -code error "a collection knows foreach, not \"$operation\""
    }
    tailcall foreach {*}[lreplace $args end-1 end-1 [[lindex $args end-1] elements]]
}

# Makes the commands of a task known: loads its stub library from the first folder of the installation that has one.
# The library's function Name_Init declares them. As for Tcl's `load`, only the first letter of Name is a capital there:
# the task ReadBack has Readback_Init.
proc ::dorvel::load_task {name} {
    set installations {}
    foreach variable {DIVUDEVI DORVEL} {
        if {[info exists ::env($variable)]} {
            lappend installations {*}[split $::env($variable) ";"]
        }
    }
    foreach installation $installations {
        foreach {folder prefix} {lib libGen lib libAdv dorvel/lib libSha dorvel/lib lib} {
            set stub [file join [string trim $installation] $folder $::dorvel::platform $prefix${name}Stub.so]
            if {[string trim $installation] ne "" && [file isfile $stub]} {
                return [uplevel #0 [list load $stub $name]]
            }
        }
    }
    return -code error "Unable to find stub library for task $name"
}
