# Builds the folder that the game reads its content from: drawings become pictures, fonts come from the
# system's packages, everything else is copied.

set(ASSETS ${CMAKE_SOURCE_DIR}/assets)
set(BUILT_ASSETS ${CMAKE_BINARY_DIR}/assets)
set(DRAW ${KEEP_MEMORY} $<TARGET_FILE:varnhold-draw>)

# Copies a file whose place is taken at once: games that run meanwhile find the last one or the new one, whole.
function(replace_with file built result)
  set(${result} cp ${file} ${built}.unfinished COMMAND mv ${built}.unfinished ${built} PARENT_SCOPE)
endfunction()

# The lines of a table as a list, without comments. The build looks at the table again when it changed.
function(read_table file result)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${file})
  file(STRINGS ${file} lines REGEX "^[^#]")
  set(${result} ${lines} PARENT_SCOPE)
endfunction()

# The scale of the last line in assets/scales.txt whose pattern matches, or 1.
function(find_scale asset result)
  set(${result} 1 PARENT_SCOPE)
  foreach(line ${SCALES})
    string(REGEX MATCH "^([^ ]+) +([^ ]+)" line ${line})
    set(pattern ${CMAKE_MATCH_1})
    set(scale ${CMAKE_MATCH_2})
    if(asset MATCHES "^${pattern}$")
      set(${result} ${scale} PARENT_SCOPE)
    endif()
  endforeach()
endfunction()

