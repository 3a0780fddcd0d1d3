# Used by play, test and .ci/run, from the root of the project: the packages of the machine, and builds.

# What `build` installs. Who needs more adds it, so that a password is asked for once.
packages="g++ cmake ninja-build ccache pkg-config libfmt-dev zlib1g-dev
    libsdl2-dev libcairo2-dev libpango1.0-dev libvorbis-dev libjpeg62-turbo-dev
    gstreamer1.0-tools gstreamer1.0-plugins-good
    libboost-dev libssl-dev libstrophe-dev libsodium-dev libsoci-dev
    libgtest-dev libgmock-dev libbenchmark-dev"
for_chat="prosody lua-unbound"

# as_root COMMAND
as_root() {
    if [ "$(id -u)" = 0 ]; then
        sh -c "$1"
    elif command -v sudo >/dev/null && sudo true; then
        sudo sh -c "$1"
    else
        echo "You may not use sudo here, so this needs root's own password."
        su - -c "$1"
    fi
}

# install_missing PACKAGE...: those that are missing. Servers among them don't run by themselves: our programs start them.
install_missing() {
    there=" $(dpkg-query -W -f '${db:Status-Status}:${Package} ' "$@" 2>/dev/null || true)"
    missing=
    for package; do
        case "$there" in
            *" installed:$package "*) ;;
            *) missing="$missing $package" ;;
        esac
    done
    [ "$missing" ] || return 0

    echo "Installing Debian packages:$missing"
    # Others who install are waited for: ./serve beside ./play, and the machine's own updates. The update fails where
    # one of its sources has gone, which may have nothing to do with these packages.
    as_root "flock -o /var/lib/apt sh -c 'apt-get update -q; DEBIAN_FRONTEND=noninteractive \
        apt-get install -qy --no-install-recommends -o DPkg::Lock::Timeout=-1 $missing' &&
        for each in $missing; do systemctl disable --now \$each 2>/dev/null || true; done"
}

# build FOLDER TARGETS [CMAKE_OPTION...]: with all cores, or CMAKE_BUILD_PARALLEL_LEVEL
build() {
    if [ ! -w . ]; then
        [ -x "$1/bin/${2%% *}" ] && return
        echo "You may not build in $(pwd): its owner does, or you copy it."
        exit 1
    fi
    install_missing $packages
    mkdir -p build
    (
        flock -n 9 || echo "Waiting for another ./play, ./serve or ./test to build."
        flock 9
        make_targets "$@" 9>&-
    ) 9>build/lock
}

make_targets() {
    folder=$1 targets=$2
    shift 2
    # Made anew where the project has moved to.
    grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$(pwd -P)" "$folder/CMakeCache.txt" && [ -f "$folder/build.ninja" ] ||
        cmake --fresh -S . -B "$folder" -G Ninja "$@"
    # What came while the clock was ahead would be made again and again, and ninja gives up then.
    find . -path './build*' -prune -o -newermt now -exec touch {} +
    [ -w "$HOME" ] || export CCACHE_DISABLE=1 # ccache compiles nothing where it can't write
    cmake --build "$folder" --target $targets
}

run_tests() {
    sync # or the servers that are tested wait for the disk, which still writes the build
    ctest --test-dir "$1" --output-on-failure --parallel "${CMAKE_BUILD_PARALLEL_LEVEL:-$(nproc)}"
}
