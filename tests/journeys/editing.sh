#!/bin/bash
# A transcript is edited while the machine writes into it, and a passage of it moves to another one.
# No stroke may be late or missing, and the passage takes its strokes along.
#
#   editing.sh PROGRAM WRITER_SIMULATOR SHOW_TRANSCRIPT
. "$(dirname "$0")/journey.sh"

# Five strokes a second.
start_machine 0.2 < <(for i in $(seq 13); do
  echo "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT KAT -FPLT" # a question and its answer
done)
start_as_new_user
xdotool key ctrl+r
wait_for 40 have_come 30 || fail "the strokes don't arrive"

# A question and its answer go to another transcript, where something is typed behind them.
xdotool mousemove 640 500 click 1
xdotool key ctrl+Home shift+Down shift+Down ctrl+x
sleep 0.3
"$program" "$home/Other.qvx" &
focus "Total Quorvex.*Other" || fail "the other transcript doesn't open"
xdotool key ctrl+v ctrl+End F2 # letters are text now, not commands
xdotool type " typed by hand"
xdotool key Return
sleep 0.3
xdotool key ctrl+F4
wait_for 10 test -s "$home/Other.qvx" || fail "the other transcript isn't saved"

# The machine has written all the time.
all_written() { grep -q written "$home/written"; }
wait_for 40 all_written || fail "the machine doesn't get rid of its strokes"
sleep 1
focus "Total Quorvex.*RT"
xdotool key ctrl+F4
focus "^Quorvex$" && xdotool key alt+y # "Would you like to stop the translation?"
sleep 1
xdotool key Return # the report
sleep 1
focus "Total Quorvex" && xdotool key alt+F4
ended() { ! kill -0 "$running"; }
wait_for 20 ended || fail "the program doesn't end"

job=$(ls "$home"/Documents/Quorvex/Jobs/RT*.qvx)
written=$(strokes_in_notes)
saved=$("$show" "$job" | head -1)
other=$("$show" "$home/Other.qvx")
echo "strokes in the notes: $written, in the transcript: $saved; the other one: $other"
[ "$saved" -eq "$written" ] && [ "$written" -ge 103 ] || fail "strokes are missing"
[ "$(head -1 <<<"$other")" -ge 6 ] || fail "the passage has lost its strokes"
grep -q "typed by hand" <<<"$other" || fail "typed text is missing"
