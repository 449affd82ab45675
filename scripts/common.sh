# shellcheck shell=bash
# What ./play, ./check and ./bench have in common: they source this file, which goes to the repository's root
# and installs what is missing.

set -Eeuo pipefail
trap 'echo "$0 stopped at: $BASH_COMMAND" >&2' ERR
for argument in "$@"; do
    [[ ! $argument =~ ^(-h|--help)$ ]] || exec sed -n '2,/^[^#]/s/^# \?//p' "$0" # what the script's head says
done
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
    echo "$*" >&2
    exit 1
}

# show_progress [PATTERN]: shows the lines it reads that match as one moving line; without a terminal, one of
# them every 10 seconds. Other lines are shown as they are.
show_progress() {
    local pattern=${1:-} line width shown=$SECONDS
    width=$(tput cols 2>/dev/null || echo 120)
    while IFS= read -r line; do
        if [[ ! $line =~ $pattern ]]; then
            [[ -t 1 ]] && printf '\r\e[K'
            printf '%s\n' "$line"
        elif [[ -t 1 ]]; then
            printf '\r\e[K%s' "${line:0:width}"
        elif ((SECONDS - shown >= 10)); then
            printf '%s\n' "${line:0:width}"
            shown=$SECONDS
        fi
    done
    [[ ! -t 1 ]] || printf '\r\e[K'
}

# run_logged LOG COMMAND...: shows a command's progress and adds all that it prints to LOG.
run_logged() {
    local log=$1
    shift
    "$@" 2>&1 </dev/null | tee -a "$log" | show_progress
}

# Installs the packages of scripts/packages.txt that this machine lacks.
install_packages() {
    local ID='' VERSION_ID='' PRETTY_NAME='another system' missing root=() log=build/install.log
    [[ ! -r /etc/os-release ]] || source /etc/os-release
    [[ $ID$VERSION_ID == debian1[23] ]] || fail "Varnhold needs Debian 12 or 13; this is $PRETTY_NAME."
    missing=$(comm -23 <(awk -v release="$VERSION_ID" '/^[^#]/ && (NF == 1 || $2 == release) { print $1 }' \
        scripts/packages.txt | sort) \
        <(dpkg-query -W -f '${Package} ${db:Status-Status}\n' | sed -n 's/ installed$//p' | sort) | xargs)
    [[ $missing ]] || return 0

    if ((EUID != 0)); then
        command -v sudo >/dev/null || fail "There is no sudo, so install these packages as root: $missing"
        root=(sudo)
    fi
    echo "Installing $missing"
    : >"$log"
    run_logged "$log" "${root[@]}" apt-get update || true # one broken source need not matter
    run_logged "$log" "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get -o DPkg::Lock::Timeout=300 install -y --no-install-recommends $missing ||
        fail "Installing failed: $(grep -m 1 -E '^E:|^sudo:' "$log") (all of it is in $log)"
}

# build FOLDER TARGETS [CMAKE OPTION]...: brings targets in build/FOLDER up to date.
build() {
    local folder=build/$1 targets=$2 log=build/$1.log start=$SECONDS
    shift 2
    : >"$log"
    echo "Building in $folder"
    # Debian 12 and 13 have different versions of CMake. A folder that the other one made knows libraries that
    # are gone.
    if [[ -e $folder/CMakeCache.txt && ! -d $folder/CMakeFiles/$(cmake --version | sed -n 's/^cmake version //p') ]]; then
        set -- --fresh "$@"
    fi
    if ! run_logged "$log" cmake -S . -B "$folder" -G Ninja "$@" ||
        ! run_logged "$log" ninja -C "$folder" $targets; then
        show_errors "$log" >&2
        fail "Building failed: its first errors are above, everything is in $log."
    fi
    echo "Built in $((SECONDS - start)) s"
}

# The first errors of a build's log, each after the file that was being compiled.
show_errors() {
    awk '/^FAILED: / { file = $2; sub(/.*\.dir\//, "", file); sub(/\.o$/, "", file); print "In " file ":"; next }
         / error: |^ninja: error|^CMake Error|undefined (symbol|reference)/ { shown++; left = 3 }
         left-- > 0 { print substr($0, 1, 300) }
         shown > 5 { exit }' "$1" | grep . || tail -n 5 "$1"
}

mkdir -p build
install_packages
