# The game for browsers. Its pictures, glyphs and texts come from a build for this machine, which has to be made first.
enable_language(C)
# CMake spoils a dollar in what it tells the linker, so that is told the way from the build's folder.
file(RELATIVE_PATH root ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR})
add_compile_options(--em-config ${root}/cmake/web/emscripten.cfg)
add_link_options(--em-config ${root}/cmake/web/emscripten.cfg)
set(MARIGALE_CONTENT ${PROJECT_SOURCE_DIR}/build/release/content CACHE PATH "The content that the other build has made")

# Headers alone, that are the same on all machines.
file(COPY /usr/include/stb /usr/include/rapidjson DESTINATION ${PROJECT_BINARY_DIR}/include)
include_directories(SYSTEM ${PROJECT_BINARY_DIR}/include cmake/web/include)

add_layer(base FOLDERS src/base)
add_layer(engine FOLDERS src/engine)
add_layer(game FOLDERS ${game})

add_library(library OBJECT cmake/web/library.c)
target_include_directories(library PRIVATE /usr/share/emscripten/system/lib/libc/musl/src/crypt)
target_compile_options(library PRIVATE -w)

# All that a web server has to hand out.
set(page ${PROJECT_BINARY_DIR}/page)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${page})
add_program(marigale LAYER game SOURCES src/app/*.cpp src/app/browser/*.cpp)
target_link_libraries(marigale PRIVATE library openal)
target_link_options(marigale PRIVATE -sENVIRONMENT=web -sALLOW_MEMORY_GROWTH=1 -sINITIAL_MEMORY=64MB
  -sMAX_WEBGL_VERSION=2 -sFORCE_FILESYSTEM=1 -sDYNAMIC_EXECUTION=0 --emit-symbol-map --preload-file=start@/content)

if(OLD_EMSCRIPTEN)
  include(cmake/web/debian12/library.cmake)
endif()

file(GLOB_RECURSE contents CONFIGURE_DEPENDS ${MARIGALE_CONTENT}/*)
add_custom_command(OUTPUT ${page}/later.js
  COMMAND ${CMAKE_COMMAND} -D FROM=${MARIGALE_CONTENT} -D START=${PROJECT_BINARY_DIR}/start -D LATER=${page}/content
    -D LIST=${page}/later.js -P ${CMAKE_CURRENT_LIST_DIR}/split_content.cmake
  DEPENDS ${contents} ${CMAKE_CURRENT_LIST_DIR}/split_content.cmake
  COMMENT "Parting the content" VERBATIM)
add_custom_target(split DEPENDS ${page}/later.js)
add_dependencies(marigale split)
set_property(TARGET marigale APPEND PROPERTY LINK_DEPENDS ${page}/later.js)

# As it travels. The names of its functions stay here, for those who read error reports.
find_program(NODE NAMES node nodejs REQUIRED)  # the compiler needs it, too
add_custom_command(TARGET marigale POST_BUILD
  COMMAND ${CMAKE_COMMAND} -E rename marigale.js.symbols ../functions.txt
  COMMAND ${NODE} ${CMAKE_CURRENT_LIST_DIR}/pack.js .
  WORKING_DIRECTORY ${page} COMMENT "Packing the program" VERBATIM)

# What the page calls, and what it gives.
file(GLOB_RECURSE scripts RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS src/*.js)
list(FILTER scripts EXCLUDE REGEX "/page\\.js$")  # that one is the page's own
set(called _main _malloc _free _pageFind _pageGivesWay)
foreach(script ${scripts})
  target_link_options(marigale PRIVATE --js-library=${root}/${script})
  set_property(TARGET marigale APPEND PROPERTY LINK_DEPENDS ${PROJECT_SOURCE_DIR}/${script})
  file(STRINGS ${script} lines REGEX "[^a-zA-Z]_(http|socket|page)[A-Z]")
  string(REGEX MATCHALL "_(http|socket|page)[A-Z][a-zA-Z]*" names "${lines}")
  list(APPEND called ${names})
endforeach()
list(REMOVE_DUPLICATES called)
list(JOIN called , called)
target_link_options(marigale PRIVATE -sEXPORTED_FUNCTIONS=${called})

# The logo is part of the page, so that it shows at once.
file(READ content/art/ui/logo.svg LOGO)
configure_file(src/app/browser/index.html ${page}/index.html @ONLY)
configure_file(src/app/browser/page.js ${page}/page.js COPYONLY)
configure_file(content/art/app/icon.svg ${page}/icon.svg COPYONLY)
foreach(side 180 192 512)  # for home screens
  execute_process(COMMAND rsvg-convert -w ${side} -o ${page}/icon-${side}.png content/art/app/icon.svg
    WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} COMMAND_ERROR_IS_FATAL ANY)
endforeach()
configure_file(src/app/browser/marigale.webmanifest ${page}/marigale.webmanifest COPYONLY)
configure_file(/usr/share/nodejs/pako/dist/pako.min.js ${page}/pako.min.js COPYONLY)
