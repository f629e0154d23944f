# Each file of tests/fuzz/ is a target for libFuzzer, which runs for ten seconds among the tests. Builds without
# sanitizers only compile them, so that a mistake in one shows there too.

file(GLOB targets CONFIGURE_DEPENDS tests/fuzz/*.cpp)
if(NOT MARIGALE_SANITIZE)
  add_library(fuzz_sources OBJECT ${targets})
  link_layer(fuzz_sources server)
  target_precompile_headers(fuzz_sources REUSE_FROM game)
  return()
endif()

foreach(source ${targets})
  cmake_path(GET source STEM target)
  add_program(fuzz_${target} SOURCES ${source})
  target_link_options(fuzz_${target} PRIVATE -fsanitize=fuzzer)

  set(found ${PROJECT_BINARY_DIR}/found/${target})
  file(MAKE_DIRECTORY ${found})
  set(seeds ${PROJECT_SOURCE_DIR}/tests/fuzz/${target})
  if(NOT EXISTS ${seeds})
    set(seeds "")
  endif()
  add_test(NAME fuzz.${target} COMMAND fuzz_${target}
    -max_total_time=10 -timeout=10 -artifact_prefix=${found}- ${found} ${seeds})
  set_tests_properties(fuzz.${target} PROPERTIES TIMEOUT 120 COST 100
    ENVIRONMENT ASAN_SYMBOLIZER_PATH=/usr/bin/llvm-symbolizer-19)  # names the functions on the way to a crash
endforeach()
