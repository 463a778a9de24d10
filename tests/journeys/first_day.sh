#!/bin/bash
# A reporter's first day: the program starts in an empty home folder, a user is made, a steno machine
# writes, and the job is closed. It reads as it was written.
. "$(dirname "$0")/kit.bash"

start_machine
write_steno "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT -FPLT"
start_as_new_user

press ctrl+r
expect_strokes 7
screenshot writing
stop_realtime
quit_program

expect_equal "strokes" "$(strokes_of "$(realtime_job)")" 7
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Cat cat? Cat."
