#!/bin/sh
# How two equal scripted players fare against each other on the maps for two: who wins, and how soon. Each pair of
# seeds fights twice, with the sides changed. Or somebody else plays the right side.
#   tools/battle/duel_table.sh [BATTLES] [PLAYER] [BUILD_FOLDER] [OTHER_PLAYER]
battles=${1:-100} player=${2:-steady} program=${3:-build}/bin/battle
other=${4:-$player}
longest=54000 # ticks: half an hour

for map in 1 2 9 13; do
    seq 0 $((battles - 1)) | sed "s/^/$map /"
done |
xargs -P "$(nproc)" -L 1 sh -c '
    printf "%s %s\n" "$4" "$("$0" "$4" duel --player "$1" --against "$2" --until "$3" --quiet --seed "$5" | tail -1)"
' "$program" "$player" "$other" $longest | sort -k1,1n -k4,4n | awk '
    BEGIN { print "| map | left wins | right wins | no end | median minutes |\n|---|---|---|---|---|" }
    function row() {
        if (n) print "| " map " | " won + 0 " | " lost + 0 " | " stopped + 0 sprintf(" | %.0f |", ended[int((n + 1) / 2)])
        n = won = lost = stopped = 0
    }
    $1 != map { row(); map = $1 }
    { n++; won += $2 == "won"; lost += $2 == "lost"; stopped += $2 == "stopped"; ended[n] = $4 / 1800 }
    END { row() }'
