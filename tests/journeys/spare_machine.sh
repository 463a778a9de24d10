#!/bin/bash
# In mid-trial the cable goes to a spare machine and back. The program dies on the way, in the middle
# of an outline. All that is written comes once, and nobody is asked anything. A third machine holds
# strokes that may be another job's, and the reporter is told.
. "$(dirname "$0")/kit.bash"

passport=34
put_machine_away() {
  start_machine 0.05 $passport
  write_steno "!unplug"
  expect "the machine is put away" test ! -e "$home/writer"
  rm "$home/strokes"
}
put_machine_away
spare=$machine
put_machine_away
third=$machine
start_machine 0.05 $passport
first=$machine
change_to() { # MACHINE
  write_steno "!unplug"
  expect_log "is missing" $((++changes))
  machine=$1
  write_steno "!plug"
}
changes=0

start_as_new_user
quit_program
set_setting CurrentWriter $passport
set_setting StartStroke 0
set_setting RTName RT-trial
sed -i '/^SpellmodeStroke=/d' "$(settings)"
printf '%s\r\n' SpellmodeStroke=SPEL >>"$(settings)"
start_program
focus "Total Quorvex"
press ctrl+r
expect_log ": connected"
write_steno "STKPWHR- TKEUD KWROU SAOE -T KAR STPH-"
expect_strokes 7

change_to "$spare"
write_steno "-FRPBLGTS SPEL KAT SPEL RED PHOR"
expect_strokes 13
kill_program
write_steno "TPHEUPBG -FPLT"
start_program
focus "Total Quorvex"
press 1 # "Reopen"
focus "Total Quorvex.*RT"
press ctrl+r
expect_strokes 15

change_to "$first"
write_steno "STKPWHR- RED KAR STPH-"
expect_strokes 19

write_steno "!unplug"
expect_log "is missing" $((++changes))
machine=$third
write_steno "$(printf 'RED %.0s' {1..40}) @5 !plug"
expect_strokes 59
expect "a notice" window "^Quorvex$"
screenshot notice
answer "^Quorvex$" Return
write_steno "STKPWHR- KAT STPH-"
expect_strokes 62
focus "Total Quorvex.*RT"
stop_realtime
quit_program
expect_equal "strokes" "$(strokes_in_notes)" 62
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" \
  "Did you see the car? KAT red morning. Red car? Red$(printf ' red%.0s' {1..39}). Cat?"
