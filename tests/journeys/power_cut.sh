#!/bin/bash
# The program is killed in mid-sentence, twice, and the reporter goes on in the same job. Every word
# stands in the transcript once, on its own strokes.
. "$(dirname "$0")/kit.bash"

go_on() { # the machine's strokes from then on are new to the program
  local before
  before=$(grep -c ": connected" "$log")
  start_program
  focus "Total Quorvex"
  press ctrl+r
  expect_log ": connected" $((before + 1))
}

start_machine
start_as_new_user
quit_program
set_setting RTName RT-trial
set_setting RealtimeDelay 600000 # the last word always waits for the next one

go_on
write_steno "-T PHAPB TKEUD SAOE RED KAR"
expect_strokes 6
kill_program

go_on
write_steno "KAT KAT"
expect_strokes 8
kill_program
# The power failed between the notes and the transcript: the last stroke comes once more, later.
last=$(mktemp)
tail -c 16 "$(notes)" | head -c 12 >"$last"
printf '\xff\xff\xff\x00' | cat "$last" - >>"$(notes)"

go_on
write_steno "PHAPB -FPLT"
expect_strokes 11
focus "Total Quorvex.*RT"
stop_realtime
quit_program

job=$(realtime_job)
expect_equal "text" "$(text_of "$job" | xargs)" "The man did see red car cat cat cat man."
expect_equal "steno" "$(steno_of "$job" | xargs)" \
  "The=-T man=PHAPB did=TKEUD see=SAOE red=RED car=KAR cat=KAT cat=KAT cat=KAT man=PHAPB .=-FPLT"
