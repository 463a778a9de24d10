#!/bin/bash
# A reporter tries one machine after the other, each on another kind of link, and writes with it.
. "$(dirname "$0")/kit.bash"
need umockdev-wrapper

passport=34 treal=25 diamante=41 usb_simulator=30

end_job() { # STROKES TEXT
  expect_strokes "$1"
  stop_realtime
  quit_program
  text_of "$(realtime_job)" | grep -qi "$2" || fail "\"$2\" isn't in: $(text_of "$(realtime_job)")"
  expect_equal "strokes" "$(strokes_in_notes)" "$1"
  # The next job may have the same name, and isn't to be missed.
  rm "$jobs_folder"/RT*
  sed -i '/^\[Live jobs\]/,/^\[/ { /^Mary Jones=/d }' "$profile"
}
start_realtime() {
  start_program
  focus "Total Quorvex"
  press ctrl+r
}

start_machine 0.05 $passport
echo "HookedKeyboard=Virtual core XTEST keyboard" >>"$profile"
start_as_new_user
quit_program

# A serial machine that numbers its strokes: those written without a cable come later.
set_setting CurrentWriter $passport
set_setting StartStroke 0
start_realtime
expect_log "Passport on COM1: connected"
write_steno "KAT @0.5 !unplug TPOEPB @1 !plug KAT"
end_job 3 "cat phone cat"

# The same over USB.
mkfifo "$home/usb-strokes"
in_background umockdev-wrapper "$build/tests/writer_simulator" "$home/usb" "$home/usb-strokes" 0.05 \
  $usb_simulator </dev/null >"$home/usb.log" 2>&1
exec {machine}>"$home/usb-strokes"
expect "the USB bus" test -e "$home/usb"
set_setting CurrentWriter $diamante
set_setting WriterRTDevice 1
UMOCKDEV_DIR=$(realpath "$home/usb") LD_PRELOAD=libumockdev-preload.so.0 start_program
focus "Total Quorvex"
press ctrl+r
expect_log "Diamante on USB: connected"
write_steno "TPOEPB @0.5 !unplug KAT @1 !plug KAT"
end_job 3 "phone cat cat"

# Chords on a keyboard reach no window as letters. Keys with Ctrl or Alt are commands and no strokes,
# so the journey's only keyboard can end realtime.
set_setting CurrentWriter $treal
start_realtime
expect_log "Treal: connected"
chord() { xdotool keydown "$@" keyup "$@"; }
chord s c p
chord w e v n i k
expect_strokes 2
count_windows() { xdotool search --onlyvisible --class quorvex | wc -l; }
windows=$(count_windows)
has_menu() { [ "$(count_windows)" -gt "$windows" ]; }
has_no_menu() { ! has_menu; }
press alt+g
expect "a menu" has_menu
press Escape
expect "the menu closes" has_no_menu
press ctrl+c Return ctrl+s
answer "^Scan for" Escape
stop_realtime
expect_equal "strokes" "$(strokes_in_notes)" 2
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)" | tr -d '[:space:]' | tr C c)" "catphone"
