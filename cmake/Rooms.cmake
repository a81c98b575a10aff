# A room is a folder with one job. It sees the headers of those rooms only that it names under SEES, and of what they see.
# Rooms that it BRINGS come along into each program, though it doesn't see them: scripts and templates use their classes.
#
#   add_room(client/assets SEES client/files engine/skeleton BRINGS engine/models LIBRARIES nlohmann_json::nlohmann_json)
#   add_program(vesper SOURCES main.cpp ROOMS client/app)
#
# Rooms are object libraries, since the linker would drop files that only register their classes. With
# BUILD_SHARED_LIBS they are shared ones. Of a COPIED room, the native library has a copy of its own. What a room does
# SELDOM is compiled to be small rather than fast.

# A folder's headers are reached through a door of its own, so that including those of an unnamed room does not compile.
function(open_doors target visibility)
    foreach(folder ${ARGN})
        string(REPLACE "/" "-" name ${folder})
        set(door ${PROJECT_BINARY_DIR}/rooms/${name})
        get_filename_component(parent ${door}/${folder} DIRECTORY)
        file(MAKE_DIRECTORY ${parent})
        file(CREATE_LINK ${PROJECT_SOURCE_DIR}/${folder} ${door}/${folder} SYMBOLIC)
        target_include_directories(${target} ${visibility} ${door})
        target_compile_options(${target} ${visibility} -ffile-prefix-map=${door}/=)
    endforeach()
endfunction()

# Has the target optimised by that option. What many sources above engine/scene include is compiled once for all that
# have the same one and see the same of it: its functions keep that, whoever uses them. So that includes stay honest, one
# preset does without.
function(optimise target way)
    target_compile_options(${target} PRIVATE $<$<CONFIG:Release>:${way}>)
    rooms_below(rooms ${target})
    if(NOT engine-scene IN_LIST rooms)
        return()
    endif()
    if(CMAKE_CXX_COMPILER_ID STREQUAL GNU) # GCC 12 then sees faults in the standard library's texts
        target_compile_options(${target} PRIVATE -Wno-array-bounds -Wno-stringop-overflow -Wno-stringop-overread)
    endif()
    set(headers ${PROJECT_SOURCE_DIR}/cmake/First.h <algorithm> <cmath> <functional> <map> <memory> <optional> <string> <unordered_map> <vector>)
    foreach(header engine/core/Describe.h engine/scene/SceneObject.h engine/ui/Image.h ${ARGN})
        get_filename_component(room ${header} DIRECTORY)
        string(REPLACE "/" "-" room ${room})
        if(room IN_LIST rooms OR NOT header MATCHES "^engine/")
            list(APPEND headers <${header}>)
        endif()
    endforeach()
    string(MAKE_C_IDENTIFIER "${way} ${headers}" key)
    get_property(first GLOBAL PROPERTY ${key})
    if(first)
        target_precompile_headers(${target} REUSE_FROM ${first})
    else()
        target_precompile_headers(${target} PRIVATE ${headers})
        set_property(GLOBAL PROPERTY ${key} ${target})
    endif()
endfunction()

