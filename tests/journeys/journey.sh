# What every journey needs, to be read by its script: a home folder, a screen and a steno machine of
# its own.
#
#   . journey.sh PROGRAM WRITER_SIMULATOR SHOW_TRANSCRIPT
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
  command -v import >/dev/null && import -window root "${JOURNEY_PICTURES:-/tmp}/journey.png"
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
focus() { wait_for 20 window "$1" && xdotool windowactivate --sync "$(window "$1" | tail -1)"; }

# The machine writes the strokes on standard input, SECONDS after each other. The first one is there
# already when the program comes.
start_machine() {  # SECONDS
  cat >"$home/strokes"
  mkfifo "$home/stay"
  sleep 600 >"$home/stay" &
  started+=($!)
  "$simulator" "$home/writer" "$home/strokes" "$1" <"$home/stay" >"$home/written" 2>&1 &
  started+=($!)
  mkdir -p "$home/.config/quorvex"
  printf '[Ports]\nCOM1=%s\n' "$home/writer" >"$home/.config/quorvex/profile.ini"
}

dictionary() { ls "$home"/Documents/Quorvex/*/Mary*.dix; }
notes() { ls "$home"/Documents/Quorvex/Jobs/RT*.not; }
strokes_in_notes() { echo $((($(stat -c %s "$(notes)") - 16) / 16)); }
have_come() {  # STROKES
  window "^Quorvex$" && xdotool key Return # a busy computer may miss the machine's first answer
  [ "$(strokes_in_notes)" -ge "$1" ]
}

# The first start makes a user.
start_as_new_user() {
  start_program
  focus "New user" || fail "no wizard at the first start"
  xdotool type "Mary Jones"
  for page in 1 2 3; do
    xdotool key Return
    sleep 0.5
  done
  wait_for 20 dictionary || fail "no user was made"
  focus "Total Quorvex" || fail "no main window"
}
