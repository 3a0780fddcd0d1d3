enable_testing()
find_package(GTest REQUIRED)
include(GoogleTest)

# qor_tests(NAME LIBRARY...) builds all tests of tests/NAME as one program, build/bin/test_NAME. The tests run in the
# project's root folder.
function(qor_tests name)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${name}/*.cpp)
    if(sources)
        add_executable(test_${name} ${sources} ${CMAKE_SOURCE_DIR}/tests/leaks.cpp)
        target_include_directories(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/src ${CMAKE_SOURCE_DIR}/tests)
        target_link_libraries(test_${name} PRIVATE ${ARGN} GTest::gtest_main GTest::gmock)
        gtest_discover_tests(test_${name} TEST_PREFIX ${name}. WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
                             DISCOVERY_MODE PRE_TEST PROPERTIES TIMEOUT 300)
    endif()
endfunction()
