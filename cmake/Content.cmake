# Makes the sample games, and the content of the server where newcomers find them, into package files beside the programs.
# Like make-assets, the programs that do so are always built for speed.
add_library(content-recipes OBJECT tools/content/Level.cpp tools/content/Music.cpp tools/assets/Image.cpp
    tools/assets/Sound.cpp assets/Scenes.cpp
    tests/support/Content.cpp)
file(GLOB ContentRecipes CONFIGURE_DEPENDS tools/content/*.cpp)
list(FILTER ContentRecipes EXCLUDE REGEX "/(Level|Music).cpp$")
add_executable(make-content ${ContentRecipes})
file(GLOB ServerRecipes CONFIGURE_DEPENDS tools/server/*.cpp)
add_executable(make-server ${ServerRecipes})
foreach(Maker content-recipes make-content make-server)
    target_include_directories(${Maker} PRIVATE tools/content tools/assets assets tests)
    target_compile_options(${Maker} PRIVATE -include ${CMAKE_SOURCE_DIR}/cmake/words.h -O2 -fno-sanitize=all)
    target_link_libraries(${Maker} PRIVATE vantrel-support)
    if(NOT Maker STREQUAL content-recipes)
        target_link_libraries(${Maker} PRIVATE content-recipes)
    endif()
endforeach()

# Makes a package from the texts in a folder. The build repeats this only when one of these texts has changed, or one of the
# further texts that are named, or a recipe or a header that it includes.
function(add_package Target Maker Package Folder)
    file(GLOB_RECURSE Texts CONFIGURE_DEPENDS ${Folder}/* ${ARGN})
    add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/${Package} VERBATIM COMMENT "Making ${Package}"
        DEPENDS $<TARGET_OBJECTS:${Maker}> $<TARGET_OBJECTS:content-recipes> ${Texts}
        COMMAND ${Maker} ${CMAKE_SOURCE_DIR}/${Folder} ${CMAKE_BINARY_DIR}/${Package})
    add_custom_target(${Target} ALL DEPENDS ${CMAKE_BINARY_DIR}/${Package})
endfunction()

add_executable(make-languages tools/make-languages.cpp)
target_link_libraries(make-languages PRIVATE vantrel-support)

add_package(content make-content samples.kvx tests/content/games)
add_package(server-content make-server server.kvx tests/content/server tests/content/games/*.level)
add_package(languages make-languages languages.kvx tests/content/languages texts/*.txt)
add_dependencies(server-content languages)
