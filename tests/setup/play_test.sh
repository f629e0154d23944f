#!/bin/sh
# play_test.sh SERVER: starts ./play in a folder with an odd name, where stand-ins take the place of CMake and the game.
set -eu
sources=$(dirname "$(readlink -f "$0")")/../..
export SERVER="$1" SOURCES="$sources"
place=$(mktemp -d)
trap 'rm -rf "$place"' EXIT
home="$place/it's C++ & x\$y (1)"
mkdir -p "$home/tools" "$home/build/release" "$place/bin"
cp "$sources/play" "$sources/CMakePresets.json" "$home"
cp -r "$sources/tools/setup" "$home/tools"
ln -s "$home/play" "$place/bin/marigale"

# program FILE: a script that says how it was called, then does what comes on the standard input.
program() {
    { printf '#!/bin/sh\necho "${0##*/} $*" >&2\n'; cat; } > "$1"
    chmod +x "$1"
}
program "$place/bin/cmake" < /dev/null
echo 'shift 3; printf "%s=installed " "$@"' | program "$place/bin/dpkg-query"
echo 'while [ -e "$HOME/open" ]; do sleep 0.1; done' | program "$home/build/release/marigale"
echo 'exec "$SERVER" --home "$SOURCES" "$@"' | program "$home/build/release/marigale-server"

# says TEXT COMMAND…
says() {
    text=$1
    shift
    said=$("$@" 2>&1 < /dev/null || true)
    case $said in
        *"$text"*) ;;
        *) printf '"%s" did not say "%s", but:\n%s\n' "$*" "$text" "$said" && failed=yes ;;
    esac
}

cd "$place/bin"
export PATH="$place/bin:$PATH" HOME="$place" CDPATH="$sources:$place" SDL_VIDEODRIVER=offscreen
unset XDG_DATA_HOME
failed=""
says "marigale --server http://127.0.0.1:" marigale --size 8x8
says "--size 8x8" sh ./marigale --size 8x8
says "HOME does not say" env -u HOME marigale
says "no such folder can be made" env HOME=/dev/null marigale

echo "CMAKE_HOME_DIRECTORY:INTERNAL=$home" > "$home/build/release/CMakeCache.txt"
says "cmake --preset release" marigale
touch "$home/build/release/build.ninja"
mv "$home" "$place/marigale (moved)"
home="$place/marigale (moved)"
ln -sf "$home/play" marigale
says "cmake --fresh --preset release" marigale
echo "CMAKE_HOME_DIRECTORY:INTERNAL=$home" > "$home/build/release/CMakeCache.txt"  # and there it broke off
says "cmake --preset release" marigale
[ -z "$failed" ] || exit 1

# Two windows on the same progress share a server, which ends after both.
touch "$HOME/open"
for window in 1 2; do marigale > "$HOME/$window" 2>&1 & done
until [ "$(cat "$HOME"/[12] | grep -c "^marigale --server")" = 2 ]; do sleep 0.1; done
[ "$(cat "$HOME"/[12] | grep "^marigale --server" | sort -u | wc -l)" = 1 ] || { cat "$HOME"/[12]; failed=yes; }
rm "$HOME/open"
wait
flock "$HOME/.local/share/Marigale/server/serving" true

# So does the one for browsers, also when only the script is ended.
mkdir -p "$home/server/players/any"
touch "$home/server/players/any/new.json"
marigale --web --player new > "$HOME/web" 2>&1 &
until grep -q "The game is at" "$HOME/web"; do sleep 0.1; done
kill $!
flock -w 10 "$home/build/release/players/new/serving" true || { echo "Its server goes on without it" && failed=yes; }
[ -z "$failed" ]
