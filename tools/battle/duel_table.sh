#!/bin/sh
# Lets scripted players fight each other on the multiplayer maps, and prints a table of wins and durations. Each pair
# of seeds fights twice, on swapped sides. OTHER_PLAYER plays the right side; by default, both players are of one type.
#   tools/battle/duel_table.sh [BATTLES] [PLAYER] [BUILD_FOLDER] [OTHER_PLAYER]
battles=${1:-100} player=${2:-steady} program=${3:-build}/bin/battle
other=${4:-$player}
max_ticks=54000 # half an hour

for map in 1 2 9 13; do
    seq 0 $((battles - 1)) | sed "s/^/$map /"
done |
xargs -P "$(nproc)" -L 1 sh -c '
    printf "%s %s\n" "$4" "$("$0" "$4" duel --player "$1" --against "$2" --until "$3" --quiet --seed "$5" | tail -1)"
' "$program" "$player" "$other" $max_ticks | sort -k1,1n -k4,4n | awk '
    BEGIN { print "| map | left wins | right wins | no end | median minutes |\n|---|---|---|---|---|" }
    function row() {
        if (n) print "| " map " | " won + 0 " | " lost + 0 " | " stopped + 0 sprintf(" | %.0f |", ended[int((n + 1) / 2)])
        n = won = lost = stopped = 0
    }
    $1 != map { row(); map = $1 }
    { n++; won += $2 == "won"; lost += $2 == "lost"; stopped += $2 == "stopped"; ended[n] = $4 / 1800 }
    END { row() }'