read_table(${ASSETS}/scales.txt SCALES)
read_table(${ASSETS}/fonts.txt FONTS)
file(GLOB_RECURSE sources CONFIGURE_DEPENDS RELATIVE ${ASSETS} ${ASSETS}/*)
list(REMOVE_ITEM sources scales.txt fonts.txt portraits.txt rivals.txt skins.txt)
list(FILTER sources EXCLUDE REGEX "\\.md$|^banners/|^rankcards/|^title/(land|icon)|^news/articles")
# Letters in any other font would look different on each machine. These come with scripts/packages.txt.
foreach(source ${sources})
  if(source MATCHES "\\.svg$")
    file(STRINGS ${ASSETS}/${source} letters REGEX "font-family=")
    list(FILTER letters EXCLUDE REGEX "font-family=\"(League Spartan|Open Sans|Roboto Slab)")
    if(letters)
      message(FATAL_ERROR "assets/${source} has letters in a font that no package of scripts/packages.txt brings")
    endif()
  endif()
endforeach()
set(sheets ${sources})
list(FILTER sheets INCLUDE REGEX "^ui/atlas/.*\\.svg$")
list(FILTER sources EXCLUDE REGEX "^ui/atlas/")

foreach(source ${sources})
  if(source MATCHES "^(.*\\.bank)/")
    list(APPEND banks ${CMAKE_MATCH_1})
    continue()
  endif()
  set(built ${BUILT_ASSETS}/${source})
  set(needed ${ASSETS}/${source})
  if(source MATCHES "^languages/")
    string(REGEX REPLACE "json$" "i18n" built ${built})
    # Countries have names in all languages where Debian's iso-codes puts them: "ru", or "zh_TW".
    string(REGEX MATCH "/((..)-(..))\\." language ${source})
    file(GLOB words /usr/share/locale/${CMAKE_MATCH_2}/LC_MESSAGES/iso_3166-1.mo
                    /usr/share/locale/${CMAKE_MATCH_2}_${CMAKE_MATCH_3}/LC_MESSAGES/iso_3166-1.mo)
    set(command varnhold-bundle texts ${ASSETS}/${source} ${built} /usr/share/iso-codes/json/iso_3166-1.json ${words})
  elseif(source MATCHES "^units/([^/]*)\\.svg$")  # drawn below, for its bundle
    set(built ${BUILT_ASSETS}/units/${CMAKE_MATCH_1}.png)
    set(needed ${CMAKE_BINARY_DIR}/figures/${CMAKE_MATCH_1}.png)
    replace_with(${needed} ${built} command)
  elseif(source MATCHES "\\.svg$")
    string(REGEX REPLACE "svg$" "png" built ${built})
    find_scale(${source} scale)
    set(command ${DRAW} ${ASSETS}/${source} ${scale} ${built})
  else()
    replace_with(${ASSETS}/${source} ${built} command)
  endif()
  cmake_path(GET built PARENT_PATH folder)
  file(MAKE_DIRECTORY ${folder})
  add_custom_command(OUTPUT ${built} COMMAND ${command} DEPENDS ${needed} COMMENT "Asset ${source}" VERBATIM)
  list(APPEND built_files ${built})
endforeach()

# Files of many assets, which the server can replace, lie in streaming/ with a list of them and their digests. Bundles
# that depend on the same files are packed by one command, since the program takes far longer to start than to pack.
file(MAKE_DIRECTORY ${BUILT_ASSETS}/streaming)
function(add_bundles)
  cmake_parse_arguments(BUNDLE "" "" "PACK;NAMES;FROM;DEPENDS" ${ARGN})
  foreach(name from IN ZIP_LISTS BUNDLE_NAMES BUNDLE_FROM)
    set(built ${BUILT_ASSETS}/streaming/${name})
    list(APPEND pairs ${from} ${built})
    list(APPEND outputs ${built} ${built}.manifest)
    list(APPEND BUNDLES ${name} ${name}.manifest)
  endforeach()
  list(GET BUNDLE_NAMES 0 first)
  add_custom_command(OUTPUT ${outputs} COMMAND varnhold-bundle ${BUNDLE_PACK} ${pairs}
                     DEPENDS ${BUNDLE_DEPENDS} COMMENT "Asset ${first}" VERBATIM)
  set(built_files ${built_files} ${outputs} PARENT_SCOPE)
  set(BUNDLES ${BUNDLES} PARENT_SCOPE)
endfunction()

# All sounds of a folder.
list(REMOVE_DUPLICATES banks)
foreach(bank ${banks})
  set(files ${sources})
  list(FILTER files INCLUDE REGEX "^${bank}/")
  list(TRANSFORM files PREPEND ${ASSETS}/)
  cmake_path(GET bank FILENAME name)
  add_bundles(PACK pack NAMES ${name} FROM ${ASSETS}/${bank} DEPENDS ${files})
endforeach()

# A figure's skeleton with its pictures; slow devices get them in half the size.
set(figures ${sources})
list(FILTER figures INCLUDE REGEX "^units/.*\\.atlas$")
set(folder ${CMAKE_BINARY_DIR}/figures)
file(MAKE_DIRECTORY ${folder})
function(add_figure name drawing rig atlas scale)
  set(pictures ${folder}/${name}.png ${folder}/${name}_sd.png)
  math(EXPR half "${scale} * 50")
  add_custom_command(OUTPUT ${pictures}
                     COMMAND ${DRAW} ${drawing} ${scale} ${folder}/${name}.png ${drawing} ${half}e-2 ${folder}/${name}_sd.png
                     DEPENDS ${drawing} VERBATIM)
  add_bundles(PACK figure ${atlas} ${rig} NAMES ${name}.bundle_android ${name}_sd.bundle_android FROM ${pictures}
              DEPENDS ${pictures} ${atlas} ${rig})
  set(built_files ${built_files} PARENT_SCOPE)
  set(BUNDLES ${BUNDLES} PARENT_SCOPE)
endfunction()
# Others are the same figures in other colours, of which the tables have three pairs.
function(add_recolored_figure name figure)
  cmake_parse_arguments(FIGURE "" "" "COLORS;LINE" ${ARGN})
  set(own ${ASSETS}/units/${figure})
  set(other ${folder}/${name})
  add_custom_command(OUTPUT ${other}.svg ${other}.rig
                     COMMAND $<TARGET_FILE:varnhold-draw> recolor ${own}.svg ${other}.svg ${FIGURE_COLORS}
                     COMMAND sed -i -e "" ${FIGURE_LINE} ${other}.svg
                     COMMAND sed "s/^skin ${figure}/skin ${name}/" ${own}.rig > ${other}.rig
                     DEPENDS ${own}.svg ${own}.rig VERBATIM)
  find_scale(units/${figure}.svg scale)
  add_figure(${name} ${other}.svg ${other}.rig ${own}.atlas ${scale})
  set(built_files ${built_files} PARENT_SCOPE)
  set(BUNDLES ${BUNDLES} PARENT_SCOPE)
endfunction()

# Opponents, who are called rival_NAME, have a violet line, and all around their heads a pale one.
read_table(${ASSETS}/rivals.txt RIVALS)
function(add_rival name figure)
  foreach(line ${RIVALS})
    string(REGEX MATCHALL "[^ ]+" row ${line})
    list(POP_FRONT row pattern)
    if(name MATCHES "^${pattern}$")
      set(colors ${row})
    endif()
  endforeach()
  add_recolored_figure(rival_${name} ${figure} COLORS ${colors}
                       LINE -e "s/#38211a/#2c0a60/" -e "s/slope=\"6\"/slope=\"7\"/" -e "s/#fff0c8/#f4e6ff/"
                            -e "s|<feOffset in=\"wide\".*|<feMorphology in=\"wide\" operator=\"dilate\" radius=\"2\" result=\"above\"/>|")
  set(built_files ${built_files} PARENT_SCOPE)
  set(BUNDLES ${BUNDLES} PARENT_SCOPE)
endfunction()
foreach(atlas ${figures})
  cmake_path(GET atlas STEM name)
  set(own ${ASSETS}/units/${name})
  find_scale(units/${name}.svg scale)
  add_figure(${name} ${own}.svg ${own}.rig ${own}.atlas ${scale})
  add_rival(${name} ${name})
endforeach()

# Second skins.
read_table(${ASSETS}/skins.txt SKINS)
foreach(line ${SKINS})
  string(REGEX MATCHALL "[^ ]+" colors ${line})
  list(POP_FRONT colors name figure)
  add_recolored_figure(${name} ${figure} COLORS ${colors})
  add_rival(${name} ${figure})
  list(APPEND skins ${name})
endforeach()

# Menus show the figure whole, which each drawing has in the same place beside the sheet.
function(draw_part source viewbox width height target)
  add_custom_command(OUTPUT ${target} COMMAND ${DRAW} part ${source} ${viewbox} ${width} ${height} ${target}
                     DEPENDS ${source} ${ARGN} VERBATIM)
endfunction()
list(TRANSFORM figures PREPEND ${ASSETS}/)
list(TRANSFORM figures REPLACE "atlas$" "svg")
list(TRANSFORM skins REPLACE "(.+)" "${CMAKE_BINARY_DIR}/figures/\\1.svg")
foreach(drawing ${figures} ${skins})
  cmake_path(GET drawing STEM name)
  set(folder ${CMAKE_BINARY_DIR}/portraits/${name})
  file(MAKE_DIRECTORY ${folder})
  draw_part(${drawing} "2000 0 168 200" 403 480 ${folder}/${name}_portrait.png)
  add_bundles(PACK pack NAMES ${name}_portrait.bundle_android FROM ${folder}
              DEPENDS ${folder}/${name}_portrait.png)
endforeach()

# What players put on their banners: the drawings in banners/, and portraits, which are heads of figures on a
# ground of a colour.
read_table(${ASSETS}/portraits.txt PORTRAITS)
set(folder ${CMAKE_BINARY_DIR}/banners)
file(MAKE_DIRECTORY ${folder})
set(pictures)
file(GLOB banners CONFIGURE_DEPENDS ${ASSETS}/banners/*.svg)
list(REMOVE_ITEM banners ${ASSETS}/banners/portrait.svg)
foreach(source ${banners})
  cmake_path(GET source STEM name)
  add_custom_command(OUTPUT ${folder}/${name}.png COMMAND ${DRAW} ${source} 1 ${folder}/${name}.png
                     DEPENDS ${source} VERBATIM)
  list(APPEND pictures ${folder}/${name}.png)
endforeach()
set(heads ${CMAKE_BINARY_DIR}/heads)
file(MAKE_DIRECTORY ${heads})
foreach(line ${PORTRAITS})
  string(REGEX MATCHALL "[^ ]+" values ${line})
  list(POP_FRONT values name figure color rim)
  draw_part(${ASSETS}/units/${figure}.svg "2985 -30 130 130" 320 320 ${heads}/${name}.png)
  set(values -e "s|@HEAD@|${name}.png|" -e "s|@COLOR@|#${color}|" -e "s|@RIM@|${rim}|")
  add_custom_command(OUTPUT ${folder}/${name}.png
                     COMMAND sed ${values} ${ASSETS}/banners/portrait.svg > ${heads}/${name}.svg
                     COMMAND ${DRAW} ${heads}/${name}.svg 1 ${folder}/${name}.png
                     DEPENDS ${ASSETS}/banners/portrait.svg ${heads}/${name}.png VERBATIM)
  list(APPEND pictures ${folder}/${name}.png)
endforeach()
add_bundles(PACK pack NAMES banners.bundle_android FROM ${folder} DEPENDS ${pictures})

# The cards on the way through the ranks show figures, too, and things from the interface's sheets. Each rank's are a
# bundle.
set(things ${CMAKE_BINARY_DIR}/portraits/things)
file(MAKE_DIRECTORY ${things})
draw_part(${ASSETS}/ui/atlas/resources.svg "628 0 160 128" 480 384 ${things}/coins.png ${ASSETS}/ui/atlas/palette.svg)
draw_part(${ASSETS}/ui/atlas/resources.svg "0 132 160 128" 480 384 ${things}/gems.png ${ASSETS}/ui/atlas/palette.svg)
draw_part(${ASSETS}/ui/atlas/chests.svg "0 208 240 168" 480 336 ${things}/tomes.png ${ASSETS}/ui/atlas/palette.svg)
draw_part(${ASSETS}/ui/atlas/chests.svg "528 208 240 168" 480 336 ${things}/recruits.png ${ASSETS}/ui/atlas/palette.svg)
# Each card has its rank's colour and what the step has given: one of these things, or else a figure.
set(picture_of_CoinPouch coins)
set(picture_of_GemPouch gems)
set(picture_of_RecruitBag recruits)
set(picture_of_TomeCase tomes)
set(picture_of_FirstArchers archer)
set(picture_of_FirstShieldbearers shieldbearer)
set(picture_of_RangerPortrait archer)
set(picture_of_SunKnightSkin sunknight)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${ASSETS}/game/ranks.json)
file(READ ${ASSETS}/game/ranks.json ranks)
string(REGEX REPLACE "\n *//[^\n]*" "" ranks "${ranks}")
string(JSON steps GET "${ranks}" progressionThresholds)
string(JSON count LENGTH "${steps}")
set(rank -1)
foreach(index RANGE 1 ${count})
  math(EXPR index "${index} - 1")
  string(JSON begins_rank ERROR_VARIABLE none GET "${steps}" ${index} rank)
  string(JSON reward ERROR_VARIABLE none GET "${steps}" ${index} reward)
  if(begins_rank STREQUAL "ON")
    math(EXPR rank "${rank} + 1")
    string(JSON color_${rank} GET "${ranks}" rankConfigs ${rank} visuals thresholdColor)
    set(figures_${rank})
  elseif(reward)
    if(NOT picture_of_${reward})
      message(FATAL_ERROR "What do cards show for ${reward}, a reward in game/ranks.json?")
    endif()
    list(APPEND figures_${rank} ${picture_of_${reward}})
  endif()
endforeach()
foreach(rank RANGE ${rank})
  set(figures ${figures_${rank}})
  set(folder ${CMAKE_BINARY_DIR}/rankcards/${rank})
  file(MAKE_DIRECTORY ${folder})
  set(pictures)
  set(step 0)
  foreach(figure ${figures})
    math(EXPR step "${step} + 1")
    set(card ${folder}/rank_card_${rank}_${step}.png)
    set(drawing ${CMAKE_BINARY_DIR}/portraits/card_${rank}_${step}.svg)  # pictures have to lie below it
    if(figure MATCHES "^(coins|gems|tomes|recruits)$")
      set(picture things/${figure})
      set(place "x=\"25\" y=\"180\" width=\"280\" height=\"300\"")
    else()
      set(picture ${figure}/${figure}_portrait)
      set(place "x=\"-24\" y=\"32\" width=\"378\" height=\"450\"")
    endif()
    add_custom_command(OUTPUT ${card}
                       COMMAND sed -e "s|@PICTURE@|${picture}|" -e "s|@PLACE@|${place}|" -e "s|@COLOR@|${color_${rank}}|"
                               ${ASSETS}/rankcards/card.svg > ${drawing}
                       COMMAND ${DRAW} ${drawing} 1 ${card}
                       COMMAND rm ${drawing}
                       DEPENDS ${ASSETS}/rankcards/card.svg ${CMAKE_BINARY_DIR}/portraits/${picture}.png VERBATIM)
    list(APPEND pictures ${card})
  endforeach()
  add_bundles(PACK pack NAMES rankcards_${rank}.bundle_android FROM ${folder} DEPENDS ${pictures})
endforeach()

# The title and the window's icon show figures that charge, which their drawings have beside the sheet, too.
set(folder ${CMAKE_BINARY_DIR}/title)
file(MAKE_DIRECTORY ${folder})
foreach(picture land icon)
  set(drawing ${ASSETS}/title/${picture}.svg)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${drawing})
  file(STRINGS ${drawing} figures REGEX "<image ")
  list(TRANSFORM figures REPLACE ".* href=\"([^\"]+)\\.png\".*" "\\1")
  set(pictures ${figures})
  list(TRANSFORM pictures REPLACE "(.+)" "${folder}/\\1.png")
  list(APPEND charging ${figures})
  set(built ${BUILT_ASSETS}/title/${picture}.png)
  add_custom_command(OUTPUT ${built} COMMAND cp ${drawing} ${folder}
                     COMMAND ${DRAW} ${folder}/${picture}.svg 1 ${built}
                     DEPENDS ${drawing} ${pictures} COMMENT "Asset title/${picture}.svg" VERBATIM)
  list(APPEND built_files ${built})
