# The precompiled header holds the standard library alone, so it depends on no folder and all checkouts share it (and
# with it ccache's results). It lies outside the build folders. Its name is a hash of all that it is made from: the compiler,
# the flags, the header, and the system's headers, which updates change. It is built under a lock and renamed into place.
string(TOUPPER "${CMAKE_BUILD_TYPE}" Type)
separate_arguments(Flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${Type}} -std=c++23")
execute_process(COMMAND ${CMAKE_CXX_COMPILER} --version OUTPUT_VARIABLE Version)
file(READ ${CMAKE_CURRENT_LIST_DIR}/words.h Words)
execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${Flags} -M -x c++-header ${CMAKE_CURRENT_LIST_DIR}/words.h
    OUTPUT_VARIABLE Rule COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "/usr/(include|lib)/[^ \n]+" SystemHeaders "${Rule}")
foreach(File ${SystemHeaders})
    file(SHA1 ${File} Hash)
    string(APPEND Hashes ${Hash})
endforeach()
string(SHA1 Key "${Version} ${Flags} ${Words} ${Hashes}")

set(Folder $ENV{XDG_CACHE_HOME})
if(NOT Folder)
    set(Folder $ENV{HOME}/.cache)
endif()
set(Folder ${Folder}/vantrel/pch)
set(Header ${Folder}/${Key}.h)
set(Precompiled ${Folder}/${Key}.pch)
file(MAKE_DIRECTORY ${Folder})
file(LOCK ${Folder}/lock GUARD FILE TIMEOUT 120)
if(NOT EXISTS ${Precompiled})
    message(STATUS "Precompiling the standard library's headers")
    file(WRITE ${Header} "${Words}")
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} ${Flags} -Xclang -fno-pch-timestamp -x c++-header ${Header}
        -o ${Precompiled}.new COMMAND_ERROR_IS_FATAL ANY)
    file(RENAME ${Precompiled}.new ${Precompiled})
endif()
# If the cache folder is emptied or packages are updated, the next build looks for the header again.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${Precompiled} /var/lib/dpkg/status)
add_compile_options(-Xclang -fno-pch-timestamp -include-pch ${Precompiled})
