#!/bin/bash
# The writer is missing at the start, then goes mute, then is switched off and on. The reporter is
# told each time, and all that is written once it is connected arrives.
. "$(dirname "$0")/kit.bash"

writer="Stentura 8000 on COM1"
start_machine
write_steno "!unplug"
start_as_new_user

press ctrl+r
expect_log "$writer: .*writer is missing"
focus "^Quorvex$"
screenshot missing
answer "^Quorvex$" alt+c  # "Unable to communicate with steno machine."
answer "^Quorvex$" Return # "Couldn't find writer."
screenshot given-up

write_steno "!plug -T PHAPB"
focus "Total Quorvex.*RT"
press ctrl+r
expect_strokes 2

write_steno "!mute TKEUD SAOE"
expect_log "$writer: no answer"
write_steno "!speak"
expect_strokes 4

write_steno "!unplug !restart -T RED KAR -FPLT -T KAT -FPLT @1 !plug"
expect_strokes 11

write_steno "!unplug"
expect_log "is missing" 3
press ctrl+F4
answer "^Quorvex$" alt+y
focus "^Quorvex$"
screenshot report
answer "^Quorvex$" Return
quit_program
# What it got last before it was switched off may be missing, so the next words stand apart.
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "The man did see The red car. The cat."
