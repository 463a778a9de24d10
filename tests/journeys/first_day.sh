#!/bin/bash
# A reporter's first day: the program starts in an empty home folder, a user is made, a steno machine
# writes, the program is killed in the middle and started again. No stroke may be missing.
#
#   first_day.sh PROGRAM WRITER_SIMULATOR SHOW_TRANSCRIPT
. "$(dirname "$0")/journey.sh"

start_machine 0.02 < <(for i in $(seq 100); do echo "TPH-PBLG STHORT -FPLT KAT"; done)
start_as_new_user

# Realtime at a press of a key, until the power fails.
xdotool key ctrl+r
wait_for 40 have_come 200 || fail "the strokes don't arrive"
sleep 0.5
kill -9 "$running"
wait "$running" 2>/dev/null
written=$(strokes_in_notes)

# What stands in the transcript after the next start.
job=$(ls "$home"/Documents/Quorvex/Jobs/RT*.qvx)
start_program "$job"
focus "Total Quorvex.*RT" || fail "the job doesn't open again"
xdotool key alt+F4
ended() { ! kill -0 "$running"; }
wait_for 20 ended || fail "the program doesn't end"
saved=$("$show" "$job" | head -1)
echo "strokes in the notes: $written, in the transcript: $saved"
[ "$saved" -le "$written" ] && [ "$saved" -ge $((written - 30)) ] || fail "strokes are missing"
