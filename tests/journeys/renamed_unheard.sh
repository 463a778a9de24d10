#!/bin/bash
# The next witness takes the stand while the cable is out. The reporter names her then, and the last
# words of the one before her come when the machine is back.
. "$(dirname "$0")/kit.bash"

passport=34
witness=STHEUPBS

start_machine 0.05 $passport
start_as_new_user
quit_program
set_setting CurrentWriter $passport
set_setting StartStroke 0
start_program
focus "Total Quorvex"
press ctrl+r
expect_log "on COM1: connected"
write_steno "$witness KAT"
expect_strokes 2
sleep 3
write_steno "!unplug $witness RED $witness TPOEPB"
expect_log "is missing"
sleep 3
press ctrl+4
focus "^Speaker list"
press Right
focus "^Speaker data"
type_text "MS. ROE"
answer "^Speaker data" Return
answer "^Quorvex$" alt+f # "Change the whole document, ... or from this point forward?"
answer "^Quorvex$" alt+n # "Has MS. ROE said what stands in the last paragraph?"
answer "^Speaker list" Escape
write_steno "!plug"
expect_strokes 6
focus "^Quorvex$"
screenshot question
answer "^Quorvex$" alt+y # "Does the new one belong to some of it?"
answer "^Pick one" Down Return
write_steno "$witness KAT"
expect_strokes 8
focus "Total Quorvex"
sleep 3
screenshot end
stop_realtime
quit_program
labels=$("$build/tests/show_transcript" "$(realtime_job)" --labels | grep . | tr '\n' /)
expect_equal "the speakers" "$labels" "THE WITNESS/THE WITNESS/MS. ROE/MS. ROE/"
