#!/bin/bash
# The start of a transcript is corrected and gets a form, by keys alone, while the machine goes on
# writing at its end.
. "$(dirname "$0")/kit.bash"

write_exchanges() { # COUNT of questions with their answer, eight strokes each
  for i in $(seq "$1"); do write_steno "STKPWHR- -T KAT STPH- -FRPBLGTS TPAOEUF TKOG -FPLT"; done
}
main="Total Quorvex.*RT"

start_machine 0.1
write_exchanges 3
start_as_new_user
press ctrl+r
expect_strokes 24
write_exchanges 12
focus "$main"

# "Five dog." in the first answer becomes a number and a possessive.
press ctrl+Home F5
focus "Find/replace"
type_text five
screenshot find
answer "Find/replace" Return
focus "$main"
press ctrl+n
focus "Number conversion"
press alt+n
screenshot number
answer "Number conversion" Return
focus "$main"
press Right ctrl+apostrophe

# A blank behind it is defined and filled in.
press End alt+i b
focus "Add blank"
type_text "Place"
press alt+c
screenshot blank
answer "Add blank" Return
focus "$main"
press alt+i f
focus "Fill in blank: Place"
type_text "reno"
screenshot fill
answer "Fill in blank" Return

# All cats so far become birds.
focus "$main"
press ctrl+Home F5
focus "Find/replace"
type_text cat
press Tab
type_text bird
answer "Find/replace" Return
focus "^Quorvex$"
screenshot replace
answer "^Quorvex$" alt+a # all
answer "^Quorvex$" alt+y # stop at the end
answer "^Quorvex$" Return # the count

expect_strokes 120
focus "$main"
screenshot scoped
stop_realtime
quit_program

job=$(realtime_job)
expect_equal "strokes in the transcript" "$(strokes_of "$job")" 120
text_of "$job" | grep -q "5 dog's.RENO" || fail "the first answer is not corrected: $(text_of "$job")"
[ "$(text_of "$job" | grep -c bird)" -ge 3 ] || fail "the cats are still there"
