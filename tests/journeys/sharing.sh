#!/bin/bash
# A scopist joins the transcript that a reporter is writing, corrects it and defines a word; the
# server restarts meanwhile, and in the end both have the same transcript.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/stations.bash"

has_no_copy() { ! ls "$jobs_folder/ED-$job.qvx"; }

start_server
start_machine
add_station Mary
press ctrl+r
write_steno "STKPWHR- SKWRAOEUFPBLGZ KAT -FRPBLGTS KAT -FPLT"
expect_strokes 6
job=$(basename "$(notes)" .not)
share_job

add_station Ann
press alt+t o
join_listed guess
answer "^Quorvex$" Return # "Incorrect password."
expect_closed "Total Quorvex.*ED-RT"
expect "nothing is left of the refused join" has_no_copy
own_job=$jobs_folder/ED-$job.qvx
echo "Q Is this my own?" | "$build/tests/make_transcript" "$own_job"
focus "Total Quorvex"
press alt+t o
join_listed secret
expect "the reporter's text" has_fetched 1
answer "^Quorvex$" Return # her own transcript of that name has been kept
expect_equal "her own" "$(text_of "${own_job%.qvx} (before joining 1).qvx")" "Is this my own?"
focus "Total Quorvex"
press ctrl+Home ctrl+g
focus "^SKWRAOEUFPBLGZ =$"
type_text "giant"
answer "^SKWRAOEUFPBLGZ =$" ctrl+j

at Mary
expect "the scopist's global" grep -rqa giant "$jobs_folder" --include="*.MOD" --include="*.mod"
stop_server
expect_log "Socket error"
write_steno "SKWRAOEUFPBLGZ -FPLT"
expect_strokes 8
screenshot interrupted
start_server

at Ann
expect "what was written meanwhile" has_fetched 2
screenshot scopist

end_with_text Mary Ann "Giant cat? Cat. Giant."
