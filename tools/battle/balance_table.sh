#!/bin/sh
# How the scripted players fare: battles won in percent and lives left on average, for each level and difficulty.
#   tools/battle/balance_table.sh [BATTLES] [BUILD_FOLDER]
battles=${1:-50}
program=${2:-build}/bin/battle
export program

fight() { # LEVEL DIFFICULTY PLAYER SEED
    "$program" "$1" "$2" --player "$3" --seed "$4" --quiet | awk -v key="$1 $2 $3" '
        /^lives/ { lives = $2 }
        /^(won|lost|stopped) after/ { print key, $1, lives, $3 }'
}
if [ "$1" = --fight ]; then shift; program=$1; shift; fight "$@"; exit; fi

for level in 1 2 3 4 5; do for difficulty in easy normal; do
    for player in newcomer attentive steady thrifty byhand; do
        seq "$battles" | sed "s/^/camp1lev$level $difficulty $player /"
    done
done; done |
xargs -P "$(nproc)" -L 1 "$0" --fight "$program" | sort | awk '
    { key = $1 " " $2; all[key, $3]++; won[key, $3] += $4 == "won"; lives[key, $3] += $5; ticks[key, $3] += $6
      if (!(key in seen)) { seen[key]; order[++rows] = key } }
    END {
        print "| level | newcomer | attentive | steady | steady without upgrades | steady by hand |\n|---|---|---|---|---|---|"
        split("newcomer attentive steady thrifty byhand", players)
        for (row = 1; row <= rows; row++) {
            line = "| " order[row] " |"
            for (i = 1; i <= 5; i++) {
                n = all[order[row], players[i]]
                if (n) line = line sprintf(" %.0f %%, %.1f lives, %.0f ticks |", 100 * won[order[row], players[i]] / n,
                                           lives[order[row], players[i]] / n, ticks[order[row], players[i]] / n)
            }
            print line
        }
    }'
