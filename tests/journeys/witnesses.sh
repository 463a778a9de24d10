#!/bin/bash
# In the afternoon another witness takes the stand, so the speaker has another name from there on.
# At last she is deleted from the list. The notes, which are translated once more, give everybody
# again.
. "$(dirname "$0")/kit.bash"

rename_speaker() { # NAME ANSWER.., for who speaks at the cursor
  focus "Total Quorvex"
  press ctrl+4
  focus "Speaker list"
  press Right
  focus "Speaker data"
  type_text "$1"
  answer "Speaker data" Return
  for key in "${@:2}"; do answer "^Quorvex$" "$key"; done
  screenshot "$1"
  answer "Speaker list" Return # which only closes it
}
labels() { "$build/tests/show_transcript" "$(realtime_job)" --labels | grep . | tr '\n' /; }

start_machine
start_as_new_user
press ctrl+r
write_steno "STHEUPBS KAT -FPLT STHORT RED -FPLT STHEUPBS KAT -FPLT"
expect_strokes 9
click 640 500
press ctrl+Home
rename_speaker "MR. LEE" alt+a # in the whole document
write_steno "STHORT RED -FPLT STHEUPBS KAT -FPLT"
expect_strokes 15
press ctrl+End
rename_speaker "MS. ROE" alt+f alt+n # from here on, and not for the last words
write_steno "STHORT RED -FPLT STHEUPBS KAT -FPLT"
expect_strokes 21
focus "Total Quorvex"
press ctrl+End ctrl+4
focus "Speaker list"
press alt+e
screenshot deleted
answer "Speaker list" Escape
write_steno "STHORT RED -FPLT STHEUPBS KAT -FPLT"
expect_strokes 27
focus "Total Quorvex.*RT"
stop_realtime
quit_program
day="MR. LEE/THE COURT/MR. LEE/THE COURT/MR. LEE/THE COURT/MS. ROE/THE COURT/THE WITNESS/"
expect_equal "the labels" "$(labels)" "$day"

start_program
focus "Total Quorvex"
press ctrl+shift+r
focus "^Translate notes"
press alt+q alt+t
focus "^Text$"
type_text "$(basename "$(realtime_job)" .qvx)"
answer "^Text$" Return
answer "^Translate notes" Return
answer "^Quorvex$" alt+r # in place of the old transcript
answer "^Quorvex$" Return # the report
screenshot translated
quit_program
expect_equal "the labels from the notes" "$(labels)" "$day"
