# Parts the game's content, in the folder FROM, into what the page brings before the start, in START, and what it
# fetches when it is needed, in LATER, with a list of it in LIST.

cmake_minimum_required(VERSION 3.25)

# What the loading screen shows.
set(first ui-logo main app boot curtain)
# What the first minutes show and play, in this order: the page fetches it ahead.
set(soon art/scene-library-soft art/characters-witch art/characters-perpetua art/ombry art/more art/lobby
  art/scene-shelf art/books-forgetful art/books-moons art/books-paper art/frames sound/music/lobby art/shop art/gifts
  art/characters art/books art/events sound/effects/ art/balls art/power-ups art/boosts art/boxes art/scene-library
  sound/music/round art/postgame art/room art/puzzle-masks art/wheel art/clubs-club-room-soft art/scratch
  art/scene-desk art/pairs art/forest art/scene-forest-post art/potions art/scene-kitchen)

file(REMOVE_RECURSE ${START} ${LATER})
file(GLOB_RECURSE files RELATIVE ${FROM} ${FROM}/*)
set(later "")
foreach(file ${files})
  cmake_path(GET file PARENT_PATH folder)
  cmake_path(GET file STEM name)
  if(file MATCHES "^sound/.*ogg$|^fonts/.*[ot]tf$" OR (file MATCHES "^art/.*pix$" AND NOT name IN_LIST first))
    file(COPY ${FROM}/${file} DESTINATION ${LATER}/${folder})
    file(SIZE ${FROM}/${file} size)
    file(MD5 ${FROM}/${file} print)
    string(SUBSTRING ${print} 0 8 print)
    string(APPEND later "  ['${file}', ${size}, '${print}'],\n")
  else()
    file(COPY ${FROM}/${file} DESTINATION ${START}/${folder})
  endif()
endforeach()
list(JOIN soon "', '" soon)
file(WRITE ${LIST} "Module.soon = ['${soon}'];\n"
  "{\n  const files = [\n${later}];\n"
  "  Module.weights = new Map(files);\n"
  "  Module.prints = new Map(files.map(([file, , print]) => [file, print]));\n"
  "  Module.later = new Map(files.map(([file]) => [file, 'waits']));\n}\n")
