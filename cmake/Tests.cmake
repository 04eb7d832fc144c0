# One program holds all tests; CTest runs each test in a process of its own, so that none sees what another left behind.
enable_testing()
find_package(GTest REQUIRED)
include(GoogleTest)
file(GLOB_RECURSE SupportSources CONFIGURE_DEPENDS tests/support/*.cpp)
add_library(vantrel-support STATIC ${SupportSources})
target_include_directories(vantrel-support PUBLIC tests)
target_link_libraries(vantrel-support PUBLIC vantrel-library)

file(GLOB_RECURSE TestSources CONFIGURE_DEPENDS tests/*.cpp)
list(FILTER TestSources EXCLUDE REGEX "/tests/(fuzz|refused|support)/")
add_executable(vantrel-tests ${TestSources})
target_link_libraries(vantrel-tests PRIVATE gallery-pages GTest::gmock GTest::gtest_main)
add_dependencies(vantrel-tests server-content content-server)
gtest_discover_tests(vantrel-tests DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)

# What must not compile: the compiler itself compares its errors with those that the file expects.
add_test(NAME refused COMMAND_EXPAND_LISTS COMMAND ${CMAKE_CXX_COMPILER} ${Flags} -Xclang -fno-pch-timestamp -include-pch ${Precompiled}
    "-I$<JOIN:$<TARGET_PROPERTY:screens,INTERFACE_INCLUDE_DIRECTORIES>,;-I>" -Wno-unused -fsyntax-only
    -Xclang -verify -Xclang -verify-ignore-unexpected=note ${CMAKE_SOURCE_DIR}/tests/refused/Slips.cpp)

# Checks that each part of the program calls only functions that are defined in it or in a part below it.
set(Parts ${Below})
list(FILTER Parts EXCLUDE REGEX ::)
list(TRANSFORM Parts REPLACE .+ "$<TARGET_FILE_NAME:\\0>")
add_test(NAME floors COMMAND ${CMAKE_SOURCE_DIR}/tests/floors.sh ${Parts} WORKING_DIRECTORY ${CMAKE_BINARY_DIR})

# Each file in tests/fuzz/ is a program of its own that feeds a reader with random data (LLVMFuzzerTestOneInput). Here it
# runs for a moment; to search for longer: build/sanitize/fuzz-NAME -max_total_time=3600
if(CMAKE_BUILD_TYPE STREQUAL "Sanitize")
    file(GLOB FuzzSources CONFIGURE_DEPENDS tests/fuzz/*.cpp)
    foreach(File ${FuzzSources})
        cmake_path(GET File STEM Name)
        add_executable(fuzz-${Name} ${File})
        target_link_libraries(fuzz-${Name} PRIVATE vantrel-support)
        target_link_options(fuzz-${Name} PRIVATE -fsanitize=fuzzer)
        add_test(NAME fuzz-${Name} COMMAND fuzz-${Name} -max_total_time=3 -timeout=20 -verbosity=0 -print_final_stats=1)
    endforeach()
else()
    # Debian's RapidJSON assigns to a constant in an operator that nobody calls. The compiler rejects it, so it is deleted.
    find_file(RapidJson rapidjson/document.h REQUIRED)
    file(READ ${RapidJson} Text)
    string(REPLACE "{ s = rhs.s; length = rhs.length; }" "= delete;" Text "${Text}")
    string(REPLACE "#include \"" "#include \"rapidjson/" Text "${Text}")
    file(CONFIGURE OUTPUT generated/rapidjson/document.h CONTENT "#pragma clang system_header\n${Text}" @ONLY)

    file(GLOB_RECURSE BenchmarkSources CONFIGURE_DEPENDS benchmarks/*.cpp)
    add_executable(vantrel-benchmarks ${BenchmarkSources})
    target_include_directories(vantrel-benchmarks PRIVATE benchmarks)
    target_link_libraries(vantrel-benchmarks PRIVATE vantrel-support)
    add_dependencies(vantrel-benchmarks content)  # some play the sample games
endif()
