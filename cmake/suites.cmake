# Read by CTest when it begins, with a `program`: each suite of its tests becomes an entry.
if(NOT EXISTS ${program})
  add_test(${program} ${program})  # and fails
  return()
endif()

execute_process(COMMAND ${program} --gtest_list_tests OUTPUT_VARIABLE tests COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE " *#[^\n]*" "" tests "${tests}")  # the values of parameters
string(REGEX MATCHALL "[^ \n]+\\.\n(  [^\n]+\n)+" suites "${tests}")
foreach(suite ${suites})
  # The longest begin first, or a few cores would still play when all others have ended.
  string(REGEX MATCHALL "\n  " each "${suite}")
  list(LENGTH each cost)
  string(REGEX REPLACE "\\.\n.*" "" suite "${suite}")
  if(suite MATCHES "(Many|Careful)Rounds|Economy")
    set(cost 100)
  endif()
  add_test(${suite} ${program} --gtest_filter=${suite}.*)
  set_tests_properties(${suite} PROPERTIES WORKING_DIRECTORY ${home} ${properties} COST ${cost})
endforeach()
