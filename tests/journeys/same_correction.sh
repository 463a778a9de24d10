#!/bin/bash
# A reporter and a scopist make the same correction while the scopist has no connection. It stands
# there once afterwards, and what each has added alone is there, too.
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
share_job

add_station Ann
press alt+t o
join_listed secret
expect "the reporter's text" has_fetched 1

stop_server
expect_log "Socket error"
for name in Mary Ann; do add_to_line "$name" 2 " Yes."; done
add_to_line Mary 4 " I did."
add_to_line Ann 4 " Always."
screenshot alone
start_server
expect "the reporter's text again" has_fetched 2
screenshot scopist

at Mary
focus "Total Quorvex.*RT"
screenshot reporter
stop_realtime
quit_program
text=$(text_of "$(realtime_job)" | xargs)
expect_equal "the text" "$text" "Cat? Cat. Yes. Cat? Cat. Always. I did. Cat"

at Ann
answer "^Quorvex$" Return # "Document host has disconnected."
expect_closed "Total Quorvex.*ED-RT"
quit_program
expect_equal "the scopist's copy" "$(text_of "$jobs_folder"/ED-*.qvx | xargs)" "$text"
