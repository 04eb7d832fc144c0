# ccache serves all build folders, also those of other checkouts: it hashes paths relative to the project's folder.
find_program(Ccache ccache REQUIRED)
set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
    CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_SLOPPINESS=pch_defines,time_macros ${Ccache})
