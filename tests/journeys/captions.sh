#!/bin/bash
# A captioner splits a script in two files into sentences, puts its sections in order and sends them
# between live lines. Viewers and the transcript get each line once.
. "$(dirname "$0")/kit.bash"
need "$build/tests/make_transcript"

start_machine
start_as_new_user
quit_program
mkdir "$home/air"
sed -i '/^TotalOutputs=/d' "$(settings)"
printf '%s\r\n' TotalOutputs=2 "Output0=4,1,1,1200,$home/air/File.cic" Output1=14 >>"$(settings)"
printf '%s\n' "S|Opening" "- Good evening.  Here is the news." "S|Closing" "- Good night." |
  "$build/tests/make_transcript" "$jobs_folder/news.qvx"
printf '%s\n' "S|Weather" "P|2,2" "M|Pop-on" "- Rain." |
  "$build/tests/make_transcript" "$jobs_folder/weather.qvx"

import=(Tab Tab Tab Tab Tab space) # at once, unlike the button's letter
is_on_air() { grep -qa -- "$1" "$home"/air/RT*.cic; }
expect_on_air() { expect "\"$1\" on the air" is_on_air "$1"; }

start_program
focus "Total Quorvex"
press ctrl+r
expect "the CART window" window "^CART window$"
write_steno "KAT -FPLT"
expect_on_air "Cat"
# The preview opens on the information bar, off the words and the newest strokes.
expect "the preview" window "^Closed captioning preview$"
eval "$(xdotool getwindowgeometry --shell "$(window "^Closed captioning preview$")")"
[ $((X + WIDTH)) -le 250 ] || fail "the preview reaches from $X to $((X + WIDTH))"
focus "Total Quorvex"

open_transcript news
press alt+t i
press shift+F12
answer "^Script list" "${import[@]}" Escape
focus "Total Quorvex"
open_transcript weather
press shift+F12
focus "^Script list"
press "${import[@]}" End ctrl+Up alt+s
focus "^Save"
type_text evening
answer "^Save" Return
expect_equal "the list" "$(tr -d '\r' <"$jobs_folder/evening.scl" | cut -d' ' -f1 | xargs)" \
  "[Quorvex Opening Weather Closing"
focus "^Script list"
press alt+c alt+l
focus "^Open"
type_text evening
answer "^Open" Return
focus "^Script list: evening"
screenshot list
answer "^Script list" Return

focus "Total Quorvex.*news"
press F12 F12 F12
focus "Total Quorvex.*weather"
write_steno "KAT KAT -FPLT"
expect_on_air "Cat cat"
press F12
expect_on_air $'Rain.\x14/'
focus "Total Quorvex.*news"
press F12
expect_on_air "Good night."
screenshot sent

press ctrl+F4
focus "Total Quorvex.*weather"
press ctrl+F4
focus "Total Quorvex.*RT"
stop_realtime
expect_closed "^CART window$"
quit_program
said="Cat. Good evening. Here is the news. Cat cat. Rain. Good night."
expect_equal "the transcript" "$(text_of "$(realtime_job)" | xargs)" "$said"
expect_equal "the captions" "$(grep -aoE '[A-Z][a-z ]+\.' "$home"/air/RT*.cic | xargs)" "$said"