endforeach()
list(REMOVE_DUPLICATES charging)
foreach(name ${charging})
  set(drawing ${ASSETS}/units/${name}.svg)
  if(name MATCHES "^rival_")
    set(drawing ${CMAKE_BINARY_DIR}/figures/${name}.svg)
  endif()
  draw_part(${drawing} "4000 0 240 240" 480 480 ${folder}/${name}.png)
endforeach()

# The interface's sheets of sprites. Those named pictures_... hold what the game loads bundle by bundle: "name" is a
# bundle of its own, and "bundle.name" one of its pictures.
set(folder ${CMAKE_BINARY_DIR}/ui)
set(palette ${ASSETS}/ui/atlas/palette.svg)
function(draw_sheet sheet)
  cmake_path(GET sheet STEM name)
  set(copy)
  if(ARGN)
    file(MAKE_DIRECTORY ${folder}/drawing-${name})
    set(copy COMMAND cp ${ARGN} ${folder}/drawing-${name})
  endif()
  add_custom_command(OUTPUT ${folder}/${name}.drawn ${copy}
                     COMMAND ${KEEP_MEMORY} $<TARGET_FILE:varnhold-atlas> draw $<TARGET_FILE:varnhold-draw> ${sheet} ${palette} ${folder}
                     COMMAND touch ${folder}/${name}.drawn
                     DEPENDS ${sheet} ${palette} ${ARGN} COMMENT "Asset ui/atlas/${name}" VERBATIM)
