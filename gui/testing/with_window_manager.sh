#!/bin/sh
# Runs a program under a window manager, on an X server that has none:
#     xvfb-run with_window_manager.sh PROGRAM [ARGUMENT]...
openbox --sm-disable &
manager=$!
until xdotool get_desktop >/dev/null 2>&1; do
    kill -0 "$manager" || exit 1
    sleep 0.1
done
"$@"
status=$?
kill "$manager"
exit "$status"
