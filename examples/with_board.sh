# Sourced by scripts that need a simulated board and a debug server of their own. Both end with the script.
#   start_board [option…]   sets board (name:port) and design (a file that configures its first device)
#                           with --cable=KIND the programs that are started afterwards find that cable
#   start_server            sets server_port
#   plain_tclsh word…       runs tclsh
programs=$DORVEL/bin/linux64
tools=$DORVEL/../tools
folder=$(mktemp -d)
started=()
trap '[ ${#started[@]} -eq 0 ] || kill "${started[@]}" 2>/dev/null; rm -rf "$folder"' EXIT

start_board() {
  local ready output
  design=$folder/sample.bit
  "$programs/simboard" "$@" --design="$design" >/dev/null
  exec {output}< <(exec "$programs/simboard" "$@" --port=0)
  started+=($!)
  read -r ready <&"$output"
  board=${ready##* }
  if [[ " $*" = *" --cable="* ]]; then
    read -r ready <&"$output"
    eval "$ready"
  fi
}

# The server ends with its console, so that gets a pipe that stays open.
start_server() {
  local console
  mkfifo "$folder/console"
  exec {console}<>"$folder/console"
  for server_port in $(shuf -i 20000-32000 -n 20); do
    : >"$folder/server"
    "$programs/pel_server" -port "$server_port" <"$folder/console" >"$folder/server" 2>&1 &
    started+=($!)
    until grep -q "server at port" "$folder/server"; do
      kill -0 $! || { cat "$folder/server" >&2; return 1; }
      sleep 0.02
    done
    if grep -q "Opened server" "$folder/server"; then return; fi  # else the port was taken
  done
  return 1
}

# The machine's own tclsh. Libraries that were built with a sanitizer need its run-time library to come first, and
# that wants to find the one of C++ at its start.
plain_tclsh() {
  local first
  first=$(ldd "$DORVEL/lib/linux64/libPelUtil.so" | awk '/lib[at]san/ {print $3, "libstdc++.so.6"}')
  LD_PRELOAD=$first tclsh8.6 "$@"
}
