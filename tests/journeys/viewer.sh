#!/bin/bash
# An attorney's viewer reads a file on a share that isn't there at first. The reporter is told, the
# viewer gets everything once the share is back, and a correction follows while the machine writes.
# After lunch the program has been started anew, and the morning is corrected all the same.
. "$(dirname "$0")/kit.bash"

start_machine 0.1
start_as_new_user
quit_program
share=$home/share
sed -i '/^TotalOutputs=/d' "$(settings)"
printf 'TotalOutputs=1\nOutput0=0,1,1,38400,%s\n' "$share/File.law" >>"$(settings)"
set_setting RTName RT-trial

write_steno "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT -FPLT"
start_program
focus "Total Quorvex"
press ctrl+r
expect_log "Output to .*law: Can't be reached"
screenshot trouble
mkdir "$share"
expect_log "Output to .*law: all is well again"
viewer_has() { grep -qaP -- "$1" "$share"/RT*.law; }
expect "the first line with its records" viewer_has '\x02F\x01\x03'
expect "the text that has waited" viewer_has 'Cat cat\?'

click 640 500
press ctrl+Home
type_text "Big "
write_steno "KAT KAT KAT KAT"
expect_strokes 11
press ctrl+End
expect "the corrected question" viewer_has 'Big [Cc]at cat\?\x02E\x03'

# What is written off the record stays there, though the next question is on it again.
switch_output() { # KEY
  focus "Total Quorvex"
  press shift+F2
  answer "^Edit toggles" "$1" Return
}
switch_output alt+8
write_steno "-FRPBLGTS TKOG TKOG -FPLT"
expect_strokes 15
press ctrl+Home
type_text "Very "
press ctrl+End
switch_output alt+7
write_steno "STKPWHR- KAT -FPLT -FRPBLGTS KAT"
expect_strokes 20
expect "the question after the pause" viewer_has 'Cat\.[^\x02]*\x02F\x02\x03'
viewer_has '[Dd]og|Very' && fail "the viewer has words that were off the record"
screenshot off_the_record

main="Total Quorvex.*RT"
focus "$main"
stop_realtime
quit_program
start_program
open_transcript RT-trial
press ctrl+Home End Left
type_text " indeed"
press ctrl+F4
before=$(grep -c ": connected" "$log")
focus "Total Quorvex"
press ctrl+r
answer "^Quorvex$" Return # the machine's last stroke
expect_log ": connected" $((before + 1))
expect "what was mended at lunch" viewer_has '[Cc]at cat indeed\?\x02E\x03'
screenshot after_lunch

# The share is gone when the system ends the program, and the run-time folder goes with the log-out.
mv "$share" "$share-away"
write_steno "-FRPBLGTS KAT KAT KAT KAT -FPLT"
expect_strokes 26
expect_log "Output to .*law: Connection lost"
kill -TERM "$running"
expect_end
rm -r "$XDG_RUNTIME_DIR" && mkdir -m 700 "$XDG_RUNTIME_DIR"
mv "$share-away" "$share"
start_program
focus "Total Quorvex"
press ctrl+r
expect "what was said before the log-out" viewer_has 'A\.   Cat cat cat cat'
