#!/bin/bash
# Runs several servers that together behave like one: two for accounts and lobby, and two for the rooms of games. They
# share a PostgreSQL database, and haproxy distributes the requests. If QOR_KILL is set, one server of each kind is
# killed while the first player registers.
#
#     QOR_DATABASE="host=/run/postgresql user=qor" tools/server_load/several_servers.sh --data FOLDER
set -e
program=$(dirname "$0")/../../build/bin/server
[ "$1" = --data ] && data=$2

# Each data folder has its own database.
name=$(basename "$data" | tr -c 'A-Za-z0-9\n' _ | tr A-Z a-z)
psql -q "$QOR_DATABASE dbname=postgres" -c "create database $name" 2>/dev/null || true

# start NAME runs a server, and sets `port` and `process`. The first server creates the certificate, which all share.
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
    # If a server has just died, send its requests to the other one.
    option redispatch 1
    retry-on conn-failure empty-response
    default-server check inter 1s fall 1 rise 1 ssl verify none

frontend players
    bind "127.0.0.1:\${PORT}" ssl crt $data/proxy.pem
    # The servers don't see who connects to the proxy, so the proxy must limit the connections of each address. Idle
    # ones are closed after 10 seconds. So an attacker needs 100 new connections a second to lock out others behind the
    # same address.
    stick-table type ipv6 size 100k expire 1m store conn_cur
    tcp-request connection track-sc0 src
    tcp-request connection reject if { sc0_conn_cur gt 1000 }
    use_backend rooms if { path_beg /lobby4/room/ }
    default_backend accounts

backend accounts
    server accounts1 127.0.0.1:$accounts1
    server accounts2 127.0.0.1:$accounts2

# All members of a game must use the same server.
backend rooms
    balance uri
    hash-type consistent
    server rooms1 127.0.0.1:$rooms1
    server rooms2 127.0.0.1:$rooms2
END

# haproxy can't choose a free port itself. Ports from 32768 on may be in use for outgoing connections.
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
