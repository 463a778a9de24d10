#!/bin/bash
# An attorney reads one word a second, so the end of a job is still on its way when the reporter
# leaves. The program waits for that, and comes back when somebody starts it again. What a reader
# who is away still lacks, she is told when she leaves and afterwards; it comes with its own job.
. "$(dirname "$0")/kit.bash"

start_machine
start_as_new_user
quit_program
share=$home/share
mkdir "$share"
sed -i '/^TotalOutputs=/d' "$(settings)"
printf 'TotalOutputs=1\nOutput0=0,1,1,38400,%s,0,0,1,0,0,0,0,0,0,0,0,0,0,0,0,60\n' \
  "$share/File.law" >>"$(settings)"

words_at_reader() { grep -aoi "$2" "$share/$1.law" | wc -l; } # JOB WORD
has_words() { [ "$(words_at_reader "$1" "$2")" -eq "$3" ]; }
has_strokes() { [ "$(stat -c %s "$jobs_folder/$1.not")" -ge $((16 + 16 * $2)) ]; } # JOB COUNT
begin_job() { # NAME
  set_setting RTName "$1"
  start_program
  focus "Total Quorvex"
  press ctrl+r
}
leave() { menu alt+F4; }

write_steno $(printf "KAT %.0s" {1..24})
begin_job Smith
expect "24 strokes" has_strokes Smith 24
focus "Total Quorvex.*Smith"
stop_realtime
leave
expect "the words that are still to come" window "^Please wait$"
screenshot sending
in_background "$program" </dev/null >>"$home/program.log" 2>&1
answer "^Total Quorvex$" alt+n # no second copy
expect_closed "^Please wait$"
has_words Smith cat 24 && fail "nothing was left to wait for"
leave
expect_end
has_words Smith cat 24 || fail "the reader lacks words: $(words_at_reader Smith cat) of 24"

begin_job Jones
answer "^Quorvex$" Return # the machine's last stroke
write_steno "TKOG TKOG TKOG"
expect "the reader's words" has_words Jones dog 3
mv "$share" "$share-away"
write_steno "TKOG TKOG"
expect "5 strokes" has_strokes Jones 5
expect_log "Output to .*law: Connection lost"
focus "Total Quorvex.*Jones"
stop_realtime
leave
focus "^Quorvex$"
screenshot reader_away
answer "^Quorvex$" Return # stay
open_transcript Jones
sleep 1 # the status bar follows
screenshot open_anew
leave
expect_end

begin_job Miller
answer "^Quorvex$" Return
mv "$share-away" "$share"
write_steno "KAT KAT"
expect "the next job's words" has_words Miller cat 2
screenshot next_job
has_words Jones dog 3 || fail "the end of a job came with another one"
focus "Total Quorvex.*Miller"
stop_realtime
leave
expect_end

begin_job Jones
answer "^Quorvex$" Return
expect "the end of its job" has_words Jones dog 5

# The system doesn't wait for readers, who get the rest at once.
write_steno $(printf "KAT %.0s" {1..12})
expect "17 strokes" has_strokes Jones 17
focus "Total Quorvex.*Jones"
stop_realtime
leave
expect "the words that are still to come" window "^Please wait$"
kill -TERM "$running"
expect_end
has_words Jones cat 12 || fail "the reader lacks words: $(words_at_reader Jones cat) of 12"
