#!/bin/bash
# Entries are added, changed, deleted and brought back in the dictionary window while the machine
# writes. The next stroke uses each change, and a crash loses none.
. "$(dirname "$0")/kit.bash"
need pdftotext

# In a transcript F9 lists the job's dictionaries, elsewhere the files. The main one is chosen.
open_dictionary() {
  press F9
  answer "^(Dictionaries|Open File)" Return
  focus "Total Quorvex.*Mary"
}
go_to() { # STROKE
  press shift+F5
  focus "Steno strokes"
  type_text "$1"
  answer "Steno strokes" Return
  focus "Total Quorvex"
}
written=0
write_and_wait() { # STROKE...
  write_steno "$@"
  expect_strokes $((written += $#))
}
is_journalled() { grep -qa "$1" "$(dirname "$(dictionary)")"/Mary*.MOD; }

start_machine
start_as_new_user
press ctrl+r
write_and_wait KAT -FPLT
open_dictionary

go_to kat
press Return
focus "Entry properties"
type_text "tomcat"
answer "Entry properties" Return
expect "the changed entry" is_journalled tomcat
write_and_wait KAT -FPLT

focus "Total Quorvex"
press ctrl+d
focus "Steno strokes"
type_text "skwaf"
press Return
focus "^SKWAF ="
type_text "squab"
answer "^SKWAF =" Return
expect "the new entry" is_journalled squab
write_and_wait SKWAF -FPLT

focus "Total Quorvex"
press Delete ctrl+z
go_to kwe
press Delete ctrl+z ctrl+y
go_to kat # by then the keys have been worked off
write_and_wait KWE -FPLT
screenshot window

press ctrl+F4
focus "Total Quorvex.*RT"
stop_realtime
steno_of "$(realtime_job)" | grep -qi "^tomcat=KAT" || fail "the changed entry wasn't used"
steno_of "$(realtime_job)" | grep -qi "^squab=SKWAF" || fail "the new entry wasn't used"
! text_of "$(realtime_job)" | grep -qi question || fail "the deleted entry was used"

# One more change that only the journal has.
open_dictionary
go_to kat
press Return
focus "Entry properties"
type_text "wildcat"
answer "Entry properties" Return
expect "the last change" is_journalled wildcat
kill_program

start_program "$(dictionary)"
focus "Total Quorvex.*Mary"
press ctrl+shift+p
answer "Print" Return
pdf="$jobs_folder/$(basename "$(dictionary)" .dix).pdf"
expect "the PDF" test -f "$pdf"
pdftotext -layout "$pdf" "$home/printed.txt"
grep -qE "^ *KAT +wildcat" "$home/printed.txt" || fail "the last change is lost"
grep -qE "^ *SKWAF +squab" "$home/printed.txt" || fail "the new entry is lost"
! grep -qE "^ *KWE +question" "$home/printed.txt" || fail "the deleted entry is back"
quit_program
