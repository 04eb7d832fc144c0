# Shared by ./run, ./test and ./bench: installs what is missing and builds a preset. Source it from the project's folder.

install_missing() {
    local wanted installed missing
    wanted=$(grep -v '^#' tools/packages.txt | tr ' ' '\n' | sort -u | sed '/^$/d')
    installed=$(dpkg-query -W -f '${Package} ${db:Status-Status}\n' $wanted 2>/dev/null | awk '$2 == "installed" {print $1}' | sort -u || true)
    missing=$(comm -23 <(echo "$wanted") <(echo "$installed"))
    [ -z "$missing" ] && return
    echo "Installing $(echo "$missing" | wc -l) packages:" $missing
    local root=""
    [ "$(id -u)" = 0 ] || root=sudo
    $root apt-get update -qq
    $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null
}

build_preset() { # preset, targets...
    local preset=$1
    shift
    [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset" >/dev/null
    echo "Building ($preset)"
    NINJA_STATUS="[%f/%t] " cmake --build "build/$preset" ${1:+--target "$@"}
}
