#!/bin/bash
# A phrase that is written twice gets a brief in a pop-up. The reporter drags that aside, asks for
# other strokes and writes them, and the keyboard stays with the transcript all the while.
. "$(dirname "$0")/kit.bash"

start_as_new_user
quit_program
set_setting AutoBrief 1
set_setting ABPop 1
start_machine
start_program
focus "Total Quorvex"
press ctrl+r

phrase="PHOE TOR SRAOE KEL"
write_steno "STKPWHR- $phrase SKP- $phrase SKP- KAT"
expect "the pop-up" window "^Briefs$"
focus "Total Quorvex.*RT"
transcript=$(xdotool getwindowfocus)
screenshot offered

place() { xdotool getwindowgeometry "$(window "^Briefs$")" | grep Position; }
has_moved() { [ "$(place)" != "$before" ]; }
before=$(place)
xdotool mousemove --window "$(window "^Briefs$")" 20 10 mousedown 1 mousemove_relative 300 200 mouseup 1
expect "the pop-up moves" has_moved
expect_equal "the window with the keyboard" "$(xdotool getwindowfocus)" "$transcript"

xdotool click 3
screenshot menu
press n
screenshot renewed
write_steno "PHO* -FPLT"
expect_strokes 14
stop_realtime
expect_closed "^Briefs$"
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)")" \
  "Motor vehicle and motor vehicle and cat motor vehicle."
