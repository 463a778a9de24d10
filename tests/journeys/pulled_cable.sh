#!/bin/bash
# The cable of a machine that keeps nothing is pulled in mid-answer, and in again in the midst of the
# next question. Nobody's words join those of somebody else.
. "$(dirname "$0")/kit.bash"

gemini=33

start_machine 0.05 $gemini
start_as_new_user
quit_program
set_setting CurrentWriter $gemini
set_setting StartStroke 0
start_program
focus "Total Quorvex"
press ctrl+r
expect_log "on COM1: connected"
write_steno "KAT TPOEPB"
expect_strokes 2
write_steno "!unplug KAT"
expect_log "is missing"
write_steno "!plug"
expect_log "all is well again"
write_steno "TPOEPB KAT"
expect_strokes 4
sleep 2
screenshot written
kill_program
start_program "$(realtime_job)"
focus "Total Quorvex"
screenshot opened-again
quit_program
text_of "$(realtime_job)" | grep -iqx " *cat phone *" || fail "The first words don't stand alone"
text_of "$(realtime_job)" | grep -iqx " *phone cat *" || fail "The last words don't stand alone"
