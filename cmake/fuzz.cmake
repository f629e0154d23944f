# Each file of tests/fuzz/ is a fuzz target, built by clang's libFuzzer with the layers whose headers it includes.

file(GLOB targets RELATIVE ${PROJECT_SOURCE_DIR}/tests/fuzz CONFIGURE_DEPENDS tests/fuzz/*.cpp)
foreach(target ${targets})
  string(REPLACE .cpp "" name fuzz_${target})
  add_program(${name} SOURCES tests/fuzz/${target})
  target_link_options(${name} PRIVATE -fsanitize=fuzzer)
  list(APPEND programs ${name})
endforeach()
add_custom_target(fuzz DEPENDS ${programs})
