#!/bin/bash
# A reporter comes from other systems: a transcript is picked from the list, a dictionary by
# browsing, and her files of version 8 follow. The transcript then goes out to another system and
# comes back with its words and strokes.
. "$(dirname "$0")/kit.bash"

# Presses keys on one page of the wizard, then Next. A choice is made a moment after its key.
page() { # [KEY...]
  focus "Conversion"
  [ $# -eq 0 ] || press "$@" sleep 0.4
  press alt+n sleep 0.4
}
system() { # NAME
  focus "Conversion"
  press Home
  type_text "$1"
  page
}
more_files() {
  focus "Conversion"
  press alt+m sleep 0.4
}
zeros() { head -c "$1" /dev/zero; }

start_as_new_user
quit_program
old=$home/c/QUORVEX
mkdir -p "$old/JOHN" "$home/c/2001"
printf '\n[Drives]\nC=%s\n' "$home/c" >>"$profile"
printf 'Q.\xF1 Caf\x82}\xF1 [KAT/]\xF1\r\nTHE COURT:\xF1  So.\xF1\r\n' >"$jobs_folder/Able.ABC"
printf 'x\x20\0\0x\x08\x40\x02x\x08\x40\x08x\x10\0\0x\x20\x20\0' >"$jobs_folder/able.stn"
printf '\xFE\xFE\x08..\x40..\x08..\3\x20\0\0\5cats' >"$jobs_folder/Words.mc"
printf '\5Court' >"$old/JOHN.US1"
{ printf '\1\0\1\0' && zeros 52 && printf '\x3F\0\0\0\x40\0\0\0\7\0\1\5older'; } >"$old/JOHN.DIX"
{ zeros 1536 && printf '\4\6\0\0' && zeros 10 && printf '\6\0\0\0\0\0\1\0\0\1' && zeros 12 && printf '\7Well?'; } >"$old/JOHN/Baker.eng"
printf '\0\x08\x40\x08\x0A\x1E\0\0' >"$old/JOHN/Baker.trk"
: >"$old/JOHN/Baker.nam"

start_program
focus "Total Quorvex"
press alt+f v
page alt+f
page alt+t
system StenoCAT
page alt+h
screenshot files
page space
expect "the converted transcript" test -s "$jobs_folder/Able.qvx"
converted=$(text_of "$jobs_folder/Able.qvx" && steno_of "$jobs_folder/Able.qvx")
[[ $converted == *"Café} KAT"*"So.=SO" ]] || fail "it has become: $converted"

more_files
page
page alt+d
system MicroCAT
page alt+l
press alt+w
focus "Open"
type_text Words.mc
answer "Open" Return
answer "^Quorvex$" alt+n # "Trim redundant dictionary entries?"
answer "^Quorvex$" alt+y # "Do you want to merge this dictionary into your main dictionary?"

more_files
page alt+q
page
page alt+m sleep 0.4 key alt+w
page space
expect "the transcript of version 8" test -s "$jobs_folder/Baker.QVX"
expect_equal "its strokes" "$(steno_of "$jobs_folder/Baker.QVX")" "Well?=KAT"

more_files
page alt+t
page alt+t
system XEC
page space
expect "the exported transcript" test -s "$jobs_folder/Able.trf"
mv "$jobs_folder/Able.trf" "$home/c/2001/Again.trf"
more_files
page alt+f
page
page
page alt+h
page space
expect "the transcript that came back" test -s "$jobs_folder/Again.qvx"
expect_equal "what came back" "$(steno_of "$jobs_folder/Again.qvx")" \
  "$(steno_of "$jobs_folder/Able.qvx" | sed 's/é}/e)/')"

more_files
page alt+t
page alt+d
system RTF
page space
screenshot finish
answer "Conversion" Return
quit_program
grep -qF 'KAT/S-}cats' "$jobs_folder"/Mary*.rtf || fail "the dictionary was not merged"
grep -qF 'STKPWH-}older' "$jobs_folder"/Mary*.rtf || fail "the dictionary of version 8 is missing"
