# Layers are object libraries: a static one drops the classes that only register themselves.

# add_layer(NAME FOLDERS … [NEEDS …]): all sources below the folders, without any main.cpp. It uses the layers added
# before it. One without sources yet only passes on what it needs.
function(add_layer name)
  cmake_parse_arguments(layer "" "" "FOLDERS;NEEDS" ${ARGN})
  list(TRANSFORM layer_FOLDERS APPEND /*.cpp OUTPUT_VARIABLE patterns)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${patterns})
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")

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
  use_standard_headers(${name})
endfunction()

# All targets share the lowest layer's precompiled header: the standard ones that nearly every file includes.
function(use_standard_headers target)
  if(target STREQUAL base)
    target_precompile_headers(base PRIVATE
      <algorithm> <functional> <memory> <string> <string_view> <unordered_map> <vector>)
  else()
    target_precompile_headers(${target} REUSE_FROM base)
  endif()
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
  use_standard_headers(${name})
endfunction()

# Objects of a library reach only those programs that name it, so each names all layers.
function(link_layer target top)
  get_property(layers GLOBAL PROPERTY LAYERS)
  foreach(layer ${layers})
    target_link_libraries(${target} PRIVATE ${layer})
    if(layer STREQUAL top)
      break()
    endif()
  endforeach()
  if(MARIGALE_SANITIZE OR MARIGALE_FUZZ)
    target_sources(${target} PRIVATE ${PROJECT_SOURCE_DIR}/cmake/sanitizers.cpp)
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
