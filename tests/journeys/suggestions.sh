#!/bin/bash
# Two words are contracted from the list, a conflict is decided by digits, and Ardelis mends a
# misstroke. The translator then takes the conflict as it was taught.
. "$(dirname "$0")/kit.bash"

start_machine
start_as_new_user
quit_program
set_setting TranArdelis 1
set_setting VQUntran 1
start_program
focus "Total Quorvex"
press ctrl+r
write_steno "STKPWHR- HR- TPHOT S- STKPWAOEUFRPBLGZ KAT -FPLT STKPWHR- KHRAEUFPL -FPLT STKPWHR- TKOG -FPLT"
expect_strokes 13

focus "Total Quorvex.*RT"
press ctrl+Home ctrl+Right ctrl+Right ctrl+Right ctrl+g
focus "^STKPWAOEUFRPBLGZ =$"
type_text '\there\their'
answer "^STKPWAOEUFRPBLGZ =$" Return
focus "Total Quorvex.*RT"
press 1 0
press ctrl+Left ctrl+Left ctrl+Left alt+4
screenshot list
write_steno "STKPWHR- S- STKPWAOEUFRPBLGZ KAT -FPLT"
expect_strokes 18

stop_realtime
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)" | tr -s ' \n' ' ')" \
  "Won't is their cat. Claim. Dog. Is their cat. "
expect_equal "strokes in the transcript" "$(strokes_of "$(realtime_job)")" 18
