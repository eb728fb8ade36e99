# Lets `package require dorvel` find the script framework of this installation.
package ifneeded dorvel 1.1 [list load [file normalize [file join $dir .. .. lib linux64 libDorvelPkg.so]] Dorvelpkg]
