#!/bin/sh
# Prints a table that shows how scripted players fare on each level and difficulty: the percentage of battles won, and
# the average lives left, duration in ticks and unspent gold. A player "master-5400" plays like "master", but gives no
# orders from tick 5400 on.
#   tools/battle/balance_table.sh [BATTLES] [BUILD_FOLDER] [PLAYER...]
if [ "$1" = --fight ]; then # PROGRAM LEVEL DIFFICULTY PLAYER SEED
    player=${5%-*} idle=${5#"$player"}
    "$2" "$3" "$4" --player "$player" ${idle:+--idle-from "${idle#-}"} --seed "$6" --quiet | awk -v key="$3 $4 $5" '
        /^lives/ { lives = $2; gold = $6 }
        /^(won|lost|stopped) after/ { print key, $1, lives, $3, gold }'
    exit
fi
battles=${1:-50} program=${2:-build}/bin/battle
[ $# -gt 2 ] && shift 2 || set -- newcomer attentive builder byhand master master-5400 master-9000 master-14400

"$program" levels | grep -v Tutorial | while read -r level; do for player; do
    seq "$battles" | sed "s/^/$level $player /"
done; done |
xargs -P "$(nproc)" -L 1 "$0" --fight "$program" | sort | awk -v players="$*" '
    { key = $1 " " $2; all[key, $3]++; won[key, $3] += $4 == "won"; lives[key, $3] += $5; ticks[key, $3] += $6
      gold[key, $3] += $7; if (!(key in seen)) { seen[key]; order[++rows] = key } }
    END {
        count = split(players, name)
        head = "| level |"; rule = "|---|"
        for (i = 1; i <= count; i++) { head = head " " name[i] " |"; rule = rule "---|" }
        print head "\n" rule
        for (row = 1; row <= rows; row++) {
            line = "| " order[row] " |"
            for (i = 1; i <= count; i++) {
                n = all[order[row], name[i]]
                if (n) line = line sprintf(" %.0f %%, %.1f lives, %.0f ticks, %.0f gold |", 100 * won[order[row], name[i]] / n,
                                           lives[order[row], name[i]] / n, ticks[order[row], name[i]] / n, gold[order[row], name[i]] / n)
            }
            print line
        }
    }'
