# The sample game is made from texts, pictures and sounds into a package file beside the programs. Like the assets, it is
# made by a program that is always built for speed; it is made anew when a recipe changes, or a header that one reads.
file(GLOB ContentRecipes CONFIGURE_DEPENDS tools/content/*.cpp)
add_executable(make-content ${ContentRecipes} tools/assets/Image.cpp tools/assets/Sound.cpp assets/Scenes.cpp
    tests/support/Content.cpp)
target_include_directories(make-content PRIVATE tools/content tools/assets assets tests)
target_compile_options(make-content PRIVATE -include ${CMAKE_SOURCE_DIR}/cmake/words.h -O2 -fno-sanitize=all)
target_link_libraries(make-content PRIVATE platform script)

file(GLOB ContentTexts CONFIGURE_DEPENDS tests/content/*)
set(Samples ${CMAKE_BINARY_DIR}/samples.kvx)
add_custom_command(OUTPUT ${Samples} DEPENDS $<TARGET_OBJECTS:make-content> ${ContentTexts} VERBATIM
    COMMENT "Making the sample game"
    COMMAND make-content ${CMAKE_SOURCE_DIR}/tests/content ${Samples})
add_custom_target(content ALL DEPENDS ${Samples})
