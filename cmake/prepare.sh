# Shared by ./run, ./test and ./bench: missing packages, then a configured and built tree.
# Sourced from the repository's root.

install_missing_packages() {
  local missing=() package sudo=
  for package in $(cat cmake/packages.txt); do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  echo "Installing Debian packages: ${missing[*]}"
  [ "$(id -u)" -eq 0 ] || sudo=sudo
  $sudo apt-get update -qq
  DEBIAN_FRONTEND=noninteractive $sudo apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null
}

# build PRESET [TARGET…]: prints only what went wrong, and the step it is at on a terminal.
build() {
  local preset=$1 log
  shift
  log=$(mktemp)
  if ! { [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"; } >"$log" 2>&1; then
    cat "$log"; rm -f "$log"; return 1
  fi
  rm -f "$log"
  ninja -C "build/$preset" ${DORVEL_JOBS:+-j "$DORVEL_JOBS"} --quiet "$@" | sed "/no work to do/d"
}
