#!/bin/bash
# A judge seals two words. Nothing that leaves the program holds them, and the user hears of it.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/printer.bash"

pick() { # ROW of a list
  local row
  for ((row = 0; row < $1; row++)); do press Down; done
  press Return
}
export_to() { # NAME ROW
  menu alt+f e
  choose_file "Save" "$@"
  answer "^Quorvex$" Return # "What is redacted was left out."
  expect "the file $1" test -s "$jobs_folder/$1"
}

start_printer
start_as_new_user
press F3
focus "^Open"
type_text Smith
press Return
answer "^Quorvex$" alt+y # it is to be made
focus "Total Quorvex.*Smith"
press F2
type_text "Quetzal Marmot was there."
press Return ctrl+Home shift+Right shift+Right alt+l d
focus "."
pick 2
focus "."
screenshot types
pick 9
focus "Total Quorvex.*Smith"
press F2 ctrl+Home ctrl+Right shift+Right
type_text "Zebulon " # what is typed in the place of a sealed name is as sealed
press Return
screenshot marked

menu ctrl+shift+p
answer "Create PDF" Return
focus "^Quorvex$"
screenshot told
answer "^Quorvex$" Return
export_to a.rtf 0
export_to a.txt 1
export_to a.not 3
export_to a.htm 4
export_to a.xml 6
expect "the PDF" has_text "$jobs_folder/Smith.pdf" "\*\{15\} was there."
menu ctrl+p
answer "^Print$" Return
expect "the printout" has_text "$spool/d00001-001" "\*\{15\} was there."
quit_program
pdftotext "$jobs_folder/Smith.pdf" "$jobs_folder/pdf.txt"
grep -rilE "quetzal|marmot|zebulon" "$home" --exclude="*.qvx" && fail "sealed words went out"
expect_equal "the transcript" "$(text_of "$jobs_folder/Smith.qvx" | head -1)" "Quetzal Zebulon was there."
