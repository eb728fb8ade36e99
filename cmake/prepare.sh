# Shared by ./run, ./test and ./bench: missing packages, then a configured and built tree. What these steps have to
# say goes to standard error. Sourced from the repository's root.

# Qt is installed and looked for only when a script has set this to ON.
with_gui=OFF

# install_missing_packages [LIST…]: what the build needs, and what the lists name.
install_missing_packages() {
  local missing=() package sudo=() lists=(cmake/packages.txt "$@")
  if ! command -v dpkg-query >/dev/null; then
    echo "This is no Debian: cmake/*packages.txt list what has to be installed." >&2
    return
  fi
  [ $with_gui = OFF ] || lists+=(cmake/gui_packages.txt)
  for package in $(cat "${lists[@]}"); do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  if [ "$(id -u)" -ne 0 ]; then
    sudo=(sudo)
    if ! command -v sudo >/dev/null; then
      echo "These Debian packages are missing. Let somebody install them who may:" >&2
      echo "  apt-get install ${missing[*]}" >&2
      return 1
    fi
  fi
  echo "Installing Debian packages: ${missing[*]}" >&2
  "${sudo[@]}" apt-get update -qq >&2
  "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" \
    >/dev/null
}

configure() {
  local log
  log=$(cmake --preset "$1" -DDORVEL_GUI=$with_gui 2>&1) || { echo "$log" >&2; return 1; }
}

# build PRESET [TARGET…]: brings that tree up to date, or what the targets need of it, with at most DORVEL_JOBS steps
# at a time. Shows how far it is.
build() {
  local tree=build/$1 lock
  if ! { mkdir -p "$tree" && [ -w "$tree" ]; } 2>/dev/null; then
    echo "You may not write to $PWD/$tree, where the system would be built. Clone it to a folder of yours." >&2
    return 1
  fi
  exec {lock}>"$tree/lock"
  if ! flock -n "$lock"; then
    echo "Waiting for another build in this folder to end." >&2
    flock "$lock"
  fi
  if ! [ -f "$tree/build.ninja" ]; then
    echo "Building the system for the first time, which takes some minutes." >&2
    configure "$1" || return
  elif [ $with_gui = ON ] && grep -q '^DORVEL_GUI:BOOL=OFF' "$tree/CMakeCache.txt"; then
    configure "$1" || return
  fi
  # The carriage return tells the steps from what they print.
  NINJA_STATUS=$'\r%f of %t ' ninja -C "$tree" ${DORVEL_JOBS:+-j "$DORVEL_JOBS"} "${@:2}" 2>&1 | show_progress >&2
  exec {lock}>&-
}

# On a terminal one line shows the last step; elsewhere a new one comes twice a minute.
show_progress() {
  local line count total file clear= next=$((SECONDS + 30))
  [ ! -t 2 ] || clear=$'\r\033[K'
  trap '' INT  # what the build says of its interruption is still to be shown
  while IFS= read -r line; do
    case $line in
      $'\r'*)
        read -r count _ total _ <<<"${line#?}"
        file=${line##*/}
        if [ -n "$clear" ]; then
          printf '%sBuilding: %s of %s  %.45s' "$clear" "$count" "$total" "${file%.o}"
        elif [ $SECONDS -ge $next ]; then
          next=$((SECONDS + 30))
          echo "Building: $count of $total"
        fi
        ;;
      "ninja: Entering "* | "ninja: no work "* | "-- "*) ;;
      *) printf '%s%s\n' "$clear" "$line" ;;
    esac
  done
  printf %s "$clear"
}
