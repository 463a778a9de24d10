#!/bin/bash
# Two microphones are recorded beside the strokes, through a pause, a pulled cable and a crash, and
# the reporter listens afterwards.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/sound.bash"
need ffmpeg ffplay

first=$jobs_folder/RT-trial.wav
second=$jobs_folder/RT-trial_2.wav
last_stamp() { tail -c 4 "$(notes)" | od -An -td4 | xargs; }

start_machine
start_as_new_user
quit_program
set_setting RTName RT-trial
set_setting RecordAudio 1
set_setting AutoRestart 0
set_setting TotalAudioChannels 2
set_setting AudioDev0 0
set_setting AudioCfg0 07000100401F0000401F0000010008000000
printf 'AudioCfg1=0100010044AC000088580100020010000000\r\nAudioDev1=1\r\n' >>"$(settings)"

# Without a sound server the reporter is told, and writes on.
start_program
focus "Total Quorvex"
press ctrl+r
expect_log "Audio: there is no recording device"
answer "^Quorvex$" Return
write_steno "-T"
expect_strokes 1

start_sound_server
plug_in 0
plug_in 1
hum 0 500
hum 1 1500
focus "Total Quorvex"
press alt+a r
expect "the first microphone" has_pitch "$first" 500 1
expect "the second microphone" has_pitch "$second" 1500 1
has_pitch "$first" 1500 && fail "the channels are mixed"
expect_equal "formats" "$(soxi -e "$first") $(soxi -r "$second")" "u-law 44100"
write_steno "PHAPB"
expect_strokes 2
screenshot recording

# A stroke in a pause has the place where the recording stands.
press Pause
expect_log "Audio: paused"
write_steno "TKEUD SAOE"
expect_strokes 4
paused_at=$(last_stamp)
write_steno "RED"
expect_strokes 5
expect_equal "stamp in the pause" "$(last_stamp)" "$paused_at"
press Pause
expect "the recording goes on" lasts "$first" $((paused_at + 1000))

# No other microphone takes the place of one that is unplugged.
unplug 1
expect "the message" window "^Quorvex$"
screenshot unplugged
[[ $(xdotool getwindowfocus getwindowname) == Total* ]] || fail "it takes the keyboard"
answer "^Quorvex$" Return
plug_in 1
expect_log "Audio 2: the microphone is back"
expect "the second microphone again" has_pitch "$second" 1500 1
has_pitch "$second" 500 && fail "another microphone was recorded"

kill_program
before=$(milliseconds_of "$first")
cp "$first" "$home/before.wav"
start_program
focus "Total Quorvex"
press ctrl+r
expect_log ": connected" 2
expect "the recording goes on behind the crash" lasts "$first" $((before + 6000))
cmp -i 46 -n $((before * 8)) "$first" "$home/before.wav" || fail "audio was overwritten"
write_steno "KAR -FPLT"
expect_strokes 7
[ "$(last_stamp)" -gt $((before + 5000)) ] || fail "the stamps began anew"

focus "Total Quorvex"
press shift+F4
answer "^Quorvex$" alt+c
has_logged "Audio: stopped" && fail "Continue has stopped the recording"
focus "Total Quorvex"
press shift+F4
answer "^Quorvex$" Escape
expect_log "Audio: stopped"

focus "Total Quorvex"
in_background parec -d headphones.monitor --latency-msec=100 --raw --rate=8000 --channels=1 \
  "$home/heard.s16" </dev/null
press ctrl+Home F4
hears() { sox -r 8000 -c 1 "$home/heard.s16" "$home/heard.wav" && has_pitch "$home/heard.wav" 500 1; }
expect "the recording is heard" hears
press Pause
expect "silence" is_silent

# A film that somebody else has made of the job stays in sight and leaves the keyboard here.
rm "$first" "$second"
ffmpeg -loglevel error -f lavfi -i testsrc=duration=60:size=320x240 "${first%.wav}.avi"
press F4
expect "the film" window "RT-trial.avi"
is_typing_here() { [[ $(xdotool getwindowfocus getwindowname) == Total* ]]; }
expect "the keyboard" is_typing_here
screenshot film
press F4
expect_closed "RT-trial.avi"
