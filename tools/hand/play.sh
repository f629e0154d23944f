#!/bin/sh
# Plays the game by hand, without a display. Each act leaves a picture in FOLDER and names it. The clock stands still until
# the next one.
#
#   tools/hand/play.sh FOLDER begin          as a newcomer
#   tools/hand/play.sh FOLDER tap 640 360    where the picture has this pixel
#   tools/hand/play.sh FOLDER help           names all acts
#   tools/hand/play.sh FOLDER quit
#
# What stands before `begin` tells who plays, and on what:
#
#   HAND_PLAYER=rich         one of the prepared players: see server/players/
#   HAND_DAYS=8              somebody who has played for so many days; with HAND_SEED=6 somebody else
#   JOURNEY_SIZE=2400x1080 JOURNEY_LANGUAGE=de
set -eu
home=$(cd "$(dirname "$0")/../.." && pwd)
. "$home/tools/setup/common.sh"
[ $# -ge 2 ] || fail "$(sed -n '2,/^set/ s/^# \{0,1\}//p' "$0")"
folder=$1
shift

if [ "$1" = begin ]; then
    [ ! -p "$folder/act" ] || fail "Somebody plays in $folder. Let him quit, or remove that folder if he is long gone."
    install_packages play check
    build development --target hand
    mkdir -p "$folder"
    cd "$folder"
    rm -f answer Hand.Plays-*.png
    mkfifo act
    # With threads of its own, the software driver may write into memory that it has freed.
    export JOURNEY_PICTURES="$PWD" SDL_VIDEODRIVER=offscreen ALSOFT_DRIVERS=null LP_NUM_THREADS=0
    # Whatever ends the game, its log is the last answer.
    setsid sh -c '"$0" --gtest_brief=1; rm act; ln -s log answer' "$home/build/development/hand" > log 2>&1 &
else
    [ -p "$folder/act" ] || fail "Nobody plays in $folder."
    cd "$folder"
    exec 3> act  # waits until the game listens: by then it has given any answer that nobody has waited for
    rm -f answer
    echo "$*" >&3
    exec 3>&-
fi
until [ -e answer ]; do sleep 0.05; done
cat answer
