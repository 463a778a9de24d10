#!/bin/bash
# After lunch realtime is to go on, and people speak already while the program asks what to do with
# the job. It is killed then, and the machine keeps nothing. The words are in the job all the same.
# So they are behind a title page that was prepared by hand, and when she presses Escape there.
. "$(dirname "$0")/kit.bash"

gemini=33
start_machine 0.05 $gemini
start_as_new_user
quit_program
set_setting CurrentWriter $gemini
start_program
focus "Total Quorvex"
press ctrl+r
focus "Total Quorvex.*RT"
expect "the writer" grep -q "on COM1: connected" "$log"
write_steno "KAT KAT"
expect_strokes 2
stop_realtime

choose_job_again
write_steno "TKOG TKOG TKOG"
has_kept() { [ "$(stat -c %s "$(notes)-waiting")" -eq $((16 + 16 * $1)) ]; }
expect "the strokes beside the notes" has_kept 3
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

title=$jobs_folder/Title.qvx
notes() { echo "${title%.qvx}.not"; }
has_text() { [ "$(text_of "$title" | xargs)" = "$1" ]; }
start_program
menu F3
focus "^Open"
type_text "Title.qvx"
press Return
answer "^Quorvex$" Return # "Create it?"
focus "Total Quorvex.*Title"
type_text "In the court"
press ctrl+F4
expect "the title page" has_text "In the court"

choose_job_again Title
write_steno "KAT KAT"
expect "the strokes beside the notes" has_kept 2
answer "^Quorvex$" Escape
answer "^Quorvex$" Return # "You have written 2 strokes while Quorvex asked."
screenshot escaped
press ctrl+F4
expect "her words" has_text "In the court Cat cat"

choose_job_again Title
write_steno "TKOG TKOG"
expect "the strokes beside the notes" has_kept 2
kill_program
start_program
choose_job_again Title
write_steno "KAR"
expect "the stroke beside the notes" has_kept 1
answer "^Quorvex$" alt+a # Append
write_steno "KAR"
expect_strokes 6
focus "Total Quorvex.*Title"
screenshot appended
stop_realtime
quit_program
expect_equal "the text" "$(text_of "$title" | xargs)" "In the court Cat cat Dog dog Car car"
expect "nothing waits any more" test ! -e "$(notes)-waiting"
