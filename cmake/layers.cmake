# Layers are object libraries: a static one drops the classes that only register themselves.

# add_layer(NAME FOLDERS … [NEEDS …]): all sources below the folders, without any main.cpp. It uses the layers added
# before it. One without sources yet only passes on what it needs.
function(add_layer name)
  cmake_parse_arguments(layer "" "" "FOLDERS;NEEDS" ${ARGN})
  list(TRANSFORM layer_FOLDERS APPEND /*.cpp OUTPUT_VARIABLE patterns)
  file(GLOB_RECURSE sources RELATIVE ${PROJECT_SOURCE_DIR} CONFIGURE_DEPENDS ${patterns})
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  # Backends: those of phones and desktops lie in folders `native`, a browser's in `browser`.
  if(EMSCRIPTEN)
    list(FILTER sources EXCLUDE REGEX "/native/")
  else()
    list(FILTER sources EXCLUDE REGEX "/browser/")
  endif()
  list(TRANSFORM sources PREPEND ${PROJECT_SOURCE_DIR}/)

  get_property(below GLOBAL PROPERTY LAYERS)
  set_property(GLOBAL APPEND PROPERTY LAYERS ${name})
  set_property(GLOBAL PROPERTY FOLDERS_OF_${name} ${layer_FOLDERS})
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${below} ${layer_NEEDS})
    return()
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC ${below} ${layer_NEEDS})
  if(name STREQUAL server)
    target_precompile_headers(server REUSE_FROM game)
  else()
    precompile_headers(${name} ${name})
  endif()
  optimize_lower_floors(${name} ${name})
  compile_by_folder(${name})
endfunction()

# precompile_headers(TARGET LAYER [HEADER…]): what most files of that layer include, and the headers beside it.
#
# ./check builds all from nothing, so there more is precompiled than would suit daily work, and the headers' inline
# functions are compiled once, into an object of their own, instead of with each folder that calls them.
function(precompile_headers target layer)
  set(common cmake/common/${layer}.hpp)
  if(MARIGALE_SANITIZE AND layer STREQUAL "game")
    set(common cmake/common/all_game.hpp)
  endif()
  target_precompile_headers(${target} PRIVATE ${common} ${ARGN})
  if(NOT MARIGALE_SANITIZE)
    return()
  endif()

  set(headers ${PROJECT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.pch)
  set(object ${PROJECT_BINARY_DIR}/${target}_headers.o)
  target_compile_options(${target} PRIVATE "SHELL:-Xclang -fmodules-codegen")
  separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_DEBUG}")
  add_custom_command(OUTPUT ${object} DEPENDS ${headers} COMMAND_EXPAND_LISTS VERBATIM
    COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${CMAKE_CXX20_STANDARD_COMPILE_OPTION}
      "$<FILTER:$<TARGET_PROPERTY:${target},COMPILE_OPTIONS>,EXCLUDE,^SHELL:>"
      -Wno-unused-command-line-argument -c ${headers} -o ${object}
    COMMENT "Compiling the common headers of ${target}")
  add_custom_target(${target}_headers DEPENDS ${object})
  set_property(GLOBAL PROPERTY HEADERS_OF_${target} ${object})
endfunction()

# Whatever is compiled with the precompiled headers of another target is linked with their object.
function(link_headers target other)
  get_property(object GLOBAL PROPERTY HEADERS_OF_${other})
  target_link_libraries(${target} PRIVATE ${object})
endfunction()

# The files of one folder are compiled as one, so the names in their anonymous namespaces must differ. Of many files
# each ten are one, or the last core would still work on them when all others have finished.
function(compile_by_folder target)
  set_target_properties(${target} PROPERTIES UNITY_BUILD ${MARIGALE_BY_FOLDER} UNITY_BUILD_MODE GROUP)
  get_target_property(sources ${target} SOURCES)
  foreach(source ${sources})
    cmake_path(GET source PARENT_PATH folder)
    cmake_path(RELATIVE_PATH folder BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
    string(MAKE_C_IDENTIFIER ${folder} folder)
    list(APPEND files_of_${folder} ${source})
    list(LENGTH files_of_${folder} number)
    math(EXPR part "(${number} - 1) / 10")
    if(part GREATER 0)
      string(APPEND folder _${part})
    endif()
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder})
  endforeach()
endfunction()

# add_program(NAME [LAYER NAME] SOURCES PATTERN…): a program with a layer and all below it. Without LAYER it gets the
# highest whose headers its folder includes, so that a small tool does not wait for the whole game. Nothing happens
# while it has no sources.
function(add_program name)
  cmake_parse_arguments(program "" "LAYER" "SOURCES" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS ${program_SOURCES})
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  if(NOT program_LAYER)
    find_layer(program_LAYER ${sources})
  endif()
  link_layer(${name} ${program_LAYER})
  string(REPLACE server game common ${program_LAYER})
  target_precompile_headers(${name} REUSE_FROM ${common})
  optimize_lower_floors(${name} ${common})
endfunction()

# Objects of a library reach only those programs that name it, so each names all layers.
function(link_layer target top)
  get_property(layers GLOBAL PROPERTY LAYERS)
  foreach(layer ${layers})
    target_link_libraries(${target} PRIVATE ${layer})
    link_headers(${target} ${layer})
    if(layer STREQUAL top)
      break()
    endif()
  endforeach()
  if(MARIGALE_SANITIZE)
    target_link_libraries(${target} PRIVATE sanitizers)
  endif()
endfunction()

# The highest layer whose headers the sources, or the headers beside them, include.
function(find_layer result)
  set(highest base)
  set(files ${ARGN})
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    file(GLOB headers CONFIGURE_DEPENDS ${folder}/*.hpp)
    list(APPEND files ${headers})
  endforeach()
  list(REMOVE_DUPLICATES files)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})

  set(includes "")
  foreach(file ${files})
    file(STRINGS ${file} lines REGEX "^ *#include \"")
    string(APPEND includes "${lines}")
  endforeach()
  get_property(layers GLOBAL PROPERTY LAYERS)
  foreach(layer ${layers})
    get_property(folders GLOBAL PROPERTY FOLDERS_OF_${layer})
    foreach(folder ${folders})
      string(REGEX REPLACE "^src/" "" folder ${folder})
      if(includes MATCHES "\"${folder}/")
        set(highest ${layer})
      endif()
    endforeach()
  endforeach()
  set(${result} ${highest} PARENT_SCOPE)
endfunction()

# Every build checks anew that files include only what their folder may use.
function(check_includes)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS src/*.?pp server/*.?pp)
  set(script ${PROJECT_SOURCE_DIR}/cmake/check-includes)
  set(stamp ${PROJECT_BINARY_DIR}/includes-checked)
  add_custom_command(OUTPUT ${stamp} DEPENDS ${files} ${script}
    COMMAND ${script} COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} COMMENT "Checking that folders include only what they may" VERBATIM)
  add_custom_target(includes ALL DEPENDS ${stamp})
endfunction()
