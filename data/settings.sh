# Source this file to use the installation it lies in:  . path/to/settings.sh
DORVEL=$(cd "$(dirname "${BASH_SOURCE[0]:-$0}")" && pwd)
export DORVEL
export PATH="$DORVEL/bin/linux64:$PATH"
export LD_LIBRARY_PATH="$DORVEL/lib/linux64${LD_LIBRARY_PATH:+:$LD_LIBRARY_PATH}"
export APPDATA="${APPDATA:-${XDG_CONFIG_HOME:-${HOME-}/.config}}"
