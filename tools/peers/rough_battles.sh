#!/bin/sh
# Pairs of players fight random battles over a server, all at once and on bad lines: those of rough_net, which
# says what their numbers mean. Shows what went wrong, and counts the pairs with whom all went well.
#
#     tools/peers/rough_battles.sh PAIRS BATTLES [TICKS [SPEED [DELAY JITTER LOST CUT EVERY]]]
set -e
cd "$(dirname "$0")/../.."
export PROGRAMS="${PROGRAMS:-build/bin}"
pairs=$1 battles=$2 ticks=${3:-5000} speed=${4:-0} lines="100 20 20 0 0"
[ $# -gt 4 ] && shift 4 && lines=$*

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
server="until grep -qs https $folder/server; do sleep 0.1; done
    exec \"\$PROGRAMS/peers\" \$(grep -o \"https[^']*\" $folder/server)"
set -- "exec \"\$PROGRAMS/server\" --data $folder/data --host 10.77.0.1 --port 8400 --chat-port 0 \
    >$folder/server 2>$folder/log"
for i in $(seq "$pairs"); do
    set -- "$@" "$server host Host$i $battles $ticks ${i}000 $speed >$folder/host$i 2>&1" \
        "$server join Joiner$i Host$i $battles >$folder/join$i 2>&1"
done
"$PROGRAMS/rough_net" $lines "$@" | tail -n 2 || true
well=$(grep -l 'the same after every tick' "$folder"/host* | wc -l)
grep -L 'the same after every tick' "$folder"/host* "$folder"/join* | xargs -r tail -n 3
direct=$(sed -n 's/.*every tick; \([0-9]*\) of them.*/\1/p' "$folder"/host* | awk '{ sum += $1 } END { print sum + 0 }')
echo "$well of $pairs pairs fought $battles battles each, $direct of them past the server at the end"
[ "$well" = "$pairs" ]
