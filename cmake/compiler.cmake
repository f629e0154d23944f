# How everything is compiled and linked.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Debug)
endif()

# Includes read from the root of the sources: "base/value/value.hpp", "server/tables.hpp".
include_directories(src .)
if(NOT EMSCRIPTEN)
  add_compile_options(-pthread)
endif()
add_compile_options(-Wall -Wextra -Wshadow -Wnon-virtual-dtor -Werror)
# The standard library's own stable_sort calls what it has deprecated, and clang blames the caller.
add_compile_options(-Wno-deprecated-declarations)

if(MARIGALE_SANITIZE)
  set(sanitizers -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_compile_options(${sanitizers} -fsanitize=fuzzer-no-link
    -fsanitize-coverage-allowlist=${PROJECT_SOURCE_DIR}/cmake/fuzzed.txt)
  add_link_options(${sanitizers})
endif()

# The socket library's templates would take minutes if they, too, were optimized and watched for everything.
set_source_files_properties(src/engine/net/native/websocket.cpp server/http/listener.cpp PROPERTIES
  COMPILE_OPTIONS "-O0;-g0;-fno-sanitize=all;-Wno-unused-command-line-argument"
  SKIP_PRECOMPILE_HEADERS ON)

# ccache keeps files with precompiled headers only when told that their time stamps don't matter. Emscripten calls it
# by itself: see web/emscripten.cfg.
find_program(CCACHE ccache)
if(CCACHE AND NOT CMAKE_CXX_COMPILER_LAUNCHER)
  add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
  if(NOT EMSCRIPTEN)
    set(CMAKE_CXX_COMPILER_LAUNCHER
        env CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  endif()
endif()

find_program(MOLD mold)
find_program(LLD ld.lld)
if(EMSCRIPTEN)
  # has its own
elseif(MOLD)
  add_link_options(-fuse-ld=mold)
elseif(LLD)
  add_link_options(-fuse-ld=lld)
endif()
