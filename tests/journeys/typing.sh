#!/bin/bash
# A reporter ends a sentence, begins a question and types a word by hand while she writes. Each key
# finds all that she has written before it, and her next strokes go on with the text as she has left
# it.
. "$(dirname "$0")/kit.bash"

start_machine
start_as_new_user
press ctrl+r
write_steno "KAT TKOG"
expect_strokes 2
press ctrl+period
write_steno "KAT"
expect_strokes 3
press ctrl+q
write_steno "TKOG TKOG"
expect_strokes 5
type_text " so "
write_steno "KAT"
expect_strokes 6
screenshot typing
stop_realtime
expect_equal "the text" "$(text_of "$(realtime_job)")" $'Cat dog.  Cat\nDog dog so cat'
quit_program
