#!/usr/bin/env bash
# Whether a part of the house calls what only a later one defines, which no include shows. Takes the parts' libraries in the
# folder where it runs, from the ground up.
nm -gA "$@" | awk '
    NF < 3 {next}
    {split($1, place, ":"); part = place[1]; kind = $(NF - 1)}
    !(part in floor) {floor[part] = ++floors}
    kind == "U" {wanted[part " " $NF]}
    kind ~ /[A-TV-Z]/ && !($NF in home) {home[$NF] = part}
    END {
        for (pair in wanted) {
            split(pair, want, " ")
            if (floor[home[want[2]]] <= floor[want[1]]) continue
            print want[1], "needs", want[2], "of", home[want[2]]
            isWrong = 1
        }
        exit isWrong
    }'
