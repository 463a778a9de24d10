#!/bin/bash
# After lunch the job is translated again before realtime goes on, and the power fails meanwhile,
# sooner or later. The morning is there each time, and once.
. "$(dirname "$0")/kit.bash"

start_machine
write_steno "KAT"
start_as_new_user
press ctrl+r
write_steno $(printf "KAT TKOG -FPLT %.0s" {1..100})
expect_strokes 301
focus "Total Quorvex.*RT"
stop_realtime
whole=$(text_of "$(realtime_job)" | xargs)

for delay in 0 0.05 0.1 0.2 0.4 1; do
  choose_job_again
  press alt+r
  sleep "$delay"
  kill_program
  start_program
  open_transcript "$(basename "$(realtime_job)" .qvx)"
  sleep 1
  screenshot "after_$delay"
  quit_program
  expect_equal "the text after $delay s" "$(text_of "$(realtime_job)" | xargs)" "$whole"
  start_program
done
quit_program
