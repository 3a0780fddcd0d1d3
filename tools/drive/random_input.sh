#!/bin/sh
# Sends random input to the game: STEPS inputs each in the menus and in several levels, in all layouts. Stops at the
# first crash, logged error, or battle that runs differently without a screen. The same SEED gives the same input.
# BUILD is a build folder, preferably with sanitizers.
#
#     tools/drive/random_input.sh BUILD STEPS [SEED]
set -e
cd "$(dirname "$0")/../.."
build=$1 steps=$2 seed=${3:-1}

script=$(mktemp)
trap 'rm "$script"' EXIT
for layout in 1024x768 1024x600 1024x912 1280x752; do
    echo "layout $layout"
    echo "randomInput $steps $seed"
    for level in Tutorial camp1lev1 camp1lev3 camp1lev5; do
        [ $level != camp1lev3 ] || echo "size 1920x1080" # a larger window from here on
        echo "battle $level easy"
        echo "randomInput $steps $seed"
    done
done >"$script"
"$build/bin/drive" "$script"