endfunction()
list(TRANSFORM sheets PREPEND ${ASSETS}/)
foreach(sheet ${sheets} ${ASSETS}/news/articles.svg)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${sheet})
  # Figures that a sheet shows lie beside its drawings: those that charge, as on the title, and portraits.
  file(STRINGS ${sheet} lines REGEX "<image ")
  string(REGEX MATCHALL "<image href=\"[^\"]+" figures "${lines}")
  list(REMOVE_DUPLICATES figures)
  list(TRANSFORM figures REPLACE "<image href=\"" "${CMAKE_BINARY_DIR}/title/")
  list(TRANSFORM figures REPLACE "title/((.+)_portrait.png)$" "portraits/\\2/\\1")
  draw_sheet(${sheet} ${figures})
  cmake_path(GET sheet STEM name)
  if(name MATCHES "^pictures_")
    list(REMOVE_ITEM sheets ${sheet})
    list(APPEND picture_sheets ${sheet})
    list(APPEND drawn_pictures ${folder}/${name}.drawn)
    file(STRINGS ${sheet} sprites REGEX "<svg id=")
    list(TRANSFORM sprites REPLACE ".*<svg id=\"([^.\"]+).*" "\\1")
    list(APPEND bundles ${sprites})
  elseif(name STREQUAL "articles")  # pictures that the server sends
    file(STRINGS ${sheet} sprites REGEX "<svg id=")
    list(TRANSFORM sprites REPLACE ".*<svg id=\"([^\"]+).*" "\\1")
    foreach(sprite ${sprites})
      set(built ${BUILT_ASSETS}/news/${sprite}.png)
      replace_with(${folder}/${sprite}/${sprite}.png ${built} command)
      add_custom_command(OUTPUT ${built} COMMAND ${command} DEPENDS ${folder}/articles.drawn VERBATIM)
      list(APPEND built_files ${built})
    endforeach()
  endif()
