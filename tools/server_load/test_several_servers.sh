#!/bin/sh
# Runs the server's tests with several servers that act as one (see several_servers.sh). In the second run, some of the
# servers are killed.
set -e
cd "$(dirname "$0")/../.."
. cmake/machine.sh
install_missing postgresql haproxy
build build test_server

folder=$(mktemp -d)
as_postgres=
if [ "$(id -u)" = 0 ]; then  # PostgreSQL refuses to run as root
    chown postgres "$folder"
    as_postgres="runuser -u postgres --"
fi
programs=$(ls -d /usr/lib/postgresql/*/bin | tail -n 1)
trap '$as_postgres "$programs/pg_ctl" -D "$folder/data" -m immediate stop >/dev/null; rm -r "$folder"' EXIT
$as_postgres "$programs/initdb" -D "$folder/data" -A trust -U qor >/dev/null
$as_postgres "$programs/pg_ctl" -D "$folder/data" -o "-k $folder -h ''" -l "$folder/log" -w start >/dev/null

export QOR_DATABASE="host=$folder user=qor" QOR_SERVER=tools/server_load/several_servers.sh
# Excludes tests of features that several servers don't have. For example, each one only prevents players from being in
# two of its own games.
build/bin/test_server --gtest_filter=-Chat*:*ForwardedAddresses*:*LeavesThePreviousOne
QOR_KILL=1 build/bin/test_server --gtest_filter=Accounts*:Lobby*:Rooms*:-*LeavesThePreviousOne
