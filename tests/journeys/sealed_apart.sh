#!/bin/bash
# A scopist seals a name while she has no connection, and the reporter moves half of it to another
# line meanwhile. Both halves are sealed afterwards, also for somebody who joins later.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/stations.bash"

pick() { # ROW of a list
  local row
  for ((row = 0; row < $1; row++)); do press Down; done
  press Return
}
seal_block() {
  press alt+l d
  focus "."
  pick 2
  focus "."
  pick 9
  focus "Total Quorvex"
}
go_to_line() { # LINE
  focus "Total Quorvex"
  press ctrl+Home
  for ((i = 1; i < $1; i++)); do press Down; done
  press End
}
join() {
  press alt+t o
  join_listed secret
  expect "the reporter's text" has_fetched 1
}

start_server
start_machine
add_station Mary
press ctrl+r
write_steno "STKPWHR- KAT -FRPBLGTS KAT STKPWHR- KAT -FRPBLGTS KAT STKPWHR- KAT"
expect_strokes 10
sleep 2 # the last word may still become another one
go_to_line 2
type_text " zebulon marmot."
share_job

add_station Ann
join

stop_server
expect_log "Socket error"
go_to_line 2
press shift+Left shift+Left
seal_block
screenshot sealed

at Mary
go_to_line 2
press shift+Left ctrl+x
go_to_line 4
press ctrl+v
screenshot moved
start_server

at Ann
expect "the reporter's text again" has_fetched 2
screenshot scopist

add_station Tom
join
screenshot late
menu alt+f e
choose_file "Save" late.txt 1
answer "^Quorvex$" Return # "What is redacted was left out."
expect "what he can read" grep -q "Cat" "$jobs_folder/late.txt"
grep -iE "zebulon|marmot" "$jobs_folder/late.txt" && fail "sealed words can be read"

at Mary
focus "Total Quorvex.*RT"
screenshot reporter
