# Source files are found by folder. A folder without any makes no target, and nothing asks for it.

include(GoogleTest)

# What every test program shares: its main function and its precompiled headers.
add_library(test_runner OBJECT ${CMAKE_SOURCE_DIR}/tests/Main.cpp)
target_include_directories(test_runner PUBLIC ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(test_runner PUBLIC GTest::gtest)
# Halves the time that tests take to compile; they run for milliseconds. Those of releases fight for hours, and the
# program would take its copies of inline functions from them.
if(VARNHOLD_SANITIZE)
  target_compile_options(test_runner PUBLIC -O0)
endif()
target_precompile_headers(test_runner PRIVATE <gtest/gtest.h> ${CMAKE_SOURCE_DIR}/src/base/Precompiled.h)

# What tests share beyond that. Only programs that use it take it in.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/support/*.cpp)
add_library(test_support STATIC ${sources})
target_include_directories(test_support PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(test_support PRIVATE base GTest::gtest Boost::headers)

# Each header compiles alone: most are what their own source file includes first, and the others get such a file here.
# Releases do without.
function(add_headers target folder)
  file(GLOB_RECURSE headers CONFIGURE_DEPENDS ${folder}/*.h)
  cmake_path(GET folder PARENT_PATH parent)
  if(NOT VARNHOLD_SANITIZE)
    return()
  endif()
  foreach(header ${headers})
    cmake_path(REPLACE_EXTENSION header cpp OUTPUT_VARIABLE source)
    if(NOT EXISTS ${source})
      cmake_path(RELATIVE_PATH header BASE_DIRECTORY ${parent} OUTPUT_VARIABLE name)
      file(CONFIGURE OUTPUT headers/${name}.cpp CONTENT "#include \"${name}\"\n")
      target_sources(${target} PRIVATE ${CMAKE_BINARY_DIR}/headers/${name}.cpp)
    endif()
  endforeach()
endfunction()

# Most of a file's time goes into its headers, so releases compile the files of a folder together, and those of a large
# one in two or three batches. Which one a file belongs to depends on its name: a new file changes only its own.
function(compile_in_batches target)
  if(VARNHOLD_SANITIZE)
    return()
  endif()
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    file(GLOB neighbours ${folder}/*.cpp)
    list(LENGTH neighbours count)
    math(EXPR batches "(${count} + 19) / 20")
    cmake_path(GET source FILENAME name)
    string(MD5 digest ${name})
    string(SUBSTRING ${digest} 0 6 digits)
    math(EXPR batch "0x${digits} % ${batches} + 1")
    cmake_path(GET folder FILENAME folder)
    set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${folder}_${batch})
  endforeach()
endfunction()

# A library of all source files in src/NAME or FOLDER, which may use all modules added before it, and the
# program test_NAME of those in tests/NAME.
function(add_module name)
  cmake_parse_arguments(MODULE "" FOLDER LIBRARIES src/${name} ${ARGN})
  if(NOT MODULE_FOLDER)
    set(MODULE_FOLDER src/${name})
  endif()
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${MODULE_FOLDER}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_library(${name} STATIC ${sources})
  compile_in_batches(${name} ${sources})
  add_headers(${name} ${CMAKE_SOURCE_DIR}/${MODULE_FOLDER})
  cmake_path(GET MODULE_FOLDER PARENT_PATH parent)
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/${parent})
  target_link_libraries(${name} PUBLIC ${MODULES} ${MODULE_LIBRARIES})
  if(name STREQUAL base)
    target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/src/base/Precompiled.h)
  else()
    target_precompile_headers(${name} REUSE_FROM base)
  endif()
  set(MODULES ${name} ${MODULES} PARENT_SCOPE)
  add_test_program(${name} ${name})
endfunction()

# The messages of a .proto file become classes of a module, which the named source files see.
function(add_messages module file)
  cmake_parse_arguments(MESSAGES "" "" USED_BY ${ARGN})
  cmake_path(GET file STEM name)
  cmake_path(GET file PARENT_PATH folder)
  add_custom_command(
    OUTPUT ${name}.pb.cc ${name}.pb.h
    COMMAND protoc --proto_path=${CMAKE_SOURCE_DIR}/${folder} --cpp_out=. ${name}.proto
    DEPENDS ${file} VERBATIM)
  target_sources(${module} PRIVATE ${name}.pb.cc)
  set_source_files_properties(${name}.pb.cc PROPERTIES COMPILE_OPTIONS -w SKIP_PRECOMPILE_HEADERS ON)
  set_source_files_properties(${MESSAGES_USED_BY} PROPERTIES INCLUDE_DIRECTORIES ${CMAKE_BINARY_DIR})
endfunction()

# The program test_NAME of the files in tests/NAME, which test a library. Tests belong to the build with checks:
# some ask these how much memory is in use.
function(add_test_program name library)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(test_${name} ${sources})
  if(NOT VARNHOLD_SANITIZE)
    set_target_properties(test_${name} PROPERTIES EXCLUDE_FROM_ALL ON)
  endif()
  add_headers(test_${name} ${CMAKE_SOURCE_DIR}/tests/${name})
  target_link_libraries(test_${name} PRIVATE test_runner test_support ${library})
  target_precompile_headers(test_${name} REUSE_FROM test_runner)
  add_dependencies(test_${name} assets)
  # Their names are those that the programs print, with numbers in place of values.
  gtest_discover_tests(test_${name} DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60 EXTRA_ARGS --gtest_brief=1
                       NO_PRETTY_VALUES PROPERTIES LABELS ${name})
  # To start a program takes longer than most tests. So ./check runs all of them in groups, as many as there are files.
  list(LENGTH sources groups)
  foreach(group RANGE 1 ${groups})
    math(EXPR index "${group} - 1")
    set(test "${name}, group ${group} of ${groups}")
    add_test(NAME ${test} CONFIGURATIONS Groups COMMAND test_${name} --gtest_brief=1)
    set_tests_properties(${test} PROPERTIES
                         LABELS group COST ${groups}
                         ENVIRONMENT "GTEST_TOTAL_SHARDS=${groups};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

# Releases keep the names of functions and lines in PROGRAM.debug, where a debugger finds them for a core dump.
function(split_symbols program)
  if(NOT VARNHOLD_SANITIZE)
    set(file $<TARGET_FILE:${program}>)
    add_custom_command(TARGET ${program} POST_BUILD
                       COMMAND ${CMAKE_OBJCOPY} --only-keep-debug ${file} ${file}.debug
                       COMMAND ${CMAKE_OBJCOPY} --strip-debug --add-gnu-debuglink=${file}.debug ${file} VERBATIM)
  endif()
endfunction()

# Sounds go on where the desktop sends them, also when a headset comes or goes: the sound library reads this beside the
# program. Debian 13's would take PipeWire's own interface first, which stays with the first device.
function(let_sounds_move)
  set(settings "[pulse]\nallow-moves = true\n")
  if(AUDIO_openal_VERSION VERSION_GREATER 1.20)
    string(PREPEND settings "drivers = pulse,\n")
  endif()
  file(CONFIGURE OUTPUT ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/alsoft.conf CONTENT ${settings})
endfunction()

# The game: all modules and the file with the main function.
function(add_game_program name source)
  add_executable(${name} ${source})
  target_link_libraries(${name} PRIVATE ${MODULES})
  split_symbols(${name})
  target_precompile_headers(${name} REUSE_FROM base)
  add_dependencies(${name} assets)
  let_sounds_move()
endfunction()

# The scene in tests/gallery, as a program to look at and as a test.
function(add_gallery)
  add_test_program(gallery engine)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/gallery/*.cpp)
  list(FILTER sources EXCLUDE REGEX "Test\\.cpp$")
  set(GALLERY_SOURCES ${sources} PARENT_SCOPE)
  add_executable(varnhold-gallery tools/Gallery.cpp ${sources})
  target_include_directories(varnhold-gallery PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(varnhold-gallery PRIVATE engine)
  target_precompile_headers(varnhold-gallery REUSE_FROM base)
  add_dependencies(varnhold-gallery assets)
endfunction()

# One program of all files in benchmarks/.
function(add_benchmarks)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/benchmarks/*.cpp)
  add_executable(benchmarks ${sources} ${GALLERY_SOURCES} ${CMAKE_SOURCE_DIR}/tests/fights/Battlefield.cpp)
  target_include_directories(benchmarks PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_SOURCE_DIR}/tests)
  target_link_libraries(benchmarks PRIVATE test_support ${MODULES} benchmark::benchmark GTest::gtest)
  target_precompile_headers(benchmarks REUSE_FROM base)
  add_dependencies(benchmarks assets varnhold-backend)
endfunction()
