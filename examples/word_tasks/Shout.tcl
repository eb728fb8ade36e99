# The task Shout. Its arguments are variables, and its last result is the task's.
set longest ""
foreach word [split $text] {
    if {[string length $word] > [string length $longest]} {set longest $word}
}
string toupper $text!
