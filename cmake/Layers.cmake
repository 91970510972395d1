# One library for each folder of src/, one test program for each folder of tests/.
# New source files are found by themselves; nobody lists them.

add_compile_options(-Wall -Wextra -Wno-missing-designated-field-initializers -Wno-missing-field-initializers
  -Wno-deprecated-declarations  # the standard library's own, inside std::stable_sort
  -fno-math-errno -pthread)     # the precompiled header fits only where these agree
add_link_options(-fuse-ld=lld)
# Programs are compiled like the libraries, or they could not share the precompiled header.
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)
include_directories(${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR})

# The precompiled header that all targets share.
file(WRITE ${CMAKE_BINARY_DIR}/Shared.cpp "")
add_library(shared_headers OBJECT ${CMAKE_BINARY_DIR}/Shared.cpp)
target_precompile_headers(shared_headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/Shared.h)

# What follows the name are the layers that it uses, and libraries.
function(add_layer NAME)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS src/${NAME}/*.cpp)
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/${NAME}/*.cpp)
  if(sources)
    check_includes(${NAME} ${ARGN})
    add_library(${NAME} STATIC ${sources} ${NAME}.includes)
    target_precompile_headers(${NAME} REUSE_FROM shared_headers)
    target_link_libraries(${NAME} PUBLIC ${ARGN})
  else()
    add_library(${NAME} INTERFACE)
    target_link_libraries(${NAME} INTERFACE ${ARGN})
  endif()
  if(tests)
    add_test_program(${NAME}_tests ${NAME} ${tests})
  endif()
endfunction()

# Ends the build where a layer includes one that it doesn't stand on.
function(check_includes NAME)
  set(seen ${NAME})
  foreach(link ${ARGN})
    get_property(below GLOBAL PROPERTY SEEN_BY_${link})
    list(APPEND seen ${below})
  endforeach()
  list(REMOVE_DUPLICATES seen)
  set_property(GLOBAL PROPERTY SEEN_BY_${NAME} ${seen})
  file(GLOB_RECURSE files CONFIGURE_DEPENDS src/${NAME}/*.cpp src/${NAME}/*.h)
  add_custom_command(OUTPUT ${NAME}.includes DEPENDS ${files} cmake/check_includes
    COMMAND ${CMAKE_SOURCE_DIR}/cmake/check_includes ${seen}
    COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/${NAME}.includes
    WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM COMMENT "Checking what ${NAME} includes")
endfunction()

# The tests of one program run in four processes at a time.
function(add_test_program NAME LIBRARY)
  add_executable(${NAME} ${ARGN})
  target_precompile_headers(${NAME} REUSE_FROM shared_headers)
  target_link_libraries(${NAME} PRIVATE ${LIBRARY} GTest::gmock_main)
  foreach(shard RANGE 0 3)
    add_test(NAME ${NAME}.${shard} COMMAND ${NAME} --gtest_brief=1 WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
    set_tests_properties(${NAME}.${shard} PROPERTIES TIMEOUT 300
      ENVIRONMENT "GTEST_TOTAL_SHARDS=4;GTEST_SHARD_INDEX=${shard}")
  endforeach()
endfunction()

function(add_program NAME)
  cmake_parse_arguments(ARG "" "FOLDER" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${ARG_FOLDER}/*.cpp)
  if(NOT sources)
    return()
  endif()
  # All but main() is a library, so that tests can drive the program from inside. Its objects are linked
  # whole: some only make themselves known.
  set(main ${CMAKE_SOURCE_DIR}/${ARG_FOLDER}/main.cpp)
  list(REMOVE_ITEM sources ${main})
  if(sources)
    add_library(${NAME}_parts OBJECT ${sources})
    target_precompile_headers(${NAME}_parts REUSE_FROM shared_headers)
    target_link_libraries(${NAME}_parts PUBLIC ${ARG_LINKS})
    set(ARG_LINKS ${NAME}_parts)
  endif()
  if(EXISTS ${main})
    add_executable(${NAME} ${main})
    target_precompile_headers(${NAME} REUSE_FROM shared_headers)
    target_link_libraries(${NAME} PRIVATE ${ARG_LINKS})
  endif()

  get_filename_component(folder ${ARG_FOLDER} NAME)
  file(GLOB_RECURSE tests CONFIGURE_DEPENDS tests/${folder}/*.cpp)
  if(tests)
    add_test_program(${NAME}_tests "${ARG_LINKS}" ${tests})
    if(TARGET ${NAME})
      add_dependencies(${NAME}_tests ${NAME})
    endif()
  endif()
endfunction()

# tools/NAME/*.cpp is a program of its own that may use everything.
function(add_tools)
  file(GLOB mains CONFIGURE_DEPENDS tools/*/main.cpp)
  foreach(main ${mains})
    get_filename_component(folder ${main} DIRECTORY)
    get_filename_component(name ${folder} NAME)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    add_executable(${name} ${sources})
    target_precompile_headers(${name} REUSE_FROM shared_headers)
    target_link_libraries(${name} PRIVATE dovi_parts)
    if(name STREQUAL soak)  # has a server in itself, too
      target_link_libraries(${name} PRIVATE dev_server_parts)
    elseif(name STREQUAL replay)
      target_link_libraries(${name} PRIVATE referee_parts)
    endif()
    list(APPEND tools ${name})
  endforeach()
  # Their tests run them.
  file(GLOB tests CONFIGURE_DEPENDS tests/tools/*.cpp)
  if(tests)
    add_test_program(tools_tests platform ${tests})
    add_dependencies(tools_tests dev_server ${tools})
  endif()
  # With `ctest -C sanitized`: ./test has built that one.
  set(soak WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} COMMAND ${CMAKE_SOURCE_DIR}/build-sanitize/soak)
  add_test(NAME sanitized_company CONFIGURATIONS sanitized ${soak} --company 48)
  add_test(NAME sanitized_answers CONFIGURATIONS sanitized ${soak} --answers 2 --short)
endfunction()

# bench/FOLDER/*.cpp becomes one program that prints rows for bench/run.
function(add_benchmarks)
  file(GLOB folders CONFIGURE_DEPENDS bench/*)
  foreach(folder ${folders})
    get_filename_component(name ${folder} NAME)
    file(GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    set(library ${name})
    if(name STREQUAL app)
      set(library dovi_parts)
    elseif(name STREQUAL dev_server)
      set(library dev_server_parts)
    endif()
    if(sources AND IS_DIRECTORY ${folder} AND TARGET ${library})
      add_executable(${name}_bench ${sources})
      target_precompile_headers(${name}_bench REUSE_FROM shared_headers)
      target_link_libraries(${name}_bench PRIVATE ${library} fmt benchmark::benchmark GTest::gmock)
      set_property(GLOBAL APPEND PROPERTY BENCHMARKS ${name}_bench)
    endif()
  endforeach()
  get_property(all GLOBAL PROPERTY BENCHMARKS)
  add_custom_target(benchmarks DEPENDS ${all})
endfunction()

# tests/fuzz, with the preset of that name: the parsers under libFuzzer.
function(add_fuzzer)
  if(NOT FUZZ)
    return()
  endif()
  file(GLOB sources CONFIGURE_DEPENDS tests/fuzz/*.cpp)
  add_executable(fuzz EXCLUDE_FROM_ALL ${sources})
  target_precompile_headers(fuzz REUSE_FROM shared_headers)
  target_link_libraries(fuzz PRIVATE sessions)
  target_link_options(fuzz PRIVATE -fsanitize=fuzzer)
endfunction()
