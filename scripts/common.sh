# What ./play, ./check and ./bench have in common. They source this file and go on in the repository's root.

set -Eeuo pipefail
trap 'echo "$0 stopped at: $BASH_COMMAND" >&2' ERR
cd "$(dirname "${BASH_SOURCE[0]}")/.."

fail() {
    echo "$*" >&2
    exit 1
}

# Reads a command's output and shows it as one moving line; without a terminal, as a line every 10 seconds.
show_progress() {
    local line width shown=$SECONDS
    width=$(tput cols 2>/dev/null || echo 80)
    while IFS= read -r line; do
        if [[ -t 1 ]]; then
            printf '\r\e[K%s' "${line:0:width}"
        elif ((SECONDS - shown >= 10)); then
            echo "${line:0:width}"
            shown=$SECONDS
        fi
    done
    if [[ -t 1 ]]; then printf '\r\e[K'; fi
}

# run_logged LOG COMMAND...: shows a command's progress and keeps all that it prints in LOG.
run_logged() {
    local log=$1
    shift
    "$@" 2>&1 </dev/null | tee -a "$log" | show_progress
}

# Installs the packages of scripts/packages.txt that this machine lacks.
install_packages() {
    command -v dpkg-query >/dev/null || fail "Varnhold builds on Debian 12; this machine has no dpkg."
    local missing root=() log=build/install.log
    missing=$(comm -23 <(grep -v '^#' scripts/packages.txt | sort) \
        <(dpkg-query -W -f '${Package} ${db:Status-Status}\n' | sed -n 's/ installed$//p' | sort) | xargs)
    [[ $missing ]] || return 0

    if ((EUID != 0)); then
        command -v sudo >/dev/null || fail "These packages are missing; install them as root: $missing"
        root=(sudo)
    fi
    echo "Installing $missing"
    : >"$log"
    run_logged "$log" "${root[@]}" apt-get update || true  # one broken source need not matter
    run_logged "$log" "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get -o DPkg::Lock::Timeout=300 install -y --no-install-recommends $missing ||
        fail "Installing failed: $(grep -m 1 '^E:' "$log") (all of it is in $log)"
}

# build FOLDER TARGET [CMAKE OPTION]...: brings a target in build/FOLDER up to date.
build() {
    local folder=build/$1 target=$2 start=$SECONDS log=build/$1.log
    shift 2
    : >"$log"
    echo "Building in $folder"
    if ! { run_logged "$log" cmake -S . -B "$folder" -G Ninja "$@" &&
        run_logged "$log" ninja -C "$folder" "$target"; }; then
        grep -m 5 -A 2 -E 'error:|undefined |CMake Error|No such file' "$log" | cut -c1-300 >&2 || tail -5 "$log" >&2
        fail "Building failed: the first errors are above, all of them in $log."
    fi
    echo "Built in $((SECONDS - start)) s"
}

mkdir -p build
install_packages