endforeach()
list(REMOVE_DUPLICATES bundles)
list(TRANSFORM bundles TOLOWER OUTPUT_VARIABLE names)
list(TRANSFORM names APPEND .bundle_android)
list(TRANSFORM bundles PREPEND ${folder}/)
add_bundles(PACK pack NAMES ${names} FROM ${bundles} DEPENDS ${drawn_pictures})

# Artifacts also show large: "horn_icon_small" makes the bundle "hornIcon", too.
set(sheet ${ASSETS}/ui/atlas/artifacts.svg)
file(STRINGS ${sheet} sprites REGEX "<svg id=")
set(names)
set(folders)
set(pictures)
foreach(line ${sprites})
  string(REGEX REPLACE ".*<svg id=\"(.+)_icon_small\".*" "\\1" artifact "${line}")
  set(picture ${folder}/artifacts/${artifact}Icon/${artifact}Icon.png)
  cmake_path(GET picture PARENT_PATH own)
  file(MAKE_DIRECTORY ${own})
  add_custom_command(OUTPUT ${picture} COMMAND cp ${folder}/${artifact}_icon_small/${artifact}_icon_small.png ${picture}
                     DEPENDS ${folder}/artifacts.drawn VERBATIM)
  string(TOLOWER ${artifact}Icon.bundle_android name)
  list(APPEND names ${name})
  list(APPEND folders ${own})
  list(APPEND pictures ${picture})
