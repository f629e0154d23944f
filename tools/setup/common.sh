# What ./play and ./check share. They set `home` to the root of the sources before they read this file.

say() { printf '\n== %s\n' "$*"; }
fail() { printf '\n%s\n' "$*" >&2; exit 1; }

# `sudo ./play` would look for the progress in root's home, and leave files that nobody else can change.
case ${SUDO_COMMAND:-} in
    *[/\ ]"${0##*/}"*)
        [ "$(id -u)" = 0 ] && [ "$SUDO_USER" != root ] && exec sudo -H -u "$SUDO_USER" sh "$0" "$@"
        ;;
esac

# install_packages SECTION…: installs those packages of the sections that are missing.
install_packages() {
    wanted=""
    for section in "$@"; do
        wanted="$wanted $(sed -n "/^\[$section\]/,/^\[/ { /^[a-z]/p }" "$home/tools/setup/packages" | tr '\n' ' ')"
    done
    command -v apt-get > /dev/null || { say "There is no apt here. If the build fails, look for these: $wanted"; return; }

    missing=""
    known=" $(dpkg-query -W -f '${Package}=${db:Status-Status} ' $wanted 2> /dev/null || true)"
    for package in $wanted; do
        case $known in *" $package=installed "*) ;; *) missing="$missing $package" ;; esac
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
        say "Building needs 2 GB of memory and 2 GB on the disk, or it breaks off: here are $memory and $disk."
}

# check_own FOLDER [CONDITION]: whether everything in it can be written, or what `find` finds there by that condition.
check_own() {
    locked=$(find "$@" ! -writable -print -quit 2> /dev/null || true)
    [ -z "$locked" ] || fail "You cannot write to $locked, which belongs to $(stat -c %U "$locked").
Go on as that user, or make all of it yours: sudo chown -R $(id -un) '$1' && chmod -R u+w '$1'"
}

# on_build PRESET COMMAND…: runs it in the root of the sources, once nobody else builds there. All ends when it fails.
on_build() {
    built=build/$1
    shift
    (cd "$home" && flock "$built" "$@") || { check_room >&2; exit 1; }
}

# configure PRESET [OPTIONS]
configure() {
    case $home in
        *[][\<\>\|*?\;\#\"\\]*) fail "CMake cannot build in $home: rename that, without any of [ ] < > | * ? ; # \" \\" ;;
    esac
    [ -d "$home/build/$1" ] || check_room
    mkdir -p "$home/build/$1" 2> /dev/null || check_own "$home" -maxdepth 1 -type d
    check_own "$home/build/$1" -type d
    # CMake refuses to go on where it has not begun.
    begun=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$home/build/$1/CMakeCache.txt" 2> /dev/null || true)
    anew=""
    if [ "$begun" ] && [ "$(readlink -f "$begun")" != "$home" ]; then
        say "This folder has been moved, renamed or copied, so all is built anew"
        anew=--fresh
        rm -f "$home/build/$1/build.ninja"  # CMake writes it last, and would leave the old one if it broke off
    fi
    # Without a place for what it has compiled, ccache only fails.
    cache=$(ccache -k cache_dir 2> /dev/null || true)
    { mkdir -p "$cache" && [ -w "$cache" ]; } 2> /dev/null || export CCACHE_DISABLE=1
    # Takes seconds on a small computer. What has changed since, but for the presets, Ninja sees by itself.
    if [ "$begun" != "$home" ] || [ $# -gt 1 ] ||
        [ ! "$home/build/$1/build.ninja" -nt "$home/CMakePresets.json" ]; then
        on_build "$1" cmake $anew --preset "$@" > /dev/null
    fi
}

# build PRESET [OPTIONS]: with one job for each core, but no more than there are gigabytes of memory.
build() {
    configure "$1"
    jobs=$(awk -v cores="$(nproc)" '/^MemAvailable/ { gigabytes = int($2 / 1048576) + 1 }
        END { print gigabytes < cores ? gigabytes : cores }' /proc/meminfo)
    export CMAKE_BUILD_PARALLEL_LEVEL="${CMAKE_BUILD_PARALLEL_LEVEL:-$jobs}"
    # Compilers fill much memory. In large pages, which they have to ask for, that takes a fifth less time.
    GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=33554432 on_build "$1" cmake --build --preset "$@"
}

# build_web PRESET: the game for browsers, with the content that this other build has made.
build_web() {
    configure web -D MARIGALE_CONTENT="$home/build/$1/content"
    build web
}
