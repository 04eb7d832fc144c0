# The texts are compiled in: a small program turns texts/ into headers (I18n/Routes.h, ...) and one table. It does not touch
# files whose content stays the same, so a change of a text's words rebuilds only the table.
add_executable(compile-texts tools/compile-texts.cpp)
file(GLOB TextFiles CONFIGURE_DEPENDS texts/*.txt)
set(TextFolder ${CMAKE_BINARY_DIR}/generated/I18n)
file(MAKE_DIRECTORY ${TextFolder})
set(TextSources ${TextFolder}/Catalogue.cpp)
foreach(File ${TextFiles})
    cmake_path(GET File STEM Name)
    list(APPEND TextSources ${TextFolder}/${Name}.h)
endforeach()
add_custom_command(OUTPUT ${TextSources} COMMAND compile-texts ${TextFolder} ${TextFiles} DEPENDS compile-texts ${TextFiles} VERBATIM)
