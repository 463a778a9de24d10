#!/bin/bash
# A reporter ends a sentence, begins a question and types a word by hand while she writes. Each key
# finds all that she has written before it, and her next strokes go on with the text as she has left
# it. Only "(Pause.)" stands by itself, though people speak on while she types it.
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
press ctrl+End ctrl+6
type_text "(Pau"
write_steno "TKOG"
expect_strokes 7
type_text "se.)"
write_steno "KAT"
expect_strokes 8
screenshot typing
stop_realtime
expect_equal "the text" "$(text_of "$(realtime_job)")" \
  $'Cat dog.  Cat\nDog dog so cat.\n(Pause.)\nDog cat'
quit_program
