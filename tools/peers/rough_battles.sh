#!/bin/sh
# Runs random battles between pairs of players over a server and a simulated bad network. Prints what went wrong, and
# how many pairs had no errors. For the meaning of DELAY to EVERY, see the usage of rough_net.
#
#     tools/peers/rough_battles.sh PAIRS BATTLES [TICKS [SPEED [DELAY JITTER LOST CUT EVERY]]]
set -e
cd "$(dirname "$0")/../.."
export PROGRAMS="${PROGRAMS:-build/bin}"
pairs=$1 battles=$2 ticks=${3:-5000} speed=${4:-0} network="100 20 20 0 0"
[ $# -gt 4 ] && shift 4 && network=$*

folder=$(mktemp -d)
trap 'rm -r "$folder"' EXIT
run_peers="until grep -qs https $folder/server; do sleep 0.1; done
    exec \"\$PROGRAMS/peers\" \$(grep -o \"https[^']*\" $folder/server)"
set -- "exec \"\$PROGRAMS/server\" --data $folder/data --host 10.77.0.1 --port 8400 --chat-port 0 \
    >$folder/server 2>$folder/log"
for i in $(seq "$pairs"); do
    set -- "$@" "$run_peers host Host$i $battles $ticks ${i}000 $speed >$folder/host$i 2>&1" \
        "$run_peers join Joiner$i Host$i $battles >$folder/join$i 2>&1"
done
"$PROGRAMS/rough_net" $network "$@" | tail -n 2 || true
successful=$(grep -l 'equal after every tick' "$folder"/host* | wc -l)
grep -L 'equal after every tick' "$folder"/host* "$folder"/join* | xargs -r tail -n 3
direct=$(sed -n 's/.*every tick; \([0-9]*\) with a direct.*/\1/p' "$folder"/host* | awk '{ sum += $1 } END { print sum + 0 }')
echo "$successful of $pairs pairs played $battles battles each without errors, $direct battles with a direct connection"
[ "$successful" = "$pairs" ]
