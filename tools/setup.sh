# Shared by ./run, ./test and ./bench, which source it from the project's folder: installs missing packages, and defines the
# function that builds a preset.

# Prints apt-get's progress, one line for each tenth.
show_progress() {
    local kind percent text tenth last=
    while IFS=: read -r kind _ percent text; do
        case $kind in
        "Need to get"* | "After this"*) echo "$kind" ;;
        dlstatus | pmstatus)
            tenth=$kind${percent%%.*}
            tenth=${tenth%?}
            [ "$tenth" = "$last" ] || printf '%4s %% %s\n' "${percent%%.*}" "$text"
            last=$tenth
            ;;
        esac
    done
}

install_missing() {
    local wanted installed missing root=
    wanted=$(grep -v '^#' tools/packages.txt | tr ' ' '\n' | sort -u | sed '/^$/d')
    # Fails when a package is unknown, as most are on a fresh machine.
    installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' $wanted 2>/dev/null | awk '$2 == "installed" {print $1}' | sort -u || true)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed"))
    [ -n "$missing" ] || return 0
    if [ "$(id -u)" != 0 ]; then
        root=sudo
        if ! command -v sudo >/dev/null; then
            echo "Some packages are missing. Please run this as root, then try again:"
            echo "apt-get update && apt-get install --no-install-recommends" $missing
            exit 1
        fi
    fi
    echo "Installing what is missing:" $missing
    $root apt-get update -qq
    $root env DEBIAN_FRONTEND=noninteractive LC_ALL=C apt-get install -y -q --no-install-recommends \
        -o APT::Status-Fd=1 $missing | show_progress
}

# The project's owner could not change files that root creates in it. So if root starts the command, it goes on as the owner.
leave_root() {
    local owner home
    [ "$(id -u)" = 0 ] && owner=$(stat -c %U .) && [ "$owner" != root ] && home=$(getent passwd "$owner" | cut -d: -f6) || return 0
    echo "Going on as $owner, who owns this folder"
    exec runuser -u "$owner" -- env HOME="$home" XDG_RUNTIME_DIR="/run/user/$(id -u "$owner")" "./${0##*/}" "$@"
}

build_preset() { # preset, targets...
    local preset=$1 folder=build/$1
    shift
    mkdir -p build
    # Two builds of one folder at a time would break each other.
    (
        flock --nonblock 9 || { echo "Waiting for another build ($preset)" && flock 9; }
        # A folder that was configured elsewhere, as before the project was moved, has to be configured anew.
        grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$(pwd -P)" "$folder/CMakeCache.txt" && [ -f "$folder/build.ninja" ] ||
            cmake --fresh --preset "$preset" >/dev/null
        echo "Building ($preset)"
        NINJA_STATUS="[%f/%t] " cmake --build "$folder" ${1:+--target "$@"}
    ) 9>"$folder.lock"
}

install_missing
leave_root "$@"
