#!/bin/bash
# Does what one server does, by several: two for accounts and lobby, two for the rooms of the games, all over one
# PostgreSQL, and haproxy before them. Where QOR_KILL is set, one of each dies while the first player registers.
#
#     QOR_DATABASE="host=/run/postgresql user=qor" tools/server_load/several_servers.sh --data FOLDER
set -e
program=$(dirname "$0")/../../build/bin/server
[ "$1" = --data ] && data=$2

# A database for each folder.
name=$(basename "$data" | tr -c 'A-Za-z0-9\n' _ | tr A-Z a-z)
psql -q "$QOR_DATABASE dbname=postgres" -c "create database $name" 2>/dev/null || true

# start NAME: sets port and process. All share the certificate, which the first makes.
start() {
    rm -f "$data/$1"
    mkfifo "$data/$1"
    setpriv --pdeathsig KILL "$program" --data "$data" --port 0 --chat-port 0 --proxy 127.0.0.1 \
        --database "postgresql://$QOR_DATABASE dbname=$name" >"$data/$1" &
    process=$!
    echo $process >"$data/$1.pid"
    read -r line <"$data/$1"
    port=${line#*localhost:} port=${port%/*}
}
victims=
for kind in accounts rooms; do
    for number in 1 2; do
        start "$kind$number"
        declare "$kind$number=$port"
    done
    victims="$victims $process"
done

cat "$data/certificate.pem" "$data/key.pem" >"$data/proxy.pem"
cat >"$data/haproxy.cfg" <<END
defaults
    mode http
    option forwardfor
    timeout connect 5s
    timeout client 10s
    timeout http-request 10s
    timeout server 60s
    timeout tunnel 1h
    # What was sent to a server that has just died is sent to the other.
    option redispatch 1
    retry-on conn-failure empty-response
    default-server check inter 1s fall 1 rise 1 ssl verify none

frontend players
    bind "127.0.0.1:\${PORT}" ssl crt $data/proxy.pem
    # The servers can't tell who connects to the proxy: it must keep one address from taking all. Who says nothing is
    # let go after ten seconds. So he would have to open a hundred connections a second to keep his neighbours out.
    stick-table type ipv6 size 100k expire 1m store conn_cur
    tcp-request connection track-sc0 src
    tcp-request connection reject if { sc0_conn_cur gt 1000 }
    use_backend rooms if { path_beg /lobby4/room/ }
    default_backend accounts

backend accounts
    server accounts1 127.0.0.1:$accounts1
    server accounts2 127.0.0.1:$accounts2

# All members of a game meet in the same server.
backend rooms
    balance uri
    hash-type consistent
    server rooms1 127.0.0.1:$rooms1
    server rooms2 127.0.0.1:$rooms2
END

# It can't choose a free port itself. Those from 32768 on go to whoever connects to something.
answers() { (exec 3<>"/dev/tcp/127.0.0.1/$PORT") 2>/dev/null; }
proxy=
until [ "$proxy" ] && answers; do
    if [ -z "$proxy" ] || ! kill -0 "$proxy" 2>/dev/null; then
        proxy=
        export PORT=$((20000 + RANDOM % 12000))
        answers && continue
        PATH=$PATH:/usr/sbin setpriv --pdeathsig KILL haproxy -db -f "$data/haproxy.cfg" >&2 &
        proxy=$!
    fi
    sleep 0.05
done

echo "Players connect to https://localhost:$PORT/${line##*/}"
exec >&2
trap 'kill $(jobs -p); exit' TERM
[ "$QOR_KILL" ] && sleep 0.03 && kill -KILL $victims
wait
