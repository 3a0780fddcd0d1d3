#!/bin/sh
# Records anew a win of the steady player for each level and difficulty: tests/tools/wins.
#   tools/battle/record_wins.sh [BUILD_FOLDER]
program=${1:-build}/bin/battle
"$program" levels | uniq | while read -r level difficulty; do
    file=tests/tools/wins/${level}_$difficulty.txt
    for seed in 1 2 3 4 5 6 7 8 9; do
        "$program" "$level" "$difficulty" --player steady --seed "$seed" --record "$file" --quiet | grep '^won' && break
    done
done
