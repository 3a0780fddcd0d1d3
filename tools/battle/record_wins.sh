#!/bin/sh
# Records anew a win of the steady player for each level and difficulty: tests/tools/wins.
#   tools/battle/record_wins.sh [BUILD_FOLDER]
for level in Tutorial camp1lev1 camp1lev2 camp1lev3 camp1lev4 camp1lev5; do for difficulty in easy normal; do
    [ $level$difficulty = Tutorialnormal ] && continue  # there is only one
    file=tests/tools/wins/${level}_$difficulty.txt
    for seed in 1 2 3 4 5 6 7 8 9; do
        "${1:-build}"/bin/battle $level $difficulty --player steady --seed "$seed" --record "$file" --quiet |
            grep '^won' && break
    done
done; done
