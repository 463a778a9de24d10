#!/bin/bash
# While the machine writes, a question becomes a new speaker's words, who is then renamed.
. "$(dirname "$0")/kit.bash"

start_machine 0.1
for i in $(seq 13); do
  write_steno "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT KAT -FPLT" # a question and its answer
done
start_as_new_user
press ctrl+r
expect_strokes 20

click 640 500
press ctrl+Home Down Down Home Home ctrl+4 # on the label
focus "Speaker list"
type_text "MR. LEE"
answer "Speaker list" Return

focus "Total Quorvex"
press ctrl+4
focus "Speaker list"
press Right
focus "Speaker data"
type_text "MS. KIM"
answer "Speaker data" Return
answer "^Quorvex$" alt+a # in the whole document
answer "Speaker list" Escape

expect_strokes 104
focus "Total Quorvex.*RT"
stop_realtime
quit_program

expect_equal "strokes in the transcript" "$(strokes_of "$(realtime_job)")" 104
labels=$("$build/tests/show_transcript" "$(realtime_job)" --labels | grep . | head -4 | tr '\n' /)
expect_equal "the first labels" "$labels" "Q./A./MS. KIM/A./"
