# Every folder of src, and every folder of src/windows, becomes a static library of its own, so that
# a change builds one folder and links little. A folder may include the folders added before it,
# never later ones.

set_property(GLOBAL PROPERTY QUORVEX_BELOW "")

function(quorvex_engine_folder name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${name}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_library(quorvex_${name} STATIC ${sources})
  quorvex_compile_in_batches(quorvex_${name} ${sources})
  get_property(below GLOBAL PROPERTY QUORVEX_BELOW)
  target_link_libraries(quorvex_${name} PUBLIC quorvex_base ${below})
  if(QUORVEX_BATCHES)
    # A batch reads the common headers once itself.
  elseif(name STREQUAL "core")
    target_precompile_headers(quorvex_core PRIVATE ${PROJECT_SOURCE_DIR}/cmake/precompiled.h)
  else()
    target_precompile_headers(quorvex_${name} REUSE_FROM quorvex_core)
  endif()
  # The nearest folder first: the linker reads static libraries from left to right.
  set_property(GLOBAL PROPERTY QUORVEX_BELOW quorvex_${name} ${below})
endfunction()

function(quorvex_window_folder name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${name}/*.cpp ${name}/*.h)
  if(NOT sources)
    return()
  endif()
  set(target quorvex_windows_${name})
  add_library(${target} STATIC ${sources})
  quorvex_compile_in_batches(${target} ${sources})
  get_property(below GLOBAL PROPERTY QUORVEX_BELOW)
  target_link_libraries(${target} PUBLIC quorvex_qt ${below})
  if(name STREQUAL "kit")
    target_precompile_headers(${target} PRIVATE ${PROJECT_SOURCE_DIR}/cmake/precompiled.h
                              ${PROJECT_SOURCE_DIR}/cmake/precompiled_qt.h)
  else()
    target_precompile_headers(${target} REUSE_FROM quorvex_windows_kit)
  endif()
  set_property(GLOBAL PROPERTY QUORVEX_BELOW ${target} ${below})
endfunction()

# The tests of a folder are one program: tests/windows/kit makes test_windows_kit.
function(quorvex_test_folder folder support)
  string(REPLACE "/" "_" name ${folder})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.cpp)
  if(NOT sources OR NOT TARGET quorvex_${name})
    return()
  endif()
  add_executable(test_${name} ${sources})
  quorvex_compile_in_batches(test_${name} ${sources})
  target_link_libraries(test_${name} PRIVATE ${support} quorvex_${name} ${ARGN})
  target_precompile_headers(test_${name} REUSE_FROM ${support})
  add_test(NAME ${name} COMMAND test_${name} --gtest_brief=1)
  set_tests_properties(${name} PROPERTIES TIMEOUT 600)
endfunction()

# For tests that mostly wait: each part runs its share of the program's tests, beside the others.
function(quorvex_test_in_parts name count)
  set_tests_properties(${name} PROPERTIES ENVIRONMENT "GTEST_TOTAL_SHARDS=${count};GTEST_SHARD_INDEX=0")
  math(EXPR last "${count} - 1")
  foreach(part RANGE 1 ${last})
    add_test(NAME ${name}_${part} COMMAND test_${name} --gtest_brief=1)
    set_tests_properties(
      ${name}_${part} PROPERTIES TIMEOUT 600
                                 ENVIRONMENT "GTEST_TOTAL_SHARDS=${count};GTEST_SHARD_INDEX=${part}")
  endforeach()
endfunction()
