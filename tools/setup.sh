# Shared by ./quandel and ./check: installs what a build needs and builds.
# The caller sets $house, the folder of the sources.

say() { printf '%s\n' "$*" >&2; }

has() { command -v "$1" >/dev/null 2>&1; }

has_compiler() { has "${CXX:-c++}" || has g++; }

has_googletest() {
  local compiler=${CXX:-c++}
  has "$compiler" || compiler=g++
  echo '#include <gtest/gtest.h>' | "$compiler" -std=c++20 -E -x c++ - >/dev/null 2>&1
}

# Other versions lay the same code out in other ways.
clang_format_version=14
has_clang_format() {
  has clang-format && [[ $(clang-format --version) == *" version $clang_format_version."* ]]
}

# Sets as_root to what apt-get needs in front of it. False when packages can't be installed without
# asking for a password.
can_install() {
  as_root=()
  has apt-get || return 1
  [ "$(id -u)" -eq 0 ] && return 0
  as_root=(sudo -n)
  sudo -n true 2>/dev/null
}

# install_for PURPOSE PACKAGE ...: what is good to have. The user is told when it can't be installed.
install_for() {
  local purpose=$1 as_root
  shift
  if can_install; then
    say "Installing $* ..."
    { "${as_root[@]}" timeout 120 apt-get update
      "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive timeout 300 apt-get install -y \
        --no-install-recommends -o DPkg::Lock::Timeout=100 "$@"
    } </dev/null >/dev/null 2>&1 && return 0
  fi
  say "$purpose needs packages that could not be installed here (Debian's names):"
  say "  sudo apt-get install $*"
  return 1
}

# Lines are edited with libedit, which the program loads when the first one is typed.
has_line_editor() { PATH=$PATH:/sbin:/usr/sbin ldconfig -p 2>/dev/null | grep -q 'libedit\.so'; }

# What windows and printed pages need and is missing here (Debian's names).
missing_for_windows() {
  local missing=()
  [ -e /usr/include/cairo/cairo.h ] || missing+=(libcairo2-dev)
  [ -e /usr/include/X11/Xlib.h ] || missing+=(libx11-dev)
  [ -d /usr/share/fonts/truetype/liberation ] || missing+=(fonts-liberation)
  echo "${missing[*]}"
}

# install_tools PURPOSE [PACKAGE ...]: makes sure that a compiler and CMake are there, and GoogleTest
# for "tests". Who can't install them is told all at once, with the packages that are good to have.
install_tools() {
  local purpose=$1 missing=()
  shift
  has_compiler || missing+=(g++)
  has cmake || missing+=(cmake)
  has ninja || has make || missing+=(ninja-build make)  # make: what CMake takes by itself
  if [ "$purpose" = tests ] && ! { has_compiler && has_googletest; }; then missing+=(libgtest-dev); fi
  [ ${#missing[@]} -eq 0 ] && return 0

  local as_root
  if ! has apt-get; then
    local googletest=
    [ "$purpose" != tests ] || googletest=", and GoogleTest"
    say "QUANDEL needs a C++20 compiler, CMake, and Ninja or Make$googletest."
    say "Please install what is missing here (Debian's names): ${missing[*]} $*"
    return 1
  fi
  if ! can_install; then
    say "Some programs are missing. Please install them, then try again:"
    say "  sudo apt-get install ${missing[*]} $*"
    return 1
  fi

  say "Installing ${missing[*]} ..."
  local log
  log=$(mktemp) || return 1
  # An update may fail for a package source that isn't needed here: the install decides.
  if ! { "${as_root[@]}" apt-get update
         "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y \
           --no-install-recommends -o DPkg::Lock::Timeout=300 "${missing[@]}"
       } </dev/null >"$log" 2>&1; then
    cat "$log" >&2
    rm -f "$log"
    say "Could not install ${missing[*]}."
    return 1
  fi
  rm -f "$log"

  # Only the check of the layout needs it.
  if [ "$purpose" = tests ] && ! has_clang_format; then
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends \
      "clang-format-$clang_format_version" "clang-format" </dev/null >/dev/null 2>&1
  fi
  return 0
}

# Some tests look at plot files, edit lines or open windows. Without the programs and libraries for it they are
# skipped. Sets `viewers` to the packages that are missing.
find_missing_viewers() {
  local missing=()
  has gs || missing+=(ghostscript)
  has rsvg-convert || missing+=(librsvg2-bin)
  has hp2xx || missing+=(hp2xx)
  has Xvfb || missing+=(xvfb)
  has xdotool || missing+=(xdotool)
  has_line_editor || missing+=(libedit2)
  local windows
  read -ra windows <<<"$(missing_for_windows)"
  missing+=("${windows[@]}")
  viewers=("${missing[@]}")
}

# Shows TITLE, at a terminal with the share that is done, as the lines of a build tell it.
show_progress() {
  local title=$1 line shown=
  if [ ! -t 2 ]; then
    say "$title"
    cat >/dev/null
    return
  fi
  printf '%s' "$title" >&2
  while IFS= read -r line; do
    if [[ $line =~ ^\[([0-9]+)/([0-9]+)\] ]]; then
      line=$((100 * BASH_REMATCH[1] / BASH_REMATCH[2]))
    elif [[ $line =~ ^\[\ *([0-9]+)%\] ]]; then
      line=${BASH_REMATCH[1]}
    else
      continue
    fi
    [ "$line" = "$shown" ] && continue
    shown=$line
    printf '\r%s %s%%' "$title" "$shown" >&2
  done
  printf '\n' >&2
}

# Not in a folder that moved along with its sources, nor when its compiler, Ninja or Make is gone.
can_be_built_again() {
  local tool
  grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$house" "$1" || return 1
  while read -r tool; do
    has "$tool" || return 1
  done < <(sed -nE 's/^CMAKE_(MAKE_PROGRAM|CXX_COMPILER):[A-Z]+=//p' "$1")
}

# build TITLE FOLDER [CMake option ...]: configures and builds everything in FOLDER.
# Shows how far it is, and the compiler's messages when it fails.
build() {
  local title=$1 folder=$2 generator=() log
  shift 2
  mkdir -p "$folder" || return 1
  if [ -f "$folder/CMakeCache.txt" ] && ! can_be_built_again "$folder/CMakeCache.txt"; then
    rm -rf "$folder/CMakeCache.txt" "$folder/CMakeFiles"
  fi
  if [ ! -f "$folder/CMakeCache.txt" ] && has ninja; then generator=(-G Ninja); fi

  log=$folder/build.log
  { cmake -S "$house" -B "$folder" "${generator[@]}" -DCMAKE_UNITY_BUILD=ON "$@" &&
    cmake --build "$folder" --parallel "$(nproc)"; } </dev/null 2>&1 | tee "$log" |
    show_progress "$title"
  if [ "${PIPESTATUS[0]}" -ne 0 ]; then
    grep -vE '^\[ *[0-9]+(/[0-9]+|%)\] |^-- ' "$log" >&2
    say "The build failed."
    return 1
  fi
}
