# For browsers: Debian's Emscripten.
file(READ /usr/share/emscripten/emscripten-version.txt version)
string(REGEX MATCH "[0-9.]+" version "${version}")
string(COMPARE EQUAL ${version} 3.1.6 OLD_EMSCRIPTEN)

# While CMake tries the compiler. The build itself names these settings: see web.cmake.
set(ENV{EM_CONFIG} ${CMAKE_CURRENT_LIST_DIR}/emscripten.cfg)
set(CMAKE_CXX_FLAGS_INIT -fwasm-exceptions)
if(OLD_EMSCRIPTEN)
  include(${CMAKE_CURRENT_LIST_DIR}/debian12/compiler.cmake)
endif()
include(/usr/share/emscripten/cmake/Modules/Platform/Emscripten.cmake)
set(CMAKE_TRY_COMPILE_TARGET_TYPE STATIC_LIBRARY)
