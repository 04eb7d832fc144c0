# The sample game is made from texts, pictures and sounds into a package file beside the programs. Like the assets, it is
# made by a program that is always built for speed.
file(GLOB ContentRecipes CONFIGURE_DEPENDS tools/content/*.cpp)
add_executable(make-content ${ContentRecipes} tools/assets/Image.cpp tools/assets/Sound.cpp assets/Scenes.cpp)
target_include_directories(make-content PRIVATE tools/content tools/assets assets)
target_compile_options(make-content PRIVATE -include ${CMAKE_SOURCE_DIR}/cmake/words.h -O2 -fno-sanitize=all)
target_link_libraries(make-content PRIVATE vantrel-support)

file(GLOB ContentTexts CONFIGURE_DEPENDS tests/content/*)
set(Samples ${CMAKE_BINARY_DIR}/samples.kvx)
add_custom_command(OUTPUT ${Samples} DEPENDS make-content ${ContentTexts} VERBATIM COMMENT "Making the sample game"
    COMMAND make-content ${CMAKE_SOURCE_DIR}/tests/content ${Samples})
add_custom_target(content ALL DEPENDS ${Samples})
