# What ./play and ./check share. They set `home` to the root of the sources before they read this file.

say() { printf '\n== %s\n' "$*"; }
fail() { printf '\n%s\n' "$*" >&2; exit 1; }

# install_packages SECTION…: installs those packages of the sections that are missing.
install_packages() {
    wanted=""
    for section in "$@"; do
        wanted="$wanted $(sed -n "/^\[$section\]/,/^\[/ { /^[a-z]/p }" "$home/tools/setup/packages" | tr '\n' ' ')"
    done
    command -v dpkg-query > /dev/null || { say "This is no Debian. If the build fails, look for these: $wanted"; return; }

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

# build PRESET [OPTIONS]: with one job for each core, but no more than there are gigabytes of memory.
build() {
    preset=$1
    shift
    jobs=$(awk -v cores="$(nproc)" '/^MemAvailable/ { gigabytes = int($2 / 1048576) + 1 }
        END { print gigabytes < cores ? gigabytes : cores }' /proc/meminfo)
    export CMAKE_BUILD_PARALLEL_LEVEL="${CMAKE_BUILD_PARALLEL_LEVEL:-$jobs}"
    (cd "$home" && cmake --preset "$preset" > /dev/null && cmake --build --preset "$preset" "$@")
}

# build_web PRESET: the game for browsers, with the content that this other build has made.
build_web() {
    (cd "$home" && cmake --preset web -D MARIGALE_CONTENT="$home/build/$1/content" > /dev/null)
    build web
}
