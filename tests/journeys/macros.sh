#!/bin/bash
# Strokes run macros that ask for their variables, work a dialog and offer a group. They type into
# the transcript and, accents and all, into another program.
. "$(dirname "$0")/kit.bash"
need xterm xkbcomp iconv od

# More letters than the screen's keyboard has unused keys for.
accents="àáâãäåæçèéêëìíîïñòóôõöøùúûüýÿß€ ÀÉÑ ¿Sí?"
as_keystrokes() { iconv -f UTF-8 -t CP1252 | od -An -v -tx1 | tr -d '\n' | sed 's/ /40/g'; }
keyboard() { xkbcomp "$DISPLAY" - 2>/dev/null; }
add_setting() { printf '%s\r\n' "$@" >>"$(settings)"; }

define() { # STROKE TEXT
  press ctrl+d
  focus "Steno strokes"
  type_text "$1"
  answer "Steno strokes" Return
  focus "^$1"
  type_text "$2"
  # Braces inside braces are questioned once.
  [[ $2 == *}} ]] && press Return && answer "^Quorvex$" Return
  answer "^$1" Return
  focus "Total Quorvex"
}

users_keyboard=$(keyboard)
start_machine
start_as_new_user
define SKPWR "{M:Accents}"
define STKWR "{M:{Who:Court}}"
define SKWH "{M:Sign|Your name}"
quit_program

set_setting TotalMacros 4
# The last one: its variable, Go to, Alt+L, 1, Esc, the variable again, Enter.
add_setting "Macro0=Accents/10000/0/$(printf %s "$accents" | as_keystrokes)000D" \
  "Macro1={Who:Court}/10001/0/0043" "Macro2={Who:Witness}/10002/0/0057" \
  "Macro3=Sign|Your name/10003/0/84D1804F104C0031001B84D1000D"
set_setting TotalAutoReplace 1
add_setting "AutoReplace0=teh=the"
set_setting CorrectionmodeStroke "SKWR"

start_program
focus "Total Quorvex"
press ctrl+r
expect_log "connected"
type_text "Of teh "
write_steno SKWH
focus "^Quorvex$"
type_text Ann
answer "^Quorvex$" Return
write_steno SKWR KAT "*" SKWR
write_steno STKWR
answer "^Who" Down Return

in_background xterm -u8 -T Other -e sh -c "cat >$home/typed" 2>/dev/null
other=$!
focus Other
has_typed() { [ "$(wc -l <"$home/typed")" -ge "$1" ]; }
# It is too busy to look at a key before the last one has been typed.
kill -STOP "$other"
write_steno SKWR KAT "*" SKPWR
sleep 1.5
kill -CONT "$other"
expect "a line in the other program" has_typed 1
expect_equal "typed" "$(cat "$home/typed")" "ca$accents"

focus "Total Quorvex"
stop_realtime
quit_program
[ "$(keyboard)" = "$users_keyboard" ] || fail "the keyboard has changed"
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Of the AnnAnn caw"
