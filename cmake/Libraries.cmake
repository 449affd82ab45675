find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
pkg_check_modules(OPENSSL REQUIRED IMPORTED_TARGET openssl)
pkg_check_modules(ZLIB REQUIRED IMPORTED_TARGET zlib)
pkg_check_modules(ZIP REQUIRED IMPORTED_TARGET libzip)
pkg_check_modules(SDL REQUIRED IMPORTED_TARGET sdl2)
pkg_check_modules(PICTURES REQUIRED IMPORTED_TARGET libpng libturbojpeg)
pkg_check_modules(DRAWINGS REQUIRED IMPORTED_TARGET librsvg-2.0)
pkg_check_modules(GLES REQUIRED IMPORTED_TARGET egl glesv2)
pkg_check_modules(FONTS REQUIRED IMPORTED_TARGET fontconfig freetype2 harfbuzz libunibreak)
pkg_check_modules(AUDIO REQUIRED IMPORTED_TARGET openal sndfile)
pkg_check_modules(CURL REQUIRED IMPORTED_TARGET libcurl)
pkg_check_modules(GIF REQUIRED IMPORTED_TARGET libgif)
pkg_check_modules(GLU REQUIRED IMPORTED_TARGET glu)
pkg_check_modules(BSON REQUIRED IMPORTED_TARGET libbson-1.0)
pkg_check_modules(PROTOBUF REQUIRED IMPORTED_TARGET protobuf)
pkg_check_modules(SQLITE REQUIRED IMPORTED_TARGET sqlite3)
pkg_check_modules(DESKTOP REQUIRED IMPORTED_TARGET libsystemd)
find_package(Boost 1.81 REQUIRED COMPONENTS json)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

# Their only options, -D_REENTRANT and -pthread, do nothing here but keep the precompiled headers from being used.
set_target_properties(PkgConfig::SDL PkgConfig::FONTS PROPERTIES INTERFACE_COMPILE_OPTIONS "")

set(BASE_LIBRARIES Threads::Threads PkgConfig::OPENSSL PkgConfig::ZLIB PkgConfig::ZIP PkgConfig::BSON
                   Boost::json)
set(ENGINE_LIBRARIES PkgConfig::SDL PkgConfig::PICTURES PkgConfig::GLES PkgConfig::FONTS PkgConfig::AUDIO
                     PkgConfig::CURL Boost::json)
set(DATA_LIBRARIES PkgConfig::BSON PkgConfig::PROTOBUF)

# The game makes and drops small objects all the time, which this allocator does in half the time of the system's.
# The address sanitizer has one of its own.
if(NOT VARNHOLD_SANITIZE)
  find_package(mimalloc REQUIRED)
  list(PREPEND BASE_LIBRARIES mimalloc)
endif()
