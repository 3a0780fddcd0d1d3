#!/bin/sh
# Tests several servers as if they were one (see several_servers.sh): all of them alive, then with some that die.
set -e
cd "$(dirname "$0")/../.."
. cmake/machine.sh
install_missing postgresql haproxy
build build test_server

folder=$(mktemp -d)
as_postgres=
if [ "$(id -u)" = 0 ]; then  # it refuses to run as root
    chown postgres "$folder"
    as_postgres="runuser -u postgres --"
fi
programs=$(ls -d /usr/lib/postgresql/*/bin | tail -n 1)
trap '$as_postgres "$programs/pg_ctl" -D "$folder/data" -m immediate stop >/dev/null; rm -r "$folder"' EXIT
$as_postgres "$programs/initdb" -D "$folder/data" -A trust -U qor >/dev/null
$as_postgres "$programs/pg_ctl" -D "$folder/data" -o "-k $folder -h ''" -l "$folder/log" -w start >/dev/null

export QOR_DATABASE="host=$folder user=qor" QOR_SERVER=tools/server_load/several_servers.sh
# That nobody is in two games, each server sees to for its own ones.
build/bin/test_server --gtest_filter=-Chat*:*ForwardedAddresses*:*LeavesThePreviousOne
QOR_KILL=1 build/bin/test_server --gtest_filter=Accounts*:Lobby*:Rooms*:-*LeavesThePreviousOne
