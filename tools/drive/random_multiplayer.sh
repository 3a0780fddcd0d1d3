#!/bin/sh
# Lets three games with random input, as in random_input.sh, fight multiplayer battles. The server is killed and
# restarted every minute or so, and the quality of the simulated network changes. Stops at the first crash, logged
# error, frame of more than 5 seconds, or difference between the worlds of two players. Needs root, to simulate the
# network.
#
#     tools/drive/random_multiplayer.sh BUILD MINUTES [SEED]
set -e
cd "$(dirname "$0")/../.."
build=$1 seed=${3:-1}
end=$(($(date +%s) + 60 * $2))

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
while [ "$(date +%s)" -lt $end ]; do
    case $((seed % 3)) in # in real time, while the games run up to 30 times as fast
        0) network="0 0 0 0 0" ;;
        1) network="4 2 10 0 0" ;;
        2) network="1 1 0 1 20" ;;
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
                [ $((stay % 4)) != 0 ] || echo "playOnline $name 40000" # long enough to finish a battle
                [ $((stay % 2)) != 0 ] || echo "closeWindow"
            done
        } >"$script"
        set -- "$@" "until [ -s $folder/data/address ]; do sleep 0.1; done
            sed -i \"1i server \$(cat $folder/data/address)\" $script
            exec $build/bin/drive $script >>$folder/$name 2>&1"
    done
    echo "seed $seed, network $network"
    if ! "$build/bin/rough_net" $network "$@" >"$folder/network" || grep -q ERROR "$folder/server"; then
        tail -n 20 "$folder"/Hands* "$folder/server"
        exit 1
    fi
    seed=$((seed + 1))
done
