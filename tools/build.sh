# Shared by ./run and ./test, which source it: installs what is missing and builds.

root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)

install_packages() {
  local wanted missing sudo=
  wanted=$(grep -v '^#' "$root/tools/packages")
  missing=$(comm -23 <(sort <<<"$wanted") <(dpkg-query -Wf '${db:Status-Status} ${Package}\n' $wanted 2>/dev/null |
    sed -n 's/^installed //p' | sort))
  [ -n "$missing" ] || return 0
  if [ "$(id -u)" != 0 ]; then
    if ! sudo -n true 2>/dev/null; then
      echo "These packages are missing; install them as root: apt-get install" $missing >&2
      exit 1
    fi
    sudo='sudo -n'
  fi
  echo "Installing" $missing "..." >&2
  quietly $sudo apt-get update
  quietly $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing
}

# Runs a command. What it prints is shown if it fails; until then only a line every ten seconds, as a sign of life.
quietly() {
  local log line next=$((SECONDS + 10))
  if ! log=$("$@" 2>&1 </dev/null | while IFS= read -r line; do
    printf '%s\n' "$line"
    if ((SECONDS >= next)); then
      printf '%s\n' "$line" >&2
      next=$((SECONDS + 10))
    fi
  done); then
    grep -vE '^\[[0-9]+/[0-9]+\] ' <<<"$log" >&2 # without the build's own progress
    exit 1
  fi
}

# build PRESET [TARGET]
build() {
  install_packages
  [ "$root/build/$1/build.ninja" -nt "$root/CMakePresets.json" ] || quietly cmake -S "$root" --preset "$1"
  quietly cmake --build "$root/build/$1" ${2:+--target "$2"}
}
