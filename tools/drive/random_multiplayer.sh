#!/bin/sh
# The hands of random_hands.sh, three pairs of them, meet for duels over a server. It is killed every minute or
# so and started again, and their lines are good and bad in turn. All ends at the first crash, logged error,
# frame of 5 s, or battle that has become two. Needs root, for the lines.
#
#     tools/drive/random_multiplayer.sh BUILD MINUTES [SEED]
set -e
cd "$(dirname "$0")/../.."
build=$1 seed=${3:-1}
end=$(($(date +%s) + 60 * $2))

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
while [ "$(date +%s)" -lt $end ]; do
    case $((seed % 3)) in # of the games' time, up to thirty times as much passes meanwhile
        0) lines="0 0 0 0 0" ;;
        1) lines="4 2 10 0 0" ;;
        2) lines="1 1 0 1 20" ;;
    esac
    set -- "while true; do
        timeout --foreground -s KILL $((40 + seed % 40)) $build/bin/server --data $folder/data --host 10.77.0.1
    done >>$folder/server 2>&1"
    for layout in 1024x768 1024x600 1280x752; do
        script=$folder/script$layout name=Hands$layout
        {
            echo "layout $layout"
            echo "store $folder/store$layout"
            for stay in 1 2 3 4 5 6 7 8; do
                echo "playOnline $name 3000"
                echo "randomInput 300 $((seed * 10 + stay))"
                [ $((stay % 4)) != 0 ] || echo "playOnline $name 40000" # time for one to its end
                [ $((stay % 2)) != 0 ] || echo "closeWindow"
            done
        } >"$script"
        set -- "$@" "until [ -s $folder/data/address ]; do sleep 0.1; done
            sed -i \"1i server \$(cat $folder/data/address)\" $script
            exec $build/bin/drive $script >>$folder/$name 2>&1"
    done
    echo "seed $seed, lines $lines"
    if ! "$build/bin/rough_net" $lines "$@" >"$folder/lines" || grep -q ERROR "$folder/server"; then
        tail -n 20 "$folder"/Hands* "$folder/server"
        exit 1
    fi
    seed=$((seed + 1))
done
