# One test program for each layer, made of the folders in tests/ that mirror the layer's, and run from the root of the
# sources. Those that play with a server run suite by suite, so that all cores have something to do, and yet few tests
# have to start a program and read the tables. The others are over in seconds.

enable_testing()
find_package(GTest REQUIRED)

# What tests with a scene share. Those of the game and of the server also share its precompiled headers.
file(GLOB support CONFIGURE_DEPENDS tests/support/*.cpp)
add_library(test_support OBJECT ${support})
target_link_libraries(test_support PRIVATE game GTest::gmock)
precompile_headers(test_support game <gmock/gmock.h>)
compile_by_folder(test_support)

set(how_tests_run TIMEOUT 1200 ENVIRONMENT SDL_VIDEODRIVER=offscreen ENVIRONMENT_MODIFICATION ALSOFT_DRIVERS=set:null)

# add_tests(NAME LAYER SOURCE…)
function(add_tests name layer)
  add_executable(${name} ${ARGN})
  link_layer(${name} ${layer})
  target_link_libraries(${name} PRIVATE GTest::gmock_main)
  if(layer MATCHES "^(game|server)$")
    target_link_libraries(${name} PRIVATE test_support)
    target_precompile_headers(${name} REUSE_FROM test_support)
    link_headers(${name} test_support)
  else()
    precompile_headers(${name} ${layer} <gmock/gmock.h>)
    link_headers(${name} ${name})
  endif()
  compile_by_folder(${name})
  if(layer STREQUAL server)
    set(suites ${PROJECT_BINARY_DIR}/${name}_suites.cmake)
    file(GENERATE OUTPUT ${suites} CONTENT "
set(program [[$<TARGET_FILE:${name}>]])
set(home [[${PROJECT_SOURCE_DIR}]])
set(properties [[${how_tests_run}]])
include([[${PROJECT_SOURCE_DIR}/cmake/suites.cmake]])
")
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${suites})
  else()
    add_test(NAME ${name} COMMAND ${name} --gtest_brief=1 WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
    set_tests_properties(${name} PROPERTIES ${how_tests_run})
  endif()
endfunction()

get_property(layers GLOBAL PROPERTY LAYERS)
foreach(layer ${layers})
  get_property(folders GLOBAL PROPERTY FOLDERS_OF_${layer})
  list(TRANSFORM folders REPLACE "^src/" "")
  list(TRANSFORM folders REPLACE "(.+)" "tests/\\1/*.cpp")
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folders})
  if(NOT sources)
    continue()
  endif()

  if(layer STREQUAL engine)
    list(APPEND sources ${support})  # without the game's headers
  endif()
  add_tests(${layer}_tests ${layer} ${sources})
endforeach()

# Journeys play the whole game: they need its content as built, and the practice server's files. What they share also
# serves the hand and the measuring programs.
file(GLOB means CONFIGURE_DEPENDS tests/journeys/support/*.cpp tests/journeys/daily/*.cpp)
add_library(journey_support OBJECT ${means})
target_link_libraries(journey_support PRIVATE server GTest::gmock)
target_precompile_headers(journey_support REUSE_FROM test_support)
compile_by_folder(journey_support)

file(GLOB_RECURSE journeys CONFIGURE_DEPENDS tests/journeys/*.cpp)
list(FILTER journeys EXCLUDE REGEX "/journeys/(support|daily|hand)/")
add_tests(journey_tests server ${journeys})
target_link_libraries(journey_tests PRIVATE journey_support)
add_dependencies(journey_tests content)
add_dependencies(server_tests content)
file(MAKE_DIRECTORY ${PROJECT_BINARY_DIR}/scratch)
set_source_files_properties(tests/support/folders.cpp PROPERTIES
  COMPILE_DEFINITIONS "CONTENT_FOLDER=\"${PROJECT_BINARY_DIR}/content\";PACKS_FOLDER=\"${PROJECT_BINARY_DIR}/packs\";HOME_FOLDER=\"${PROJECT_SOURCE_DIR}\";SCRATCH_FOLDER=\"${PROJECT_BINARY_DIR}/scratch\""
  SKIP_UNITY_BUILD_INCLUSION ON SKIP_PRECOMPILE_HEADERS ON)

# Plays the web build in a browser. Only `./check --web` makes and runs it.
add_executable(web_tests EXCLUDE_FROM_ALL tests/web/browser.cpp tests/web/play_test.cpp
  tests/journeys/support/journey_server.cpp)
link_layer(web_tests server)
target_link_libraries(web_tests PRIVATE test_support GTest::gmock_main)
target_precompile_headers(web_tests REUSE_FROM test_support)
link_headers(web_tests test_support)
target_compile_definitions(web_tests PRIVATE WEB_PAGE="${PROJECT_SOURCE_DIR}/build/web/page")
add_dependencies(web_tests content)

# The game under somebody's hand: see tools/hand/. Every build compiles it, so that it does not go stale, and only he who
# plays links it.
add_library(hand_source OBJECT tests/journeys/hand/hand.cpp)
target_link_libraries(hand_source PRIVATE server GTest::gmock)
target_precompile_headers(hand_source REUSE_FROM test_support)
add_executable(hand EXCLUDE_FROM_ALL $<TARGET_OBJECTS:hand_source>)
link_layer(hand server)
link_headers(hand test_support)
target_link_libraries(hand PRIVATE journey_support test_support GTest::gmock_main)
add_dependencies(hand content)

foreach(what texts names)
  add_test(NAME ${what} COMMAND ${PROJECT_SOURCE_DIR}/tools/${what}/check.py)
endforeach()
add_test(NAME format COMMAND ${PROJECT_SOURCE_DIR}/tools/format/check.sh)
add_test(NAME play COMMAND ${PROJECT_SOURCE_DIR}/tests/setup/play_test.sh $<TARGET_FILE:marigale-server>)
set_tests_properties(play PROPERTIES TIMEOUT 120)

# Each file of bench/ is a program, which is only run by hand. Only the preset `bench` links them, which takes minutes;
# the others compile them, so that none goes stale.
find_package(benchmark REQUIRED)
# The yardstick's header has a mistake in a template that nobody uses.
set_source_files_properties(bench/base/json.cpp PROPERTIES
  COMPILE_OPTIONS "-fdelayed-template-parsing;-Wno-delayed-template-parsing-in-cxx20" SKIP_PRECOMPILE_HEADERS ON)
file(GLOB_RECURSE benches RELATIVE ${PROJECT_SOURCE_DIR}/bench CONFIGURE_DEPENDS bench/*.cpp)
if(NOT MARIGALE_BENCH)
  list(TRANSFORM benches PREPEND bench/)
  add_library(bench_sources OBJECT ${benches})
  link_layer(bench_sources server)
  target_link_libraries(bench_sources PRIVATE benchmark::benchmark GTest::gmock)
  target_precompile_headers(bench_sources REUSE_FROM game)
  target_compile_definitions(bench_sources PRIVATE CONTENT_FOLDER="")
  return()
endif()
foreach(bench ${benches})
  string(REGEX REPLACE "\\.cpp$" "" name bench_${bench})
  string(REPLACE / _ name ${name})
  if(bench MATCHES "^(boot|lobby|room|sync)/")  # these play the whole game, as journeys do
    add_program(${name} LAYER server SOURCES bench/${bench})
    target_link_libraries(${name} PRIVATE journey_support test_support GTest::gmock_main)
  else()
    add_program(${name} SOURCES bench/${bench})
  endif()
  target_link_libraries(${name} PRIVATE benchmark::benchmark)
  target_compile_definitions(${name} PRIVATE CONTENT_FOLDER="${PROJECT_BINARY_DIR}/content")
endforeach()
