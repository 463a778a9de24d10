#!/bin/bash
# A transcript is edited while the machine writes into it, and a passage of it moves to another one.
# No stroke may be missing, and the passage takes its strokes along.
. "$(dirname "$0")/kit.bash"

start_machine 0.1
for i in $(seq 13); do
  write_steno "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT KAT -FPLT" # a question and its answer
done
start_as_new_user
press ctrl+r
expect_strokes 30

# A question and its answer go to another transcript, where something is typed behind them.
click 640 500
press ctrl+Home shift+Down shift+Down ctrl+x
other=$jobs_folder/Other.qvx
press F3
focus "Open"
type_text Other
press Return
answer "^Quorvex$" alt+y # it is to be made
focus "Total Quorvex.*Other"
press ctrl+v ctrl+End F2 # letters are text now, not commands
type_text " typed by hand 10 times"
press Return ctrl+Left ctrl+Left shift+Right
type_text "12 " # in the place of a number, digits pick nothing from the list
press ctrl+F4
expect "the other transcript is saved" test -s "$other"

# The machine has written all the time.
expect_strokes 104
focus "Total Quorvex.*RT"
stop_realtime
quit_program

expect_equal "strokes in the transcript" "$(strokes_of "$(realtime_job)")" 104
[ "$(strokes_of "$other")" -ge 6 ] || fail "the passage has lost its strokes"
text_of "$other" | grep -q "typed by hand 12 times" || fail "typed text is missing"
