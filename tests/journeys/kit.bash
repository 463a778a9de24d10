# What every journey needs: a home folder, a screen and a steno machine of its own, and words for
# what a person does and sees. A journey begins with
#
#   . "$(dirname "$0")/kit.bash"
#
# and is run as `bash tests/journeys/NAME.sh BUILD_FOLDER`. Whatever waits here ends the journey as
# a failure when it waits in vain. Keys for one window need no pause between them; before keys for
# another one, `focus` it.
#
#   JOURNEY_PICTURES=FOLDER   where pictures go; BUILD_FOLDER/pictures unless set
#   JOURNEY_PATIENCE=SECONDS  how long anything is waited for; 60 unless set
#   JOURNEY_KEEP=1            leaves the home folder for a look afterwards
set -u
journey=$(basename "$0" .sh)
build=$(realpath "${1:-build/release}")
program=$build/quorvex
pictures=${JOURNEY_PICTURES:-$build/pictures}
patience=${JOURNEY_PATIENCE:-60}

home=$(mktemp -d /var/tmp/quorvex-journey.XXXXXX)
jobs_folder=$home/Documents/Quorvex/Jobs
log=$home/Documents/QuorvexCAT.log
profile=$home/.config/quorvex/Quorvex.ini

# --- Processes

started=()
# Runs a command beside the journey and ends it with the journey. Its id is in $! afterwards.
in_background() {
  "$@" <&0 &
  started+=($!)
}
has_ended() { ! kill -0 "$1"; }

finish() {
  # The screen, started first, goes last and by itself: it has a socket to take away.
  # The id of what has ended before may be somebody else's by now.
  local alive
  alive=$(jobs -p)
  for pid in "${started[@]:1}"; do grep -qx "$pid" <<<"$alive" && kill -9 "$pid"; done
  kill "${started[@]:0:1}"
  wait "${started[@]}"
  if [ -n "${JOURNEY_KEEP:-}" ]; then echo "The home folder: $home"; else rm -rf "$home"; fi
} 2>/dev/null
trap finish EXIT
trap 'exit 1' INT TERM

# --- Expecting

screenshot() { # NAME
  mkdir -p "$pictures" && timeout 20 import -window root "$pictures/$journey-$1.png"
}

