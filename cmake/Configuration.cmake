# What a build of the game is tied to. Other values are given with -DNAME=VALUE; src/data/Config.h has them at run time.

# They go into a file, since compiler commands show up in the logs of builds.
function(build_setting name value meaning)
  set(${name} "${value}" CACHE STRING "${meaning}")
  set_property(GLOBAL APPEND_STRING PROPERTY BUILD_SETTINGS "${name} = \"${${name}}\";\n")
endfunction()

build_setting(SERVER_BASE "" "The server's scheme and host without a slash at the end; empty starts a local one")
build_setting(LEVEL_S3 "" "Where stored armies and levels lie: an address without a slash at the end")
build_setting(STORE_ID "" "The game's page in the store")
build_setting(FB_ID "0" "The game at the social network; 0 when it has none")
build_setting(ADS_GAME_ID "" "The game at the ad network")
build_setting(AD_NETWORK_APP_ID "" "The game at the second ad network")
build_setting(AD_NETWORK_APP_SIGNATURE "" "Its signature there")
build_setting(SUPPORT_DOMAIN "" "The customer support's host")
build_setting(SUPPORT_APP_ID "" "The game at the customer support")
build_setting(FACEBOOK_PAGE "" "The number of the game's page there")
build_setting(FACEBOOK_PICTURES "" "Where its users' pictures are: an address without a slash at the end")
build_setting(YOUTUBE_CHANNEL "" "The identifier of the game's channel there")
build_setting(INSTAGRAM_ACCOUNT "" "The name of the game's account there")
build_setting(SIGNING_SECRET "k7Qw3vTz9LmB2xRf8NcY5hJd4Gs" "Signs requests and answers; the server has the same")
build_setting(SAVE_SALT "p4+Xn8Vb2Kr+6TjW9sZe3Hq+7MyF" "Goes into the key of encrypted files")

get_property(settings GLOBAL PROPERTY BUILD_SETTINGS)
file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/settings/BuildSettings.inc CONTENT "${settings}" @ONLY)
set_source_files_properties(${CMAKE_SOURCE_DIR}/src/data/Config.cpp PROPERTIES INCLUDE_DIRECTORIES
                            ${CMAKE_BINARY_DIR}/settings)
