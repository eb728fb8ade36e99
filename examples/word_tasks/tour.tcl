# Uses the commands that Stub.cpp declares.
package require dorvel
dorvel::load_task Words

puts [repeat ho -times 3]
catch {repeat ho -times 10} message
puts [string trim $message]

set list [word_list]
$list add scan chain
$list add frame
foreach word $list {
    puts "- $word"
}

puts "[words {load the design} -longest word] words, the longest is $word"
puts "[shout {read it back} -longest word] $word"
