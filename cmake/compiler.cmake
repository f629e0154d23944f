# How everything is compiled and linked.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR})
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Debug)
endif()

# Includes read from the root of the sources: "base/value/value.hpp", "server/commands/command.hpp".
include_directories(src .)
if(NOT EMSCRIPTEN)
  add_compile_options(-pthread)
endif()
add_compile_options(-Wall -Wextra -Wshadow -Wnon-virtual-dtor -Werror)
# The standard library's own stable_sort calls what it has deprecated, and clang blames the caller.
add_compile_options(-Wno-deprecated-declarations)

if(MARIGALE_SANITIZE)
  # Undefined behaviour traps where it happens, and the address sanitizer prints the way there: the texts that would name
  # each fault are a quarter of the programs, and every test would have to load them and look through them for leaks.
  set(sanitizers -fsanitize=address,undefined -fsanitize-trap=undefined -fno-sanitize-trap=vptr -fsanitize=vptr
    -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  # Each test is a process: at a fixed address, none of them has to correct the sanitizers' millions of pointers first.
  # The packaged test library knows no char8_t, which its headers would print.
  add_compile_options(${sanitizers} -fno-pie -fno-char8_t -fsanitize=fuzzer-no-link
    -fsanitize-coverage-allowlist=${PROJECT_SOURCE_DIR}/cmake/fuzzed.txt)
  add_link_options(${sanitizers} -no-pie)
  add_library(sanitizers OBJECT cmake/sanitizers.cpp)
endif()

# Without optimization the sanitizer build takes half the time. Only where all tests spend theirs is it worth the wait,
# and there without a check that costs much and finds what the address sanitizer finds too.
function(optimize_lower_floors target layer)
  if(MARIGALE_SANITIZE AND layer MATCHES "^(base|engine)$")
    target_compile_options(${target} PRIVATE -O1 -fno-sanitize=object-size)
  endif()
endfunction()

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

# What Ninja stumbles over in the lists of headers that compilers write.
if(PROJECT_SOURCE_DIR MATCHES "['&^`]")
  set(CMAKE_C_COMPILER_LAUNCHER ${PROJECT_SOURCE_DIR}/cmake/readable-headers)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_C_COMPILER_LAUNCHER} ${CMAKE_CXX_COMPILER_LAUNCHER})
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

# Configures anew after each change of Debian's packages.
if(EXISTS /var/lib/dpkg/status)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS /var/lib/dpkg/status)
endif()
execute_process(COMMAND ${PROJECT_SOURCE_DIR}/cmake/drop-outdated WORKING_DIRECTORY ${PROJECT_BINARY_DIR})
