# Source this file to use the installation it lies in:  . path/to/settings.sh

# Prints the path of this file. Only bash tells it to a sourced file; other shells have it open while they read it.
dorvel_settings_file() {
  if [ -n "${BASH_VERSION-}" ]; then
    eval 'printf "%s\n" "${BASH_SOURCE[0]}"'
  elif [ -n "${ZSH_VERSION-}" ]; then
    eval 'printf "%s\n" "${functions_source[dorvel_settings_file]}"'
  else
    readlink /proc/"$1"/fd/* | grep '/settings\.sh$' | while IFS= read -r file; do
      if [ -f "${file%/*}/fileset.txt" ]; then printf '%s\n' "$file"; fi
    done | tail -n 1
  fi 2>/dev/null
}

{ read -r dorvel_file _ </proc/self/stat; } 2>/dev/null || dorvel_file=$$
dorvel_file=$(dorvel_settings_file "$dorvel_file") || true
unset -f dorvel_settings_file
if [ -z "$dorvel_file" ]; then
  echo "This shell doesn't tell settings.sh where it lies. Source it in bash, zsh or dash." >&2
  unset dorvel_file
  return 1
fi
DORVEL=$(CDPATH= cd -- "$(dirname -- "$dorvel_file")" && pwd)
unset dorvel_file

export DORVEL
export PATH="$DORVEL/bin/linux64:$PATH"
export LD_LIBRARY_PATH="$DORVEL/lib/linux64${LD_LIBRARY_PATH:+:$LD_LIBRARY_PATH}"
# A Tcl list, in which blanks and backslashes need one more backslash.
dorvel_packages=$(printf '%s\n' "$DORVEL/dorvel/bin" | sed 's/[\\[:blank:]]/\\&/g')
export TCLLIBPATH="$dorvel_packages${TCLLIBPATH:+ $TCLLIBPATH}"
unset dorvel_packages
export PKG_CONFIG_PATH="$DORVEL/lib/linux64/pkgconfig${PKG_CONFIG_PATH:+:$PKG_CONFIG_PATH}"
export APPDATA="${APPDATA:-${XDG_CONFIG_HOME:-${HOME-}/.config}}"
