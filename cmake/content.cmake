# Fills the build's content/ with what the game reads: packed pictures, glyph fields, sounds, templates, texts.
# Only what changed is made again; the tools do their work on all processors at once.

set(CONTENT_SOURCE ${PROJECT_SOURCE_DIR}/content)
set(CONTENT_OUTPUT ${PROJECT_BINARY_DIR}/content)
set(CONTENT_WORK ${PROJECT_BINARY_DIR}/content-work)
set(MARIGALE_FONTS /usr/share/fonts CACHE PATH "Where the typefaces of content/fonts/faces.txt are")

find_program(RSVG_CONVERT rsvg-convert REQUIRED)  # the atlas tool calls it by name

# Always optimized and without sanitizers: nobody wants to wait for pictures.
function(add_content_tool name)
  file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tools/${name}/*.cpp)
  add_executable(${name} ${sources} ${ARGN})
  set_target_properties(${name} PROPERTIES
    COMPILE_OPTIONS "-O2;-pthread;-Wall;-Wextra;-Wshadow;-Werror" LINK_OPTIONS "-pthread")
endfunction()

set(assets ${PROJECT_SOURCE_DIR}/src/engine/assets)
add_content_tool(atlas ${assets}/pixel_file.cpp ${assets}/truetype.cpp)
add_content_tool(pattern ${PROJECT_SOURCE_DIR}/tools/atlas/stb.cpp ${assets}/pixel_file.cpp)
add_content_tool(glyphs ${assets}/pixel_file.cpp ${assets}/truetype.cpp ${assets}/glyph_field.cpp)

file(GLOB_RECURSE art CONFIGURE_DEPENDS ${CONTENT_SOURCE}/art/*)
add_custom_command(
  OUTPUT ${CONTENT_OUTPUT}/art/atlas.json
  COMMAND atlas ${CONTENT_SOURCE}/art ${CONTENT_OUTPUT} ${CONTENT_WORK}/pictures
  DEPENDS atlas ${art}
  COMMENT "Packing pictures" VERBATIM)

add_custom_command(
  OUTPUT ${CONTENT_OUTPUT}/fonts/glyphs.json
  COMMAND glyphs ${CONTENT_SOURCE}/fonts/faces.txt ${MARIGALE_FONTS} ${CONTENT_OUTPUT}
  DEPENDS glyphs ${CONTENT_SOURCE}/fonts/faces.txt
  COMMENT "Baking glyphs" VERBATIM)

# Each folder of packs/ becomes an archive, which the server hands out: its art packed as the game's own is, the rest as it is.
file(GLOB packs LIST_DIRECTORIES true RELATIVE ${CONTENT_SOURCE}/packs CONFIGURE_DEPENDS ${CONTENT_SOURCE}/packs/*)
list(REMOVE_ITEM packs README.md)
set(archives "")
foreach(name ${packs})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS ${CONTENT_SOURCE}/packs/${name}/*)
  file(CONFIGURE OUTPUT ${CONTENT_WORK}/packs/${name}.files CONTENT "${files}")  # changes when a file is taken out
  list(APPEND archives ${PROJECT_BINARY_DIR}/packs/${name}.pack)
  add_custom_command(
    OUTPUT ${PROJECT_BINARY_DIR}/packs/${name}.pack
    COMMAND ${CMAKE_COMMAND} -D SOURCE=${CONTENT_SOURCE}/packs/${name} -D WORK=${CONTENT_WORK}/packs/${name}
      -D ARCHIVE=${PROJECT_BINARY_DIR}/packs/${name}.pack -D ATLAS=$<TARGET_FILE:atlas> -D PACK=$<TARGET_FILE:pack>
      -P ${CMAKE_CURRENT_LIST_DIR}/make_pack.cmake
    DEPENDS atlas ${files} ${CONTENT_WORK}/packs/${name}.files ${CMAKE_CURRENT_LIST_DIR}/make_pack.cmake
      ${PROJECT_SOURCE_DIR}/src/engine/packs/archive.cpp
    COMMENT "Making the pack ${name}" VERBATIM)
endforeach()

# The pictures that the server hands out for players without a photo.
file(GLOB portraits CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/server/pictures/*.svg)
foreach(source ${portraits})
  cmake_path(GET source STEM name)
  set(picture ${PROJECT_BINARY_DIR}/packs/clients/art/${name}.png)
  list(APPEND archives ${picture})
  add_custom_command(OUTPUT ${picture} COMMAND ${RSVG_CONVERT} -w 200 -h 200 -o ${picture} ${source} DEPENDS ${source}
    COMMENT "Drawing ${name}" VERBATIM)
endforeach()

file(GLOB patterns CONFIGURE_DEPENDS ${CONTENT_SOURCE}/patterns/*.png)
foreach(source ${patterns})
  cmake_path(GET source STEM name)
  set(page ${CONTENT_OUTPUT}/patterns/${name}.pix)
  list(APPEND archives ${page})
  add_custom_command(OUTPUT ${page} COMMAND pattern ${source} ${page} DEPENDS pattern ${source}
    COMMENT "Packing the pattern ${name}" VERBATIM)
endforeach()

# Everything else is read as it is.
file(GLOB_RECURSE plain RELATIVE ${CONTENT_SOURCE} CONFIGURE_DEPENDS ${CONTENT_SOURCE}/*)
list(FILTER plain EXCLUDE REGEX "^(art|fonts|packs|patterns)/")
list(TRANSFORM plain PREPEND ${CONTENT_SOURCE}/)
add_custom_command(
  OUTPUT ${CONTENT_WORK}/copied
  COMMAND ${CMAKE_COMMAND} -D SOURCE=${CONTENT_SOURCE} -D OUTPUT=${CONTENT_OUTPUT} -P ${CMAKE_CURRENT_LIST_DIR}/copy_content.cmake
  COMMAND ${CMAKE_COMMAND} -E touch ${CONTENT_WORK}/copied
  DEPENDS ${plain} ${CMAKE_CURRENT_LIST_DIR}/copy_content.cmake
  COMMENT "Copying content" VERBATIM)

add_custom_target(content ALL DEPENDS ${CONTENT_OUTPUT}/art/atlas.json ${CONTENT_OUTPUT}/fonts/glyphs.json ${CONTENT_WORK}/copied
  ${archives})

# All pictures with their names, to look at.
add_custom_target(sheet
  COMMAND atlas ${CONTENT_SOURCE}/art ${CONTENT_OUTPUT} ${CONTENT_WORK}/pictures
    ${PROJECT_BINARY_DIR}/sheet.png ${MARIGALE_FONTS}/truetype/dejavu/DejaVuSans.ttf VERBATIM)
add_dependencies(sheet content)
