# fuzz(name libraries...)
# Feeds a decoder with anything, through tests/fuzz/NAME.cpp. The tests replay what tests/fuzz/corpus/NAME holds. To
# search for more: cmake --preset fuzz, build fuzz_NAME, and run it on that folder.
function(fuzz name)
  add_executable(fuzz_${name} ${PROJECT_SOURCE_DIR}/tests/fuzz/${name}.cpp)
  target_link_libraries(fuzz_${name} PRIVATE ${ARGN})
  target_precompile_headers(fuzz_${name} PRIVATE ${PROJECT_SOURCE_DIR}/src/base/common.h)
  if(SANITIZE MATCHES fuzzer)
    target_link_options(fuzz_${name} PRIVATE -fsanitize=fuzzer)
    return()
  endif()
  target_sources(fuzz_${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests/fuzz/replay.cpp)
  add_test(NAME fuzz_${name} COMMAND fuzz_${name} ${PROJECT_SOURCE_DIR}/tests/fuzz/corpus/${name})
  set_tests_properties(fuzz_${name} PROPERTIES LABELS tests TIMEOUT 600)
endfunction()

# with_player(target)
# Gives the target what a player has (tests/app/player.h): an installed client, and servers of his own.
function(with_player target)
  target_sources(${target} PRIVATE ${PROJECT_SOURCE_DIR}/tests/app/player.cpp)
  target_include_directories(${target} PRIVATE ${PROJECT_SOURCE_DIR})
  target_link_libraries(${target} PRIVATE app sample_server)
  target_compile_definitions(${target} PRIVATE SAMPLE_APP="${PROJECT_BINARY_DIR}/sample_app"
                                               SAMPLE_FILES="${PROJECT_BINARY_DIR}/sample_files")
  add_dependencies(${target} sample_files)
endfunction()

# plays(name sources...)
# Plays by chance with the client or a part of it, through tests/fuzz/NAME.cpp and further sources beside it. The tests
# play a few seeds; "fuzz_NAME FIRST COUNT" plays more of them.
function(plays name)
  list(TRANSFORM ARGN PREPEND ${PROJECT_SOURCE_DIR}/tests/fuzz/)
  add_executable(fuzz_${name} ${PROJECT_SOURCE_DIR}/tests/fuzz/${name}.cpp ${ARGN})
  with_player(fuzz_${name})
  target_precompile_headers(fuzz_${name} PRIVATE ${PROJECT_SOURCE_DIR}/src/base/common.h)
  add_test(NAME fuzz_${name} COMMAND fuzz_${name} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
  set_tests_properties(fuzz_${name} PROPERTIES LABELS tests TIMEOUT 600)
endfunction()
