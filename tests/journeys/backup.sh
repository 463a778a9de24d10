#!/bin/bash
# A user is backed up, loses her whole home folder, restores it and writes on.
. "$(dirname "$0")/kit.bash"

main=$home/Documents/Quorvex
stick=$home/stick
browse() {
  focus "folder"
  type_text "$stick"
  answer "folder" Return
}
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
focus "Backup wizard"
press Tab space
screenshot files
press Return Down Down Down Return
browse
answer "^Quorvex$" Return
expect_closed "Backup wizard"
quit_program
before=$(sums "$jobs_folder")
expect_equal "the backup" "$(sums "$stick")" "$before"

rm -r "$main"
start_as_new_user
press alt+f s
focus "Restore wizard"
press Down Down Down Return
browse
focus "Restore wizard"
existing=$(comm -12 <(ls "$stick") <(ls "$jobs_folder") | wc -l)
press Tab space Return
for question in $(seq "$existing"); do answer "^Quorvex$" alt+y; done
answer "^Quorvex$" Return
screenshot passwords
answer "^Quorvex$" Return
expect_closed "Restore wizard"
expect_equal "what came back" "$(sums "$jobs_folder")" "$before"

mkdir "$home/earlier" && mv "$jobs_folder"/RT* "$home/earlier"
focus "Total Quorvex"
press ctrl+r
has_connected_again() { [ "$(grep -c ": connected" "$log")" -gt 1 ]; }
expect "the writer is found" has_connected_again
write_steno "TKOG -FPLT"
expect_strokes 2
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Dog."
grep -q "^ESubject=From Mary" "$(settings)" || fail "the restored settings were not in force"
