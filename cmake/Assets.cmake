# When a recipe changes, the small program make-assets makes the packaged pictures and sounds anew. They lie in the folder
# assets/ beside the programs, which look for them there. make-assets is always built for speed, so this file comes before
# the other programs' options.
pkg_check_modules(Drawing REQUIRED IMPORTED_TARGET pangocairo)
file(GLOB Recipes CONFIGURE_DEPENDS assets/*.cpp tools/assets/*.cpp)
add_executable(make-assets ${Recipes} platform/process/Process.cpp platform/base/Error.cpp)
target_include_directories(make-assets PRIVATE assets tools/assets platform)
target_compile_options(make-assets PRIVATE -include ${CMAKE_SOURCE_DIR}/cmake/words.h -O2 -fno-sanitize=all)
target_link_options(make-assets PRIVATE -fno-sanitize=all)
target_link_libraries(make-assets PRIVATE PkgConfig::Drawing)

set(Made ${CMAKE_BINARY_DIR}/assets.made)
add_custom_command(OUTPUT ${Made} DEPENDS make-assets VERBATIM COMMENT "Drawing pictures and playing sounds"
    COMMAND make-assets ${CMAKE_BINARY_DIR}/assets COMMAND ${CMAKE_COMMAND} -E touch ${Made})
add_custom_target(assets ALL DEPENDS ${Made})
