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

# The tools that build take some signs in their files' paths for their own.
check_place() {
    local signs='$[];#"\`|<>'
    [[ $PWD != *["$signs"$'\n']* ]] ||
        fail "Nothing can be built in ${PWD@Q}: rename the folder that has a line break or one of $signs in its name."
}

# Installs the packages of scripts/packages.txt that this machine lacks.
install_packages() {
    local ID='' VERSION_ID='' PRETTY_NAME='another system' missing root=() log
    [[ ! -r /etc/os-release ]] || source /etc/os-release
    [[ $ID$VERSION_ID == debian1[23] ]] || fail "Varnhold needs Debian 12 or 13; this is $PRETTY_NAME."
    missing=$(comm -23 <(awk -v release="$VERSION_ID" '/^[^#]/ && (NF == 1 || $2 == release) { print $1 }' \
        scripts/packages.txt | sort) \
        <(dpkg-query -W -f '${Package} ${db:Status-Status}\n' | sed -n 's/ installed$//p' | sort) | xargs)
    [[ $missing ]] || return 0

    if ((EUID != 0)); then
        # Asks for the password only where installing does.
        { command -v sudo && sudo apt-get --version; } >/dev/null || fail "
Packages are missing that only root may install. This does it, and asks for root's password; then start $0 again:

su -c 'apt-get update; apt-get install -y --no-install-recommends $missing'"
        root=(sudo)
    fi
    echo "Installing $missing"
    log=$(mktemp --tmpdir varnhold-packages.XXXX.log)
    run_logged "$log" "${root[@]}" apt-get update || true # one broken source need not matter
    run_logged "$log" "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get -o DPkg::Lock::Timeout=300 install -y --no-install-recommends $missing ||
        fail "Installing failed: $(grep -m 1 -E '^E:|^sudo:' "$log" || tail -n 1 "$log") (all of it is in $log)"
    rm "$log"
}

# lock FOLDER: waits until no other build runs there, since friends on one machine start the game together. What is left
# of a killed build keeps its lock, too, until it ends.
lock() {
    local code=0
    { mkdir -p "$1" && exec 9>>"$1.lock" || exec 9<"$1.lock"; } 2>/dev/null || return 0 # check_owner says what helps
    flock --nonblock 9 2>/dev/null || code=$?
    if ((code == 1)); then # others mean that the disk knows no locks
        echo "Waiting until another build in $1 has ended"
        flock 9
    fi
}

# check_owner FOLDER: where this user can't write all that is there, it ends with what helps.
check_owner() {
    local file=build
    if [[ -w build ]]; then
        file=$(find "$1"* ! -type l ! -writable -print -quit) # links lead to the system's fonts
        [[ $file ]] || return 0
    fi
    [[ -O . && -w . && -e build ]] || fail "You can't write in $PWD. This makes a copy of your own, to start there: cp -r ${PWD@Q} ~"
    fail "$file belongs to $(stat -c %U "$file"), who has built here, too. This gives it back to you:" \
        "sudo chown -R ${USER:-$EUID} ${PWD@Q}/build"
}

# find_empty FOLDER: names an empty file, if there is one. Killed builds leave *.tmp and *.unfinished, which nobody reads.
find_empty() {
    find "$1" -type f -empty ! -name '*drawn*' ! -name '*.tmp' ! -name '*.unfinished' -print -quit
}

# build FOLDER TARGETS [CMAKE OPTION]...: brings targets in build/FOLDER up to date.
build() {
    local folder=build/$1 targets=$2 log=build/$1.log cache=build/$1/CMakeCache.txt start=$SECONDS
    local machine_start=''
    shift 2
    lock "$folder"
    check_owner "$folder"
    : >"$log"
    echo "Building in $folder"

    # After a power cut files may be empty that ninja has noted as done. The lock file has the machine's start under which
    # this folder was last looked through.
    read -r machine_start </proc/sys/kernel/random/boot_id || true
    if [[ $(<"$folder.lock") != "$machine_start" ]]; then
        if [[ $(find_empty "$folder") ]]; then
            echo "The last build was cut short, so this one begins anew"
            rm -rf "$folder"
        fi
        echo "$machine_start" >"$folder.lock"
    fi
    # A folder that was moved or copied knows the place where it was made, and one that Debian 12 made libraries that are
    # gone under 13. These have different versions of CMake.
    if [[ -e $cache && ! ($(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$cache") -ef $folder &&
        -e $(sed -n 's/^CMAKE_ROOT:INTERNAL=//p' "$cache")/Modules/CMakeCXXInformation.cmake) ]]; then
        set -- --fresh "$@"
    fi
    if ! run_logged "$log" cmake -S . -B "$folder" -G Ninja "$@" || ! compile "$folder" "$log" $targets; then
        show_errors "$log" >&2
        fail "Building failed: its first errors are above, everything is in $log."
    fi
    exec 9>&- # what was built may run for long
    echo "Built in $((SECONDS - start)) s"
}

# compile FOLDER LOG TARGET...: goes on where an update of the system or the home folder is in the way.
compile() {
    local ninja=(run_logged "$2" ninja -C "$1" "${@:3}")
    "${ninja[@]}" && return
    if grep -q '^ccache: error' "$2"; then # it can't write in the home folder
        export CCACHE_DISABLE=1
        : >"$2"
        "${ninja[@]}" && return
    fi
    grep -qE 'error: .*(precompiled header|PCH file|AST file)' "$2" || return
    echo "The system was updated, so everything is compiled anew"
    find "$1" -name '*.pch' -delete
    : >"$2"
    "${ninja[@]}"
}

# The first errors of a build's log, each after the file that was being made.
show_errors() {
    awk '/^FAILED: / { file = $2; sub(/.*\.dir\//, "", file); sub(/\.o$/, "", file); print "In " file ":"
                       getline; left = 1; next }  # tools for assets tell the reason right behind their command
         / error: |^ninja: error|^CMake Error|undefined (symbol|reference)/ { shown++; left = 3 }
         left-- > 0 && !/^\[/ { print substr($0, 1, 300) }
         shown > 5 { exit }' "$1" | grep . || tail -n 5 "$1"
}

check_place
install_packages
trap 'exit 130' INT # else whoever ends a build would read that it has failed
