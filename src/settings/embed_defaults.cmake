# Writes one line of a C++ table, {"name", R"~~(text)~~"}, for each of the files TEXTS.
set(table "")
foreach(path IN LISTS TEXTS)
  get_filename_component(name ${path} NAME_WE)
  file(READ ${path} text)
  string(APPEND table "{\"${name}\", R\"~~(${text})~~\"},\n")
endforeach()
file(WRITE ${TABLE} "${table}")
