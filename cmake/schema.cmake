# schema_classes(room folder definitions count)
# Turns the data definitions of schema/DEFINITIONS into classes, included as "ROOM/FOLDER/CLASS.h", whose code stands in
# COUNT source files that compile side by side.
file(GLOB compiler_sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/tools/schema/*.cpp)
add_executable(schema_compiler ${compiler_sources})
add_executable(schema_tests ${PROJECT_SOURCE_DIR}/tests/tools/schema_file_test.cpp
                            ${PROJECT_SOURCE_DIR}/tools/schema/schema_file.cpp)
target_include_directories(schema_tests PRIVATE ${PROJECT_SOURCE_DIR})
target_link_libraries(schema_tests PRIVATE GTest::gtest GTest::gmock GTest::gtest_main)
add_test(NAME schema COMMAND schema_tests --gtest_brief=1)
set_tests_properties(schema PROPERTIES LABELS tests)

function(schema_classes room folder definitions count)
  file(GLOB definitions CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/schema/${definitions}/*.schema)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${definitions})
  set(output ${PROJECT_BINARY_DIR}/generated/${room}/${folder})
  file(MAKE_DIRECTORY ${output})

  # The build must know the name of every file that the compiler writes.
  set(sources ${output}/catalogue.cpp)
  math(EXPR last "${count} - 1")
  foreach(i RANGE ${last})
    list(APPEND sources ${output}/${folder}_${i}.cpp)
  endforeach()
  set(headers ${output}/catalogue.h)
  foreach(definition ${definitions})
    file(READ ${definition} text)
    string(REGEX MATCHALL "\n(message|record|table|single|nested) +[0-9]* *[A-Za-z0-9_]+" classes "\n${text}")
    foreach(class ${classes})
      string(REGEX REPLACE ".* " "" name "${class}")
      list(APPEND headers ${output}/${name}.h)
    endforeach()
  endforeach()

  add_custom_command(
    OUTPUT ${sources} ${headers}
    COMMAND schema_compiler ${folder} ${output} ${count} ${definitions}
    DEPENDS schema_compiler ${definitions}
    COMMENT "Compiling the data definitions of ${folder}"
    VERBATIM)
  target_sources(${room} PRIVATE ${sources})
  target_include_directories(${room} PUBLIC ${PROJECT_BINARY_DIR}/generated)
endfunction()
