#!/usr/bin/env bash
# Fails if a library uses a symbol that only a higher layer defines, which no include shows. Takes the files of the libraries
# in the current folder, from the lowest layer up.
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