function(add_room folder)
    cmake_parse_arguments(ROOM "COPIED;SELDOM" "" "SEES;BRINGS;LIBRARIES" ${ARGN})
    string(REPLACE "/" "-" name ${folder})
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp ${PROJECT_SOURCE_DIR}/${folder}/*.h)

    if(BUILD_SHARED_LIBS)
        add_library(${name} SHARED ${sources})
        set_target_properties(${name} PROPERTIES DEFINE_SYMBOL "") # or each would need headers of its own
    else()
        add_library(${name} OBJECT ${sources})
        if(ROOM_COPIED)
            set_target_properties(${name} PROPERTIES POSITION_INDEPENDENT_CODE ON CXX_VISIBILITY_PRESET hidden)
        endif()
    endif()
    open_doors(${name} PUBLIC ${folder})
    string(REPLACE "/" "-" seen "${ROOM_SEES}")
    string(REPLACE "/" "-" brought "${ROOM_BRINGS}")
    target_link_libraries(${name} PUBLIC ${seen} ${ROOM_LIBRARIES} PRIVATE warnings)
    set_property(TARGET ${name} PROPERTY ROOMS ${seen} ${brought})
    if(ROOM_SELDOM)
        optimise(${name} -Os)
    else()
        optimise(${name} -O3)
    endif()
endfunction()

# All rooms that the given ones see or bring, and those that these do, themselves included.
function(rooms_below result)
    set(all "")
    set(open ${ARGN})
    while(open)
        list(POP_FRONT open room)
        if(NOT room IN_LIST all)
            list(APPEND all ${room})
            get_property(next TARGET ${room} PROPERTY ROOMS)
            list(APPEND open ${next})
        endif()
    endwhile()
    set(${result} ${all} PARENT_SCOPE)
endfunction()

function(add_program name)
    cmake_parse_arguments(PROGRAM "" "" "SOURCES;ROOMS;LIBRARIES" ${ARGN})
    add_executable(${name} ${PROGRAM_SOURCES})
    string(REPLACE "/" "-" rooms "${PROGRAM_ROOMS}")
    set_property(TARGET ${name} PROPERTY ROOMS ${rooms})
    rooms_below(rooms ${rooms})
    list(REVERSE rooms) # what several rooms hold, the linker takes from the first: the engine's is the fastest
    target_link_libraries(${name} PRIVATE ${rooms} ${PROGRAM_LIBRARIES} warnings)
    if(BUILD_SHARED_LIBS)
        # Program and rooms share their variables, and programs their precompiled headers.
        set_target_properties(${name} PROPERTIES ENABLE_EXPORTS ON DEFINE_SYMBOL "")
    else()
        # Shared libraries of ours take Lua's functions from the program. What else nobody uses is left out.
        target_link_options(${name} PRIVATE LINKER:--export-dynamic-symbol=lua_*,--export-dynamic-symbol=luaL_*
                                            LINKER:--gc-sections LINKER:-z,pack-relative-relocs)
        if(CMAKE_CXX_COMPILER_ID STREQUAL Clang) # what is the same code stands there once; a trace may then name its twin
            target_link_options(${name} PRIVATE LINKER:--icf=safe)
        endif()
        # Stack traces need the names of functions. Those of the descriptions' texts would be a twelfth of the program.
        add_custom_command(TARGET ${name} POST_BUILD VERBATIM
                           COMMAND ${CMAKE_STRIP} --wildcard --strip-symbol=_ZN6Engine7LETTERS* $<TARGET_FILE:${name}>)
    endif()
endfunction()

# Stops at sources that no target has: a new folder's would never be built, and its tests never run. Hidden folders are
# those of editors.
function(check_folders)
    set(built "")
    list(TRANSFORM ARGN REPLACE "(.+)" "${PROJECT_SOURCE_DIR}/\\1/*.cpp" OUTPUT_VARIABLE all)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${PROJECT_SOURCE_DIR} ${all})
    set(folders ${ARGN})
    while(folders)
        list(POP_FRONT folders folder)
        get_property(below DIRECTORY ${folder} PROPERTY SUBDIRECTORIES)
        list(APPEND folders ${below})
        get_property(targets DIRECTORY ${folder} PROPERTY BUILDSYSTEM_TARGETS)
        foreach(target ${targets})
            get_target_property(own ${target} SOURCES)
            get_target_property(base ${target} SOURCE_DIR)
            foreach(source ${own})
                cmake_path(ABSOLUTE_PATH source BASE_DIRECTORY ${base} NORMALIZE)
                cmake_path(RELATIVE_PATH source BASE_DIRECTORY ${PROJECT_SOURCE_DIR})
                list(APPEND built ${source})
            endforeach()
        endforeach()
    endwhile()
    list(REMOVE_ITEM sources ${built})
    list(FILTER sources EXCLUDE REGEX "/[.]")
    if(sources)
        list(JOIN sources "\n  " sources)
        message(FATAL_ERROR "Nothing builds these sources. A new folder needs a line of its own in the CMakeLists.txt above "
                            "it, such as add_room(...) or add_tests(...):\n  ${sources}")
    endif()
endfunction()
