# The practice cartridges: every build runs `make_practice`, which writes them to <build>/practice/.
file(GLOB sources CONFIGURE_DEPENDS practice/*.cpp practice/art/*.cpp practice/sound/*.cpp practice/gen1/*.cpp practice/gen3/*.cpp practice/gen2/*.cpp practice/words/*.cpp)
list(FILTER sources EXCLUDE REGEX "(make|draw)_practice\\.cpp$")
together(files practice ${CMAKE_SOURCE_DIR} "${sources}")
add_library(practice STATIC ${files})
target_include_directories(practice PUBLIC ${CMAKE_SOURCE_DIR})
target_link_libraries(practice PUBLIC import sound)  # a room after `import`; only its assembler is needed
target_precompile_headers(practice REUSE_FROM base)

add_executable(make_practice practice/make_practice.cpp)
target_link_libraries(make_practice PRIVATE practice)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/practice/made
  COMMAND make_practice ${CMAKE_BINARY_DIR}/practice
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/practice/made
  DEPENDS make_practice)
add_custom_target(practice_cartridges ALL DEPENDS ${CMAKE_BINARY_DIR}/practice/made)

# Draws the practice editions' maps and sheets as pictures; built only on demand: cmake --build … --target draw_practice
add_executable(draw_practice EXCLUDE_FROM_ALL practice/draw_practice.cpp)
target_link_libraries(draw_practice PRIVATE practice render)

if(TARGET test_import)
  target_link_libraries(test_import PRIVATE practice)
endif()
