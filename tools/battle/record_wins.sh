#!/bin/sh
# Records the battles that tests replay: a win of the player "steady" for each level and difficulty in tests/tools/wins,
# and in tests/tools/duel a battle between two players that also ends over a bad network connection.
#   tools/battle/record_wins.sh [BUILD_FOLDER]
programs=${1:-build}/bin
"$programs/battle" levels | uniq | while read -r level difficulty; do
    file=tests/tools/wins/${level}_$difficulty.txt
    for seed in 1 2 3 4 5 6 7 8 9; do
        "$programs/battle" "$level" "$difficulty" --player steady --seed "$seed" --record "$file" --quiet | grep '^won' && break
    done
done
duel=tests/tools/duel
for seed in 1 2 3 4 5 6 7 8 9; do
    "$programs/battle" 1 duel --player newcomer --against rusher --seed "$seed" --record $duel/host.txt,$duel/joiner.txt --quiet
    "$programs/test_tools" --gtest_filter='PeersTest.*' >/dev/null && break
done
