# What ./play and ./check share. They set `home` to the root of the sources before they read this file.

say() { printf '\n== %s\n' "$*"; }
fail() { printf '\n%s\n' "$*" >&2; exit 1; }

# install_packages SECTION…: installs those packages of the sections that are missing.
install_packages() {
    wanted=""
    for section in "$@"; do
        wanted="$wanted $(sed -n "/^\[$section\]/,/^\[/ { /^[a-z]/p }" "$home/tools/setup/packages" | tr '\n' ' ')"
    done
    command -v apt-get > /dev/null || { say "There is no apt here. If the build fails, look for these: $wanted"; return; }

    missing=""
    for package in $wanted; do
        dpkg-query -W -f '${Status}' "$package" 2> /dev/null | grep -q ' installed$' || missing="$missing $package"
    done
    [ "$missing" ] || return 0

    if [ "$(id -u)" = 0 ]; then as_root=""
    elif command -v sudo > /dev/null; then as_root="sudo"
    else fail "Packages are missing, and there is no sudo. Please run this as root, then start again:
    apt-get install$missing"
    fi
    say "Installing Debian packages, 1 to 5 minutes:$missing"
    $as_root apt-get update -q
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends \
        -o DPkg::Lock::Timeout=300 $missing
}

# Where one of the two runs out, compilers only say "Killed" or "error".
check_room() {
    memory=$(awk '/^(MemTotal|SwapTotal)/ { sum += $2 } END { printf "%.1f", sum / 1000000 }' /proc/meminfo)
    disk=$(df -Pk "$home" | awk 'END { printf "%.1f", $4 / 1000000 }')
    printf '%s\n' "$memory" "$disk" | awk '$1 < 2 { exit 1 }' ||
        say "Building needs 2 GB of memory and 2 GB on the disk: here are $memory and $disk, so it may break off."
}

# build PRESET [OPTIONS]: with one job for each core, but no more than there are gigabytes of memory.
build() {
    preset=$1
    shift
    # Only what this build writes into: the rest may be somebody else's.
    locked=$(find "$home/build/$preset" -type d ! -writable -print -quit 2> /dev/null || true)
    [ -d "$home/build/$preset" ] || [ ! -d "$home/build" ] || [ -w "$home/build" ] || locked=$home/build
    [ -z "$locked" ] || fail "$locked belongs to $(stat -c %U "$locked"). Build as that user, or make it yours:
    sudo chown -R $(id -un) $home/build"
    [ -d "$home/build/$preset" ] || check_room
    jobs=$(awk -v cores="$(nproc)" '/^MemAvailable/ { gigabytes = int($2 / 1048576) + 1 }
        END { print gigabytes < cores ? gigabytes : cores }' /proc/meminfo)
    export CMAKE_BUILD_PARALLEL_LEVEL="${CMAKE_BUILD_PARALLEL_LEVEL:-$jobs}"
    # Compilers fill much memory. In large pages, which they have to ask for, that takes a fifth less time.
    (cd "$home" && cmake --preset "$preset" > /dev/null &&
        GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=33554432 cmake --build --preset "$preset" "$@")
}

# build_web PRESET: the game for browsers, with the content that this other build has made.
build_web() {
    (cd "$home" && cmake --preset web -D MARIGALE_CONTENT="$home/build/$1/content" > /dev/null)
    build web
}
