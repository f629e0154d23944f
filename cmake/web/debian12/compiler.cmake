# The Emscripten of Debian 12 works with a newer compiler and C++ library than its own.
set(CMAKE_AR /usr/bin/llvm-ar-19 CACHE FILEPATH "")
set(CMAKE_RANLIB /usr/bin/llvm-ranlib-19 CACHE FILEPATH "")
string(APPEND CMAKE_CXX_FLAGS_INIT " -nostdinc++ -isystem /usr/lib/llvm-19/include/wasm32-wasi/c++/v1")
