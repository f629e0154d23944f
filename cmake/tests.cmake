# One test program for each layer, made of the folders in tests/ that mirror the layer's. CTest knows every single test
# and runs each in a process of its own, from the root of the sources.

enable_testing()
include(GoogleTest)
find_package(GTest REQUIRED)

get_property(layers GLOBAL PROPERTY LAYERS)
foreach(layer ${layers})
  get_property(folders GLOBAL PROPERTY FOLDERS_OF_${layer})
  list(TRANSFORM folders REPLACE "^src/" "")
  list(TRANSFORM folders REPLACE "(.+)" "tests/\\1/*.cpp")
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folders})
  if(NOT sources)
    continue()
  endif()

  if(NOT layer STREQUAL base)
    file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)  # what tests with a scene share
  endif()
  add_executable(${layer}_tests ${sources} ${support})
  link_layer(${layer}_tests ${layer})
  target_link_libraries(${layer}_tests PRIVATE GTest::gmock_main)
  if(first)
    target_precompile_headers(${layer}_tests REUSE_FROM ${first})
  else()
    set(first ${layer}_tests)
    target_precompile_headers(${first} PRIVATE <gmock/gmock.h> <gtest/gtest.h>)
  endif()
  gtest_discover_tests(${layer}_tests DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
    WORKING_DIRECTORY ${PROJECT_SOURCE_DIR}
    PROPERTIES TIMEOUT 120 ENVIRONMENT SDL_VIDEODRIVER=offscreen ENVIRONMENT_MODIFICATION ALSOFT_DRIVERS=set:null)
endforeach()

add_test(NAME texts COMMAND ${PROJECT_SOURCE_DIR}/tools/texts/check.py)

# Fuzz targets are compiled here too, so that a mistake in one shows in every build. ./check makes the real ones with
# another compiler, in a folder of their own, and names it here.
file(GLOB fuzz_sources CONFIGURE_DEPENDS tests/fuzz/*.cpp)
if(fuzz_sources)
  add_library(fuzz_sources OBJECT ${fuzz_sources})
  link_layer(fuzz_sources server)
  use_standard_headers(fuzz_sources)
endif()
if(MARIGALE_FUZZERS)
  foreach(source ${fuzz_sources})
    cmake_path(GET source STEM target)
    set(found ${MARIGALE_FUZZERS}/found/${target})
    set(seeds ${PROJECT_SOURCE_DIR}/tests/fuzz/${target})
    if(NOT EXISTS ${seeds})
      set(seeds "")
    endif()
    file(MAKE_DIRECTORY ${found})
    add_test(NAME fuzz.${target} COMMAND ${MARIGALE_FUZZERS}/fuzz_${target}
      -max_total_time=10 -timeout=10 -artifact_prefix=${found}- ${found} ${seeds})
    set_tests_properties(fuzz.${target} PROPERTIES TIMEOUT 120
      ENVIRONMENT ASAN_SYMBOLIZER_PATH=/usr/bin/llvm-symbolizer-19)  # names the functions on the way to a crash
  endforeach()
endif()

# Each file of bench/ is a program. They are built with everything, so that none goes stale, but only run by hand.
find_package(benchmark REQUIRED)
file(GLOB_RECURSE benches RELATIVE ${PROJECT_SOURCE_DIR}/bench CONFIGURE_DEPENDS bench/*.cpp)
foreach(bench ${benches})
  string(REGEX REPLACE "\\.cpp$" "" name bench_${bench})
  string(REPLACE / _ name ${name})
  add_program(${name} SOURCES bench/${bench})
  target_link_libraries(${name} PRIVATE benchmark::benchmark)
  target_compile_definitions(${name} PRIVATE CONTENT_FOLDER="${PROJECT_BINARY_DIR}/content")
endforeach()
