#!/bin/bash
# A morning with a title page, a slip into spell mode, a power cut and a look at what is left, and
# an afternoon behind lunch are one transcript with one title page and one certificate. So is what
# the notes give again. Whoever translates them after the power cut still gets what she has written
# meanwhile.
. "$(dirname "$0")/kit.bash"
need "$build/tests/make_transcript"

write_realtime() { # STROKES EXPECTED_NUMBER, in the one-button job
  local before
  before=$(grep -c ": connected" "$log")
  focus "Total Quorvex"
  press ctrl+r
  expect_log ": connected" $((before + 1))
  write_steno "$1"
  expect_strokes "$2"
}
end_session() {
  focus "Total Quorvex.*RT"
  stop_realtime
  quit_program
}
translate_notes() { # ANSWER to "That job already exists."
  focus "Total Quorvex"
  press ctrl+shift+r
  focus "^Translate notes"
  press alt+q alt+t
  focus "^Text$"
  type_text "RT-trial"
  answer "^Text$" Return
  focus "^Translate notes"
  screenshot dialog
  answer "^Translate notes" Return
  answer "^Quorvex$" "$1"
  answer "^Quorvex$" Return # the report
}
expect_text() { expect_equal "$1" "$(text_of "$(realtime_job)" | xargs)" "$2"; } # WHEN TEXT

start_machine
start_as_new_user
quit_program
echo "- The title page" | "$build/tests/make_transcript" "$jobs_folder/title.qvx"
echo "- The certificate" | "$build/tests/make_transcript" "$jobs_folder/certificate.qvx"
sed -i -E '/^(InitBlock|FinalBlock|SpellmodeStroke|RTName)=/d' "$(settings)"
printf '%s\r\n' InitBlock=title FinalBlock=certificate SpellmodeStroke=SPEL RTName=RT-trial \
  >>"$(settings)"

start_program
write_realtime "STKPWHR RED KAT SPEL * KAR" 6
kill_program
start_program
open_transcript RT-trial
screenshot opened
quit_program
expect_text "for who only opens it" "The title page Red cat car"

write_steno "TKOG"
start_program
for choice in alt+r alt+a alt+a; do translate_notes $choice; done
write_realtime "STPH" 8
end_session
whole="The title page Red cat car dog?"
expect_text "after the crash" "$whole The certificate"

start_program
write_realtime "STKPWHR RED STPH" 11
screenshot afternoon
end_session
whole+=" Red? The certificate"
expect_text "after lunch" "$whole"

# The reporter's last resort: all of it once more from the notes.
start_program
translate_notes alt+r
quit_program
expect_text "from the notes" "$whole"
