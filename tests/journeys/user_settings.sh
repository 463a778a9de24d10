#!/bin/bash
# A new user finds her writer on an adapter without a text editor, tries it out, and changes over to
# it in the midst of realtime. The choice is there again after a restart.
. "$(dirname "$0")/kit.bash"
need xprop

start_machine
: >"$profile" # no port is the machine's yet
start_as_new_user

open_input_page() {
  press ctrl+comma
  focus "^User settings"
  press ctrl+Tab ctrl+Tab ctrl+Tab ctrl+Tab ctrl+Tab
}

is_in_front() { # TITLE
  local top
  top=$(xprop -root _NET_CLIENT_LIST_STACKING | grep -o '0x[0-9a-f]*$')
  [ "$(xdotool getwindowname "$top")" = "$1" ]
}

open_input_page
press alt+y
focus "Steno key map"
expect "the keys lie in front of the settings" is_in_front "Steno keyboard"
answer "Steno key map" Escape
focus "^User settings"
press alt+u
focus "COM port setup"
press ctrl+a 3 alt+v
focus "Device manager"
type_text "$home/writer"
answer "Device manager" Return
answer "COM port setup" alt+p Return

focus "^User settings"
press alt+t
focus "Adjust writer"
expect_log "on COM3: connected"
write_steno "TEFT TEFT"
screenshot test
answer "Adjust writer" Escape
answer "^User settings" Escape
quit_program
set_setting StartStroke 0

start_program
expect_log "End setup" 2
focus "Total Quorvex"
press ctrl+r
expect_log "on COM3: connected" 2
write_steno "-T PHAPB"
expect_strokes 2
open_input_page
press alt+t
expect_log "on COM3: connected" 3
write_steno "TKEUD SAOE"
expect_strokes 4
answer "^User settings" Escape
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "The man did see"
