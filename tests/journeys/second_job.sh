#!/bin/bash
# The second job of a day, in a machine that holds the first one: what is written from the command
# on is on record, and what is written while the program is down as well.
. "$(dirname "$0")/kit.bash"
notes() { ls -t "$jobs_folder"/RT*.not | head -1; } # the present job's

start_machine 0.15
start_as_new_user
quit_program
set_setting RTName RT-first
start_program
focus "Total Quorvex"
press ctrl+r
write_steno "-T PHAPB TKEUD SAOE RED KAR -FPLT"
expect_strokes 7
focus "Total Quorvex.*RT"
stop_realtime
quit_program
rm "$jobs_folder"/RT-first.qvx

set_setting RTName RT-second
start_program
focus "Total Quorvex"
press ctrl+r
write_steno "KAT KAR KAT PHAPB RED PHOR" # within a second, and at once
expect "notes of the second job" test -e "$jobs_folder/RT-second.not"
expect_strokes 6
kill_program
write_steno "TPHEUPBG RED KAR" # "morning" begins before the crash
sleep 1

start_program
focus "Total Quorvex"
press 1 # "Reopen: RT-second"
focus "Total Quorvex.*RT-second"
press ctrl+r
expect_strokes 9
write_steno "PHAPB -FPLT"
expect_strokes 11
focus "Total Quorvex.*RT"
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" \
  "Cat car cat man red morning red car man."
