# Copies the folders of content/ that need no tool, changed files only, and drops what is no longer there.
file(GLOB folders LIST_DIRECTORIES true RELATIVE ${SOURCE} ${SOURCE}/*)
list(REMOVE_ITEM folders art fonts packs patterns README.md)
foreach(folder ${folders})
  file(COPY ${SOURCE}/${folder} DESTINATION ${OUTPUT}
    PATTERN sources EXCLUDE PATTERN "*.py" EXCLUDE PATTERN "*.md" EXCLUDE PATTERN __pycache__ EXCLUDE)
endforeach()

file(GLOB_RECURSE copies RELATIVE ${OUTPUT} ${OUTPUT}/*)
foreach(file ${copies})
  string(REGEX REPLACE "\\.pack$" "" source ${SOURCE}/${file})
  if(NOT file MATCHES "^(art|fonts|patterns)/|\\.rig\\.json$" AND NOT EXISTS ${source})
    file(REMOVE ${OUTPUT}/${file})
  endif()
endforeach()
