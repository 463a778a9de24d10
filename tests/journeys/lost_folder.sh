#!/bin/bash
# A dictionary's folder goes away, as with a pulled stick, while its window is open. Closing asks
# where the new entry is to be kept, and the program outlives the question.
. "$(dirname "$0")/kit.bash"

start_as_new_user
quit_program
mkdir "$home/stick"
cp "$(dictionary)" "$home/stick/Case.dix"
start_program "$home/stick/Case.dix"
focus "Total Quorvex.*Case"
rm -r "$home/stick"

press ctrl+d
focus "Steno strokes"
type_text "skwaf"
press Return
focus "^SKWAF ="
type_text "squab"
answer "^SKWAF =" Return
answer "^Quorvex$" Return # the change is not on the disk

focus "Total Quorvex.*Case"
press ctrl+F4
focus "^Quorvex$"
sleep 1 # the bars are brought up to date under the question
screenshot question
answer "^Quorvex$" Escape
answer "^Quorvex$" Return # where the copy is
expect "the copy" test -s "$home/Documents/EMERGENCY BACKUP 0 of Case.dix"
quit_program
