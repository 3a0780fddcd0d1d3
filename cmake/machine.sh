# Functions that install Debian packages and build the project. play, serve, test and .ci/run include this file and
# call the functions in the project's root folder.

# build() installs these packages. Scripts that need more add them to this list, so that the password is only asked
# for once.
packages="g++ cmake ninja-build ccache pkg-config libfmt-dev zlib1g-dev
    libsdl2-dev libcairo2-dev libpango1.0-dev libvorbis-dev libjpeg62-turbo-dev
    gstreamer1.0-tools gstreamer1.0-plugins-good
    libboost-dev libssl-dev libstrophe-dev libsodium-dev libsoci-dev
    libgtest-dev libgmock-dev libbenchmark-dev"
for_chat="prosody lua-unbound"

# as_root COMMAND runs a shell command as root.
as_root() {
    if [ "$(id -u)" = 0 ]; then
        sh -c "$1"
    elif command -v sudo >/dev/null && sudo true; then
        sudo sh -c "$1"
    else
        echo "You can't use sudo, so please enter the password of root."
        su - -c "$1"
    fi
}

# install_missing PACKAGE... installs those packages that aren't installed yet. If a package contains a system
# service, the service is disabled, because our programs start their own instance.
install_missing() {
    installed=" $(dpkg-query -W -f '${db:Status-Status}:${Package} ' "$@" 2>/dev/null || true)"
    missing=
    for package; do
        case "$installed" in
            *" installed:$package "*) ;;
            *) missing="$missing $package" ;;
        esac
    done
    [ "$missing" ] || return 0

    echo "Installing Debian packages:$missing"
    # The locks wait for other installations, such as automatic updates or another script of this project. Errors of
    # apt-get update are ignored, because they may concern package sources that aren't needed here.
    as_root "flock -o /var/lib/apt sh -c 'apt-get update -q; DEBIAN_FRONTEND=noninteractive \
        apt-get install -qy --no-install-recommends -o DPkg::Lock::Timeout=-1 $missing' &&
        for each in $missing; do systemctl disable --now \$each 2>/dev/null || true; done"
}

# build FOLDER TARGETS [CMAKE_OPTION...] installs missing packages and builds the targets in FOLDER. Set
# CMAKE_BUILD_PARALLEL_LEVEL to use fewer cores.
build() {
    if [ ! -w . ]; then
        [ -x "$1/bin/${2%% *}" ] && return
        echo "You have no permission to build in $(pwd). Ask its owner to build it, or copy the folder."
        exit 1
    fi
    install_missing $packages
    mkdir -p build
    (
        flock -n 9 || echo "Waiting for another build of ./play, ./serve or ./test."
        flock 9
        make_targets "$@" 9>&-
    ) 9>build/lock
}

make_targets() {
    folder=$1 targets=$2
    shift 2
    # Configure again if the project was moved to another folder.
    grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$(pwd -P)" "$folder/CMakeCache.txt" && [ -f "$folder/build.ninja" ] ||
        cmake --fresh -S . -B "$folder" -G Ninja "$@"
    # Files with a time in the future would be built again and again, until ninja gives up.
    find . -path './build*' -prune -o -newermt now -exec touch {} +
    [ -w "$HOME" ] || export CCACHE_DISABLE=1 # ccache compiles nothing where it can't write
    cmake --build "$folder" --target $targets
}

run_tests() {
    sync # otherwise, tests of the server may time out while the disk still writes the build
    ctest --test-dir "$1" --output-on-failure --parallel "${CMAKE_BUILD_PARALLEL_LEVEL:-$(nproc)}"
}
