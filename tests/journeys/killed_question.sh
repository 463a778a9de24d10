#!/bin/bash
# After lunch realtime is to go on, and people speak already while the program asks what to do with
# the job. It is killed then, and the machine keeps nothing. The words are in the job all the same.
. "$(dirname "$0")/kit.bash"

gemini=33
start_machine 0.05 $gemini
start_as_new_user
quit_program
set_setting CurrentWriter $gemini
start_program
focus "Total Quorvex"
press ctrl+r
write_steno "KAT KAT"
expect_strokes 2
focus "Total Quorvex.*RT"
stop_realtime

choose_job_again
write_steno "TKOG TKOG TKOG"
has_kept() { [ "$(stat -c %s "$(notes)-waiting")" -eq $((16 + 16 * 3)) ]; }
expect "the strokes beside the notes" has_kept
screenshot question
kill_program

start_program
open_transcript "$(basename "$(realtime_job)" .qvx)"
expect_strokes 5
sleep 1
screenshot given_back
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)" | xargs)" "Cat cat Dog dog dog"
expect "nothing waits any more" test ! -e "$(notes)-waiting"
