# For browsers: Debian's Emscripten with a newer compiler and standard library than its own.
set(CMAKE_AR /usr/bin/llvm-ar-19 CACHE FILEPATH "")
set(CMAKE_RANLIB /usr/bin/llvm-ranlib-19 CACHE FILEPATH "")
include(/usr/share/emscripten/cmake/Modules/Platform/Emscripten.cmake)
set(CMAKE_TRY_COMPILE_TARGET_TYPE STATIC_LIBRARY)
set(CMAKE_C_FLAGS_INIT "--em-config ${CMAKE_CURRENT_LIST_DIR}/emscripten.cfg")
set(CMAKE_CXX_FLAGS_INIT
    "${CMAKE_C_FLAGS_INIT} -fwasm-exceptions -nostdinc++ -isystem /usr/lib/llvm-19/include/wasm32-wasi/c++/v1")
