#!/bin/sh
# Tests direct connections between players behind simulated routers with network address translation: first two
# players behind the same router, then behind different ones. `peers` prints how many battles had a direct connection.
# Needs root.
#
#     tools/peers/routers.sh [fully-random]
#
# With "fully-random", the routers choose a new port for each destination. Then players behind different routers can't
# connect directly.
set -e
cd "$(dirname "$0")/../.."
. cmake/machine.sh
install_missing iproute2 nftables

folder=$(mktemp -d) name=qor$$
namespaces="internet server router1 router2 home1 home2 alice robert carlos"
# at NAMESPACE COMMAND... runs the command in a network namespace.
at() { namespace=$1; shift; ip netns exec "$name-$namespace" "$@"; }
clean() {
    for namespace in $namespaces; do
        ip netns pids "$name-$namespace" | xargs -r kill
        ip netns del "$name-$namespace"
    done
    rm -r "$folder"
}
trap clean EXIT

# connect NAMESPACE DEVICE ADDRESS SWITCH adds a network device to NAMESPACE and connects it to the switch.
connect() {
    ip -n "$name-$4" link add "$1" type veth peer name "$2" netns "$name-$1"
    ip -n "$name-$4" link set "$1" master switch up
    ip -n "$name-$1" address add "$3/24" dev "$2"
    ip -n "$name-$1" link set "$2" up
}

for namespace in $namespaces; do
    ip netns add "$name-$namespace"
    ip -n "$name-$namespace" link set lo up
done
for switch in internet home1 home2; do at $switch ip link add switch up type bridge; done
connect server out 203.0.113.1 internet
for i in 1 2; do
    connect router$i out 203.0.113.1$i internet
    connect router$i in 192.168.$i.1 home$i
    at router$i sysctl -qw net.ipv4.ip_forward=1
    at router$i nft -f - <<END
table ip router {
    chain leaving {
        type nat hook postrouting priority 100
        oifname "out" masquerade $1
    }
    chain passing {
        type filter hook forward priority 0
        iifname "out" ct state new drop
    }
    chain arriving {
        type filter hook input priority 0
        iifname "out" ct state new drop
    }
}
END
done
connect alice out 192.168.1.2 home1
connect robert out 192.168.1.3 home1
connect carlos out 192.168.2.2 home2
at alice ip route add default via 192.168.1.1
at robert ip route add default via 192.168.1.1
at carlos ip route add default via 192.168.2.1

at server build/bin/server --data "$folder/data" --host 203.0.113.1 --port 8400 --chat-port 0 \
    >"$folder/server" 2>"$folder/log" &
until grep -qs https "$folder/server"; do sleep 0.1; done
server=$(grep -o "https[^']*" "$folder/server")
for joiner in robert carlos; do
    echo "alice and $joiner:"
    at $joiner build/bin/peers "$server" join $joiner alice >/dev/null &
    at alice build/bin/peers "$server" host alice 1 600 1 60
done
