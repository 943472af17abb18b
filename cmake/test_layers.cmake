# Fails when a file of src/ includes one from a folder that does not lie below its own. SOURCES is src/; LAYERS is a
# file with a line for each folder: the folder, then those below it.
cmake_minimum_required(VERSION 3.25)

file(STRINGS ${LAYERS} lines)
foreach(line IN LISTS lines)
  string(REPLACE " " ";" may_include ${line})
  list(GET may_include 0 folder)
  if(folder STREQUAL exports)
    list(APPEND may_include tavix)  # the public headers
  endif()
  file(GLOB files ${SOURCES}/${folder}/*.h ${SOURCES}/${folder}/*.cc)
  foreach(file IN LISTS files)
    file(STRINGS ${file} includes REGEX "^#include \"")
    foreach(include IN LISTS includes)
      string(REGEX REPLACE "^#include \"(.*)/[^/]*\".*$" "\\1" included ${include})
      if(NOT included IN_LIST may_include)
        message(SEND_ERROR "${file} includes a file of ${included}, which does not lie below ${folder}.")
      endif()
    endforeach()
  endforeach()
endforeach()
