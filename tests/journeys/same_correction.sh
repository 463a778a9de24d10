#!/bin/bash
# A reporter and a scopist make the same correction while the scopist has no connection. It stands
# there once afterwards, and what each has added alone is there, too, even in a paragraph that the
# reporter has split.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/stations.bash"

add_to_line() { # STATION LINE TEXT
  at "$1"
  focus "Total Quorvex"
  press ctrl+Home
  for ((i = 1; i < $2; i++)); do press Down; done
  press End
  type_text "$3"
}

start_server
start_machine
add_station Mary
press ctrl+r
write_steno "STKPWHR- KAT -FRPBLGTS KAT STKPWHR- KAT -FRPBLGTS KAT STKPWHR- KAT"
expect_strokes 10
sleep 2 # the last word may still become another one, and keys at the end act behind it
add_to_line Mary 4 " I saw him. He ran."
share_job

add_station Ann
press alt+t o
join_listed secret
expect "the reporter's text" has_fetched 1

stop_server
expect_log "Socket error"
for name in Mary Ann; do add_to_line "$name" 2 " Yes."; done
add_to_line Mary 4 " I did."
press ctrl+Left ctrl+Left ctrl+Left ctrl+Left ctrl+a # a new answer: "He ran."
add_to_line Ann 4 " Always."
screenshot alone
start_server
expect "the reporter's text again" has_fetched 2
screenshot scopist

end_with_text Mary Ann "Cat? Cat. Yes. Cat? Cat. I saw him. He ran. Always. I did. Cat"
