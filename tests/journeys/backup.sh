#!/bin/bash
# A user is backed up, loses her whole home folder, restores it and writes on.
. "$(dirname "$0")/kit.bash"

main=$home/Documents/Quorvex
stick=$home/stick
sums() { (cd "$1" && cksum Mary*.{dix,esp,esd} RT*.{qvx,not}); }

mkdir "$stick"
start_machine
write_steno "KAT -FPLT"
start_as_new_user
press ctrl+r
expect_strokes 2
stop_realtime
quit_program
set_setting ESubject "From Mary"
echo "Zorblatt" >>"$(ls "$jobs_folder"/Mary*.esp)"

start_program
focus "Total Quorvex"
press alt+f b
focus "Backup wizard"
press Tab Tab space Return Return Return
answer "^Quorvex$" Return # no work file has been chosen
back_up_to "$stick"
quit_program
before=$(sums "$jobs_folder")
expect_equal "the backup" "$(sums "$stick")" "$before"

rm -r "$main"
sed -i "/^UserFile5=/d" "$profile" # another computer knows no user
start_as_new_user
restore_from "$stick"
expect_equal "what came back" "$(sums "$jobs_folder")" "$before"

mkdir "$home/earlier" && mv "$jobs_folder"/RT* "$home/earlier"
focus "Total Quorvex"
press ctrl+r
expect_log ": connected" 2
write_steno "TKOG -FPLT"
expect_strokes 2
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Dog."
grep -q "^ESubject=From Mary" "$(settings)" || fail "the restored settings were not in force"
