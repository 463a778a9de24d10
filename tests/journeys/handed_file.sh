#!/bin/bash
# A second start hands its files to the copy that runs. A missing one is reported and not made, and
# the copy outlives the message.
. "$(dirname "$0")/kit.bash"

start_as_new_user
"$program" "$jobs_folder/Gone.qvx"
answer "^Quorvex$" Return
[ ! -e "$jobs_folder/Gone.qvx" ] || fail "the missing transcript was made"

touch "$jobs_folder/Smith.qvx"
"$program" "$jobs_folder/Smith.qvx"
focus "Total Quorvex.*Smith"
quit_program