fail() { # MESSAGE
  {
    echo "FAILED in line ${BASH_LINENO[-2]}: $1"
    [ ${#started[@]} -gt 0 ] && screenshot failed && echo "See $pictures/$journey-failed.png"
    tail -n 8 "$log" "$home/program.log" 2>/dev/null
  } >&2
  exit 1
}

need() { # PROGRAM...
  local tool
  for tool; do command -v "$tool" >/dev/null || fail "$tool is missing"; done
}

# Tries a command until it succeeds. Give it a function where something must be looked up anew.
expect() { # WHAT COMMAND...
  local what=$1 end=$((SECONDS + patience))
  shift
  until "$@" >/dev/null 2>&1; do
    [ $SECONDS -lt $end ] || fail "waited in vain: $what"
    sleep 0.1
  done
}

has_logged() { [ "$(grep -cE -- "$1" "$log")" -ge "${2:-1}" ]; }
expect_log() { expect "\"$1\" in the log" has_logged "$@"; } # PATTERN [TIMES]
expect_equal() { [ "$2" = "$3" ] || fail "$1: \"$2\" in place of \"$3\""; } # WHAT FOUND EXPECTED

# --- Windows, known by a pattern for their title

window() { xdotool search --onlyvisible --name "$1"; }
no_window() { ! window "$1"; }
has_focus() {
  local id
  id=$(window "$1" | tail -1) && [ -n "$id" ] || return 1
  [ "$(xdotool getwindowfocus)" = "$id" ] || ! xdotool windowactivate "$id"
}
focus() { expect "the window \"$1\"" has_focus "$1"; }
expect_closed() { expect "the window \"$1\" closes" no_window "$1"; }

press() { xdotool key "$@"; } # KEY...: ctrl+r Return alt+F4
type_text() { xdotool type -- "$1"; }
click() { xdotool mousemove "$1" "$2" click "${3:-1}"; } # X Y [BUTTON]

# Waits for a dialog, presses keys in it and waits until it is gone. Messages are titled "^Quorvex$".
answer() { # TITLE KEY...
  local title=$1 id
  shift
  focus "$title"
  id=$(xdotool getwindowfocus)
  press "$@"
  expect "the window \"$title\" closes" is_gone "$title" "$id"
}
is_gone() { ! window "$1" | grep -qx "$2"; }

menu() { # KEY... in the main window
  focus "Total Quorvex"
  press "$@"
}
choose_file() { # TITLE NAME [ROW of its type, from 0]
  local row
  focus "$1"
  press alt+n Tab
  for ((row = 0; row < ${3:-0}; row++)); do press Down; done
  press alt+n ctrl+a
  type_text "$2"
  answer "$1" Return
}
open_transcript() { # NAME
  menu F3
  focus "^Open"
  type_text "$1.qvx"
  answer "^Open" Return
  focus "Total Quorvex.*$1"
}
choose_folder() { # FOLDER
  focus "folder"
  type_text "$1"
  answer "folder" Return
}

# --- The program

start_program() { # [FILE]
  in_background "$program" "$@" </dev/null >>"$home/program.log" 2>&1
  running=$!
}

# The first start makes the user Mary Jones, and ends with the main window in front.
start_as_new_user() {
  start_program
  focus "New user"
  type_text "Mary Jones"
  answer "New user" Return Return Return
  expect "a new user's dictionary" dictionary
  focus "Total Quorvex"
}

expect_end() {
  expect "the program ends" has_ended "$running"
  wait "$running" || fail "the program ended with status $?"
}
quit_program() {
  focus "Total Quorvex"
  press alt+F4
  expect_end
}
kill_program() {
  kill -9 "$running"
  wait "$running"
  return 0
} 2>/dev/null

# Chooses a job that exists for realtime, that of the last session unless it is named, up to the
# question what to do with it: "That job already exists."
choose_job_again() { # [NAME]
  focus "Total Quorvex"
  press ctrl+shift+r
  focus "^Translate notes"
  press alt+r alt+t
  focus "^Text$"
  type_text "${1:-$(basename "$(realtime_job)" .qvx)}"
  answer "^Text$" Return
  answer "^Translate notes" Return
  focus "^Quorvex$"
}

# Closes the transcript in front, into which the machine writes.
stop_realtime() {
  press ctrl+F4
  answer "^Quorvex$" alt+y  # "Would you like to stop the translation?"
  answer "^Quorvex$" Return # the report
}

# --- The user's files

dictionary() { ls "$home"/Documents/Quorvex/*/Mary*.dix; }
settings() { ls "$home"/Documents/Quorvex/Mary*.ini; }
set_setting() { # KEY VALUE, while the program doesn't run
  grep -q "^$1=" "$(settings)" || fail "there is no setting $1"
  sed -i "s|^$1=[^\r]*|$1=$2|" "$(settings)"
}
realtime_job() { ls "$jobs_folder"/RT*.qvx; }
notes() { ls "$jobs_folder"/RT*.not; }
strokes_in_notes() { echo $((($(stat -c %s "$(notes)") - 16) / 16)); }
have_come() { [ "$(strokes_in_notes)" -ge "$1" ]; }
expect_strokes() { expect "$1 strokes in the notes" have_come "$1"; }

# What a saved transcript holds; the text has a line for each paragraph.
steno_of() { "$build/tests/show_transcript" "$1" --steno; } # "cat=KAT", a line for each word
strokes_of() { "$build/tests/show_transcript" "$1" | head -1; }
text_of() { "$build/tests/show_transcript" "$1" | tail -n +2; }

# From the list of work files in the wizard; all of them go to the folder.
back_up_to() { # FOLDER
  focus "Backup wizard"
  press Tab space
  screenshot files
  press Return Return # the last choice, browsing, since there is no floppy drive
  choose_folder "$1"
  answer "^Quorvex$" Return
  expect_closed "Backup wizard"
}
restore_from() { # FOLDER
  local existing question
  menu alt+f s
  focus "Restore wizard"
  press Return # browsing
  choose_folder "$1"
  focus "Restore wizard"
  # What a new user has begun with gives way without a question.
  existing=$(comm -12 <(ls "$1") <(ls "$jobs_folder") | grep -vc "^Mary Jones.dix$\|\.es[dp]$")
  press Tab space Return
  for question in $(seq "$existing"); do answer "^Quorvex$" alt+y; done
  answer "^Quorvex$" Return
  screenshot passwords
  answer "^Quorvex$" Return
  expect_closed "Restore wizard"
}

# --- The steno machine, on COM1. Start it before the program.

start_machine() { # [SECONDS between strokes [TYPE of writer]]
  mkfifo "$home/strokes"
  in_background "$build/tests/writer_simulator" "$home/writer" "$home/strokes" "${1:-0.02}" \
    "${@:2}" </dev/null >"$home/machine.log" 2>&1
  exec {machine}>"$home/strokes"
  expect "the machine's port" test -e "$home/writer"
  printf '[Ports]\nCOM1=%s\n' "$home/writer" >>"$profile"
}

# Returns at once; see tests/tools/writer_simulator.cpp for pauses and mishaps. The first stroke
# waits for realtime to start.
write_steno() { echo "$*" >&"$machine"; }

# --- A home and a screen

need Xvfb openbox xdotool import "$program" "$build"/tests/{writer_simulator,show_transcript}
export HOME=$home XDG_CONFIG_HOME=$home/.config XDG_RUNTIME_DIR=$home/run TMPDIR=$home/tmp
export LANG=C.UTF-8 QT_QPA_PLATFORM=xcb PULSE_SERVER=unix:$home/sound # see sound.bash
unset LC_ALL XDG_DATA_HOME XDG_CACHE_HOME XDG_STATE_HOME WAYLAND_DISPLAY DBUS_SESSION_BUS_ADDRESS
mkdir -p -m 700 "$XDG_RUNTIME_DIR" "$TMPDIR" "$(dirname "$profile")"

in_background Xvfb -displayfd 3 -screen 0 "${screen:-1280x900}x24" -nolisten tcp -noreset \
  3>"$home/display" </dev/null >/dev/null 2>&1
expect "a screen" grep -q . "$home/display"
export DISPLAY=:$(<"$home/display")
in_background openbox --startup "touch $home/managed" </dev/null >/dev/null 2>&1
expect "a window manager" test -e "$home/managed"
