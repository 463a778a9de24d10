#!/bin/bash
# An untranslate is defined once while the machine writes: all its places change, the next stroke
# reads so too, and Unglobal takes a global back. A picked word is kept for the job while the
# sentence goes on.
. "$(dirname "$0")/kit.bash"

start_machine
start_as_new_user
press ctrl+r
write_steno "STKPWHR- SKWRAOEUFPBLGZ KAT SKWRAOEUFPBLGZ KAT -FPLT"
expect_strokes 6

focus "Total Quorvex.*RT"
press ctrl+Home ctrl+g
focus "^SKWRAOEUFPBLGZ =$"
press ctrl+Down
focus "^SKWRAOEUFPBLGZ KAT =$"
press ctrl+Up
focus "^SKWRAOEUFPBLGZ =$"
type_text "giant"
screenshot dialog
answer "^SKWRAOEUFPBLGZ =$" ctrl+j
write_steno "SKWRAOEUFPBLGZ -FPLT STKPWHR- TKPWEUFB KAT KAT"
expect_strokes 12

focus "Total Quorvex.*RT"
press ctrl+Home ctrl+Right ctrl+g
focus "^KAT =$"
type_text "kitten"
answer "^KAT =$" Return
focus "Total Quorvex.*RT"
screenshot replaced
press ctrl+shift+g
answer "^Pick" Return

focus "Total Quorvex.*RT"
press ctrl+Home Down alt+5
write_steno "TKPWEUFB -FPLT"
expect_strokes 14
screenshot picked
press 4

stop_realtime
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)" | tr -s ' \n' ' ')" \
  "Giant cat giant cat. Giant. Give cat cat give. "
expect_equal "strokes in the transcript" "$(strokes_of "$(realtime_job)")" 14
