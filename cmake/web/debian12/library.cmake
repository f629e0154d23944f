# Debian has a newer C++ library for wasm, but not for Emscripten's C library: what does not fit is left out and stands
# beside this file.
set(libraries /usr/lib/llvm-19/lib/wasm32-wasi)
file(COPY ${libraries}/libc++.a DESTINATION ${PROJECT_BINARY_DIR}/packaged)
execute_process(COMMAND sh -c "${CMAKE_AR} d libc++.a chrono.cpp.o $(${CMAKE_AR} t ${libraries}/libc++abi.a)"
  WORKING_DIRECTORY ${PROJECT_BINARY_DIR}/packaged COMMAND_ERROR_IS_FATAL ANY)
# One that looks newer would have the whole page linked again.
file(COPY_FILE ${PROJECT_BINARY_DIR}/packaged/libc++.a ${PROJECT_BINARY_DIR}/libc++.a ONLY_IF_DIFFERENT)
target_sources(library PRIVATE ${CMAKE_CURRENT_LIST_DIR}/now.cpp ${CMAKE_CURRENT_LIST_DIR}/errno.c)
target_link_libraries(marigale PRIVATE ${PROJECT_BINARY_DIR}/libc++.a c++abi-except unwind-except)
target_link_options(marigale PRIVATE -nostdlib++)
