# Shared by ./run, ./test and ./bench: missing packages, then a configured and built tree. What these steps have to
# say goes to standard error. Sourced from the repository's root.

install_missing_packages() {
  local missing=() package sudo=
  if ! command -v dpkg-query >/dev/null; then
    echo "This is no Debian: cmake/packages.txt lists what has to be installed." >&2
    return
  fi
  for package in $(cat cmake/packages.txt); do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "Installing Debian packages: ${missing[*]}" >&2
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  $sudo apt-get update -qq >&2
  $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET: brings that tree up to date, with at most DORVEL_JOBS steps at a time. Shows how far it is on a
# terminal, and elsewhere only what went wrong.
build() {
  local log
  if ! [ -f "build/$1/build.ninja" ]; then
    log=$(mktemp)
    cmake --preset "$1" >"$log" 2>&1 || { cat "$log" >&2; rm -f "$log"; return 1; }
    rm -f "$log"
  fi
  # The carriage return tells the steps from what they print.
  NINJA_STATUS=$'\r%f of %t ' ninja -C "build/$1" ${DORVEL_JOBS:+-j "$DORVEL_JOBS"} 2>&1 | show_progress >&2
}

show_progress() {
  local line clear=
  [ ! -t 2 ] || clear=$'\r\033[K'
  while IFS= read -r line; do
    case $line in
      $'\r'*) [ -z "$clear" ] || printf '%sBuilding: %.65s' "$clear" "${line#?}" ;;
      "ninja: Entering "* | "ninja: no work "* | "-- "*) ;;
      *) printf '%s%s\n' "$clear" "$line" ;;
    esac
  done
  printf %s "$clear"
}
