set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()

# Numbers must come out the same everywhere: no fused operations, signed overflow wraps.
add_compile_options(-Wall -Wextra -Wno-unused-parameter -Wno-missing-field-initializers -fwrapv -ffp-contract=off)
# The library's own std::stable_sort calls something deprecated.
add_compile_options(-Wno-deprecated-declarations)

# Logs, failed tests and traces name files from the repository's root, whichever way the compiler was given them, and
# a debugger that is started there finds them.
add_compile_options(-ffile-prefix-map=${CMAKE_SOURCE_DIR}/= -ffile-prefix-map=../../= -fdebug-compilation-dir=.)

add_link_options(-fuse-ld=mold)

# Libraries only list their object files: copying them again after each change would take seconds.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qc --thin <TARGET> <OBJECTS>")

if(VARNHOLD_SANITIZE)
  set(CMAKE_COMPILE_WARNING_AS_ERROR ON)
  set(CMAKE_CXX_FLAGS_RELEASE "-O1 -g1")
  # Nothing drops unused globals, so they need no sections of their own.
  add_compile_options(-fsanitize=address -fno-omit-frame-pointer -fno-sanitize-address-globals-dead-stripping)
  # Locals that are used after their function's end would be found, too, but all calls take longer.
  add_compile_options(-fsanitize-address-use-after-return=never)
  add_link_options(-fsanitize=address)
  # Else libraries get the standard library's functions from whichever of our files has a copy, and with it all that
  # this file needs.
  add_link_options(-lstdc++)
  add_compile_definitions(VARNHOLD_TRACK_OBJECTS)
else()
  set(CMAKE_CXX_FLAGS_RELEASE "-O2 -g1")
  # Else debuggers can't look into what the system's libraries have compiled, such as exceptions and streams.
  set(CMAKE_CXX_FLAGS_DEBUG "-g -fstandalone-debug")
  # In large batches the compiler stops writing the vectors' operators inline, a fifth of a battle's time.
  add_compile_definitions(GLM_FORCE_INLINE)
endif()

# Compilers and `varnhold-draw` take large pieces of memory and give them back at once. Kept, it needn't be
# cleared anew each time: pictures are drawn 3 to 9 times as fast.
set(KEEP_MEMORY env GLIBC_TUNABLES=glibc.malloc.hugetlb=1 MALLOC_MMAP_THRESHOLD_=2000000000
                    MALLOC_TRIM_THRESHOLD_=4000000000 MALLOC_TOP_PAD_=67108864)

# These settings let all work trees share what one of them compiled, precompiled headers included. Definitions count
# only where there are none of these: a file whose definition holds a path has to skip them, or it would get the
# path of another work tree. Without the inode cache ccache would read the precompiled header of 16 MB for each file,
# which takes half as long as all else that it does. The compiler lists the files that it reads at no cost, where ccache
# would have it preprocess each file once more.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_CXX_COMPILER_LAUNCHER
      ${KEEP_MEMORY} CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_ABSSTDERR=1 CCACHE_INODECACHE=1 CCACHE_DEPEND=1 ${CMAKE_SOURCE_DIR}/cmake/compile)
  set(CMAKE_CXX_COMPILE_OPTIONS_CREATE_PCH -w -x c++-header)
  set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)
endif()
# An update of the system gives its headers other dates, often older ones than the build, which ninja doesn't notice.
# Clang would then refuse the precompiled headers.
list(APPEND CMAKE_CXX_COMPILE_OPTIONS_CREATE_PCH -Xclang -fno-pch-timestamp)

# The library behind web sockets takes a minute to compile, half of it to optimise code that waits for the network.
# Without the shared precompiled header these files are compiled only when they change themselves.
set_source_files_properties(src/engine/SocketConnection.cpp tests/support/TestServer.cpp backend/server/Server.cpp
                            PROPERTIES COMPILE_OPTIONS -O0 SKIP_PRECOMPILE_HEADERS ON)
