#!/bin/bash
# In the midst of realtime a reporter changes what her comma stroke writes, and the very next stroke
# follows the new rule.
. "$(dirname "$0")/kit.bash"

start_machine
start_as_new_user
press ctrl+r
write_steno "-T PHAPB -RBGS TKEUD"
expect_strokes 4

press ctrl+comma
focus "^User settings"
press ctrl+shift+Tab Tab # the Programming page is the last
type_text "Meta"
press alt+m
focus "^Metadictionary$"
press F5
focus "^Quorvex$"
type_text "{,}="
answer "^Quorvex$" Return
focus "^Metadictionary$"
press Home shift+End
type_text "{,}={;}"
press Home ctrl+k ctrl+k ctrl+n # what these do to a name, they must not do to all the rules
screenshot changed
answer "^Metadictionary$" alt+o

write_steno "SAOE -RBGS -T PHAPB"
expect_strokes 8
answer "^User settings" Escape
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "The man, did see; the man"
grep -qF '={,}={;}' "$(settings)" || fail "the rule is not in the user's file"