endforeach()
add_bundles(PACK pack NAMES ${names} FROM ${folders} DEPENDS ${pictures})

# All others are packed into one texture, and those that stand between the letters of texts into small ones too. Names
# that have no drawing yet get a stand-in.
add_custom_command(OUTPUT ${folder}/undrawn.svg
                   COMMAND varnhold-atlas standins ${ASSETS}/ui/atlas/names.txt ${folder}/undrawn.svg ${sheets} ${picture_sheets}
                   DEPENDS ${ASSETS}/ui/atlas/names.txt ${sheets} ${picture_sheets} COMMENT "Names of the interface's pictures" VERBATIM)
draw_sheet(${folder}/undrawn.svg)
list(APPEND sheets ${folder}/undrawn.svg)
set(drawn ${sheets})
list(TRANSFORM drawn REPLACE ".*/(.+)svg$" "${folder}/\\1drawn")
foreach(atlas ui_atlas inline_atlas title_atlas)
  set(names ${ASSETS}/ui/atlas/${atlas}.txt)
  set(target ${BUILT_ASSETS}/ui/${atlas})
  if(atlas STREQUAL ui_atlas)
    set(names all)
  endif()
  add_custom_command(OUTPUT ${target}.png ${target}.pixels ${target}.json
                     COMMAND varnhold-atlas pack ${names} ${target} ${folder} ${sheets}
                     DEPENDS ${drawn} ${ASSETS}/ui/atlas/inline_atlas.txt ${ASSETS}/ui/atlas/title_atlas.txt
                     COMMENT "Asset ui/${atlas}" VERBATIM)
  list(APPEND built_files ${target}.png ${target}.pixels ${target}.json)
