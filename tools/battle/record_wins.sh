#!/bin/sh
# Records anew a win of the steady player for each level and difficulty: tests/tools/wins.
#   tools/battle/record_wins.sh [BUILD_FOLDER]
for level in 1 2 3 4 5; do for difficulty in easy normal; do
    file=tests/tools/wins/camp1lev${level}_$difficulty.txt
    for seed in 1 2 3 4 5 6 7 8 9; do
        "${1:-build}"/bin/battle "camp1lev$level" "$difficulty" --player steady --seed "$seed" --record "$file" --quiet |
            grep '^won' && break
    done
done; done
