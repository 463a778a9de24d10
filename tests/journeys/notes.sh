#!/bin/bash
# Steno notes: a window shows the strokes of a live job as they come. Afterwards some of them are
# found, copied and taken back, and the notes go out as text and come in again.
. "$(dirname "$0")/kit.bash"

has_strokes() { [ "$(strokes_in_notes)" = "$1" ]; }

start_machine
write_steno "STKPWHR- KAT TKOG STPH-"
start_as_new_user
press ctrl+r
expect_strokes 4
press shift+F3
answer "Open" Return
focus "Total Quorvex"
write_steno "-FRPBLGTS KAT -FPLT"
expect_strokes 7
press t
screenshot live
press ctrl+F4
stop_realtime
quit_program

start_program "$(notes)"
focus "Total Quorvex.*RT"
press r
focus "Steno strokes"
type_text "TKOG"
answer "Steno strokes" Return
focus "Total Quorvex"
press shift+Down ctrl+c ctrl+v
answer "^Quorvex$" alt+y
expect "two strokes are pasted" has_strokes 9
focus "Total Quorvex"
press End BackSpace
expect "the last one is removed" has_strokes 8

press alt+f e
focus "Save"
type_text tape.txt
answer "Save" Return
answer "Notes output" Return
expect "the text file" test -e "$jobs_folder/tape.txt"
expect_equal "steno" "$(cut -c 1-22 "$jobs_folder/tape.txt" | tr -d ' ' | xargs -d '\n')" \
  "STKPWHR KAT TKOG STPH FRPBLGTS KAT FPLT TKOG"
focus "Total Quorvex"
press alt+f i
focus "Open"
type_text tape.txt # its ending chooses the type of file
answer "Open" Return
expect "the text is imported" has_strokes 16
quit_program
