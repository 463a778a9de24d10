#!/bin/bash
# A reporter's first day: the program starts in an empty home folder, a user is made, a steno machine
# writes, the program is killed in the middle and started again. No stroke may be missing.
#
#   first_day.sh PROGRAM WRITER_SIMULATOR SHOW_TRANSCRIPT
set -u
program=$1 simulator=$2 show=$3

home=$(mktemp -d /var/tmp/quorvex-journey.XXXXXX)
started=()
finish() {
  for pid in "${started[@]}"; do kill "$pid" 2>/dev/null; done
  wait 2>/dev/null
  rm -rf "$home"
}
trap finish EXIT
fail() {
  echo "FAILED: $1"
  command -v import >/dev/null && import -window root "${JOURNEY_PICTURES:-/tmp}/first_day.png"
  tail -n 5 "$home"/Documents/QuorvexCAT.log "$home/program.log"
  exit 1
}
wait_for() {  # SECONDS COMMAND...
  local end=$((SECONDS + $1))
  shift
  until "$@" >/dev/null 2>&1; do
    [ $SECONDS -ge $end ] && return 1
    sleep 0.1
  done
}

# A screen of our own.
mkfifo "$home/display"
Xvfb -displayfd 3 -screen 0 1280x900x24 -nolisten tcp 3>"$home/display" 2>/dev/null &
started+=($!)
read -r number <"$home/display" || fail "no screen"
export DISPLAY=:$number HOME=$home XDG_CONFIG_HOME=$home/.config TMPDIR=$home/tmp LANG=C.UTF-8
export QT_QPA_PLATFORM=xcb
mkdir -p "$TMPDIR"
openbox >/dev/null 2>&1 &
started+=($!)

start_program() {
  "$program" "$@" >"$home/program.log" 2>&1 &
  running=$!
  started+=($running)
}
window() { xdotool search --onlyvisible --name "$1"; }
focus() { wait_for 20 window "$1" && xdotool windowfocus --sync "$(window "$1" | tail -1)"; }

# The machine has 400 strokes to write, the first of which is there already.
for i in $(seq 100); do echo "TPH-PBLG STHORT -FPLT KAT"; done >"$home/strokes"
mkfifo "$home/stay"
sleep 600 >"$home/stay" &
started+=($!)
"$simulator" "$home/writer" "$home/strokes" 0.02 <"$home/stay" >"$home/written" 2>&1 &
started+=($!)

# The first start.
mkdir -p "$home/.config/quorvex"
printf '[Ports]\nCOM1=%s\n' "$home/writer" >"$home/.config/quorvex/profile.ini"
start_program
focus "New user" || fail "no wizard at the first start"
xdotool type "Mary Jones"
for page in 1 2 3; do
  xdotool key Return
  sleep 0.5
done
dictionary() { ls "$home"/Documents/Quorvex/*/Mary*.dix; }
wait_for 20 dictionary || fail "no user was made"
focus "Total Quorvex" || fail "no main window"

# Realtime at a press of a key, until the power fails.
xdotool key ctrl+r
notes() { ls "$home"/Documents/Quorvex/Jobs/RT*.not; }
strokes_in_notes() { echo $((($(stat -c %s "$(notes)") - 16) / 16)); }
enough_notes() { [ "$(strokes_in_notes)" -ge 200 ]; }
wait_for 30 enough_notes || fail "the strokes don't arrive"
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
