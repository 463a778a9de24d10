#!/bin/bash
# The system ends the program in the midst of a job, while a dialog is open; later the screen goes
# first. Both times the transcript's own file holds every word that was written or typed. What the
# reporter has written on while the computer was busy with itself follows when the job goes on, and
# an outline that was cut in two is one word.
. "$(dirname "$0")/kit.bash"

start_machine
write_steno "KAT KAT -FPLT KAT"
start_as_new_user
press ctrl+r
expect_strokes 4
press ctrl+Home F2
type_text "Last second "
press shift+F5
focus "Go to"
kill -TERM "$running"
expect_end
expect_log "save user settings"

write_steno "KAR RED"

# A copy has no change log to help it.
words_of_copy() { cp "$(realtime_job)" "$home/copy.qvx" && text_of "$home/copy.qvx"; }
words_of_copy | grep -q "Last second Cat cat\.  Cat" || fail "words are missing: $(words_of_copy)"

set_setting RTName "$(basename "$(realtime_job)" .qvx)"
set_setting RealtimeDelay 60000
start_program
focus "Total Quorvex"
press ctrl+r
expect_strokes 6
write_steno "PHOR"
expect_strokes 7
kill -TERM "$running"
expect_end
words_of_copy | grep -q "car red more" || fail "words are missing: $(words_of_copy)"
write_steno "TPHEUPBG"
start_program
focus "Total Quorvex"
press ctrl+r
expect_strokes 8
focus "Total Quorvex.*RT"
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Last second Cat cat. Cat car red morning"

start_program "$(realtime_job)"
focus "Total Quorvex.*RT"
press ctrl+Home F2
type_text "Dark "
press shift+F5
focus "Go to"
kill "${started[0]}"
expect "the program ends" has_ended "$running"
words_of_copy | grep -q "Dark Last second" || fail "words are missing: $(words_of_copy)"