endforeach()

# What players type among their letters, and the flags of countries.
set(emoji ${BUILT_ASSETS}/ui/emojiAtlas)
set(font /usr/share/fonts/truetype/noto/NotoColorEmoji.ttf)
add_custom_command(OUTPUT ${emoji}.png ${emoji}.json COMMAND varnhold-atlas emoji ${font} ${emoji} DEPENDS ${font} ${CMAKE_SOURCE_DIR}/tools/Emoji.cpp
                   COMMENT "Asset ui/emojiAtlas" VERBATIM)
list(APPEND built_files ${emoji}.png ${emoji}.json)

set(bundle_files ${BUNDLES})
list(TRANSFORM bundle_files PREPEND ${BUILT_ASSETS}/streaming/)
add_custom_command(OUTPUT ${BUILT_ASSETS}/streaming/files.txt COMMAND ${CMAKE_COMMAND} -E md5sum ${BUNDLES} > files.txt
                   DEPENDS ${bundle_files} WORKING_DIRECTORY ${BUILT_ASSETS}/streaming
                   COMMENT "Asset files.txt" VERBATIM)
list(APPEND built_files ${BUILT_ASSETS}/streaming/files.txt)

foreach(line ${FONTS})
  string(REGEX MATCH "^([^ ]+) +([^ ]+)" line ${line})
  set(name ${CMAKE_MATCH_1})
  set(font ${CMAKE_MATCH_2})
  if(NOT EXISTS ${font})
    message(FATAL_ERROR "assets/fonts.txt: there is no ${font}")
  endif()
  file(MAKE_DIRECTORY ${BUILT_ASSETS}/fonts)
  file(CREATE_LINK ${font} ${BUILT_ASSETS}/fonts/${name} SYMBOLIC)
  list(APPEND built_files ${BUILT_ASSETS}/fonts/${name})
endforeach()

# What has no source any more must not seem to exist.
file(GLOB_RECURSE leftovers ${BUILT_ASSETS}/*)
list(REMOVE_ITEM leftovers ${built_files})
if(leftovers)
  file(REMOVE ${leftovers})
endif()

add_custom_target(assets DEPENDS ${built_files})

# The program looks for them here, unless told otherwise.
set_source_files_properties(${CMAKE_SOURCE_DIR}/src/engine/Files.cpp PROPERTIES
                            SKIP_PRECOMPILE_HEADERS ON
                            COMPILE_DEFINITIONS VARNHOLD_ASSETS="${BUILT_ASSETS}")
