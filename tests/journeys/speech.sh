#!/bin/bash
# A voice writer dictates, teaches a surname, and listens to the job after reopening it. The court's
# own player takes over where there is no recording.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/sound.bash"
need flite pgrep pkg-config

time_of_day() { echo $((($(date +%s%3N) - $(date -d 00:00 +%s%3N)))); }
utterances=0
say() { # WORDS; returns when they have been recognised
  flite -voice rms -t "$1" -o "$home/said.wav"
  sox "$home/said.wav" -r 44100 -t raw "$home/said" pad 0.5 0.5
  began=$(time_of_day)
  pacat -d room --raw --rate=44100 --channels=1 --channel-map=aux0 --no-remix --latency-msec=300 \
    "$home/said"
  ended=$(time_of_day)
  expect "\"$1\" is recognised" has_logged "Speech: Final result" $((++utterances))
}
speech_menu() { focus "Total Quorvex" && press alt+a h "$1"; }
player_heard() { [ "$(tail -n "$1" "$home/player.log" | xargs)" = "$2" ]; }

printf '#!/bin/sh\nexec cat >>%s\n' "$home/player.log" >"$home/player"
chmod +x "$home/player"
printf '[User Info]\nFTR=1\nFTRPlayer=%s\n' "$home/player" >>"$profile"
start_as_new_user
quit_program
set_setting CurrentWriter 26
set_setting WriterLanguage 9
set_setting RTName RT-trial
set_setting AutoRename 0
set_setting AutoSpell 0

# Without a microphone there is one message, and the job can go on once there is one.
model=$(pkg-config --variable=modeldir pocketsphinx)/en-us
cp -rs "$model" "$home/model"
rm "$home/model/en-us/mdef"
head -c 5000 "$model/en-us/mdef" | tr 'B' 'X' >"$home/model/en-us/mdef"
sed -i "s|^FTR=1|&\nSpeechModel=$home/model|" "$profile"
start_program
focus "Total Quorvex"
press ctrl+r
expect_log "There is no microphone"
answer "^Quorvex$" Return
start_sound_server
plug_in 0
pactl set-default-source microphone0

# The recogniser's library crashes on this model, and takes no job with it.
speech_menu i
expect_log "The speech model is damaged"
answer "^Quorvex$" Return
ln -sf "$model/en-us/mdef" "$home/model/en-us/mdef"

# What is said while it opens is written.
speech_menu i
say "good morning ladies and gentlemen"
expect_log "The microphone is on"
press Pause # off the record, which also holds when nothing is recorded
expect_log "The microphone is off"
press Pause
expect_log "The microphone is on" 2
press Pause
expect_log "The microphone is off" 2
press alt+a r
expect_log "Audio: recording"
speech_menu i
expect_log "The microphone is on" 3
focus "Total Quorvex"
press Pause # and back on the record with the same key
expect_log "The microphone is off" 3
press Pause
expect_log "The microphone is on" 4
say "the witness said that he was driving home from work"
first_began=$began first_ended=$ended

focus "Total Quorvex"
press ctrl+d
focus "spoken|Quorvex"
type_text "Brandolini"
press Return
focus "BRANDOLINI ="
type_text "Brandolini"
answer "BRANDOLINI =" Return
expect_log "Training missing words: 1"
kill -9 "$(pgrep -P "$running" -f -- --recognize)" # the next one is taught the surname again
say "then the officer spoke to brandolini about the accident"
focus "Total Quorvex"
stop_realtime
text=$(text_of "$(realtime_job)")
[[ $text == *"ladies and gentlemen"*"was driving home from work"*"spoke to Brandolini about"* ]] ||
  fail "the text: $text"
driving=$("$build/tests/show_transcript" "$(realtime_job)" --times | awk '$2 == "DRIVING" { print $1 }')
((first_began < driving && driving < first_ended)) || fail "the time of a word: $driving"
# The room's recording is silent up to its first word, whose stamp leads there.
stamp=$("$build/tests/show_transcript" "$(realtime_job)" --times |
  awk '$2 == "WITNESS" { print before } { before = $3 }')
sox "$jobs_folder/RT-trial.wav" "$home/spoken.wav" silence 1 0.01 2%
late=$((stamp - $(milliseconds_of "$jobs_folder/RT-trial.wav") + $(milliseconds_of "$home/spoken.wav")))
((-300 < late && late < 300)) || fail "the first word's stamp is $late ms late"
rm "$jobs_folder/RT-trial.wav"
focus "Total Quorvex"
press alt+F4
answer "^Quorvex$" alt+y # "Do you wish to save your speech files data?"
expect_end
grep -qi brandolini "$(dirname "$(settings)")"/*.voc || fail "the surname is not kept"
! grep -qiE "witness|driving|brandolini" "$log" "$home/program.log" || fail "words in the log"

start_program "$(realtime_job)"
focus "RT-trial"
press ctrl+Home
speech_menu p
expect "the dictation is played" is_playing
speech_menu o
expect "silence" is_silent

start=$("$build/tests/show_transcript" "$(realtime_job)" --times | awk '{ print $1; exit }')
press F4
expect "the court's player starts three seconds before the word" player_heard 2 \
  "position $(date -u -d @$(((start - 3000) / 1000)) +%T).000 play"
press shift+F4 Pause
expect "it halts" player_heard 2 "halt halt"
quit_program
expect "the link closes" player_heard 1 close
