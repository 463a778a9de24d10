#!/bin/bash
# Two copies of the program have one transcript open. The second is told that it only reads, and
# what is typed into either of them is kept. Afterwards the transcript opens where the work stopped.
. "$(dirname "$0")/kit.bash"

focus_copy() { # PROCESS
  expect "the copy's window" xdotool search --all --onlyvisible --pid "$1" --name Smith
  xdotool windowactivate --sync "$(xdotool search --all --onlyvisible --pid "$1" --name Smith)"
}
has_text() { text_of "$1" | grep -qi "$2"; }

start_as_new_user
quit_program
job=$jobs_folder/Smith.qvx
touch "$job"
start_program "$job"
first=$running
focus_copy $first
press F2 # letters are text now, not commands
type_text "one"
expect "the change log" compgen -G "$home/Documents/Quorvex/*/.Smith*.elg"

# It doesn't hear of the first, as a copy on a colleague's computer would not.
mkdir -m 700 "$home/elsewhere"
TMPDIR=$home/elsewhere XDG_RUNTIME_DIR=$home/elsewhere start_program "$job"
second=$running
answer "^Quorvex$" Return # open in another copy, so nothing is saved here

focus_copy $first
type_text " two"
press alt+F4
running=$first expect_end

focus_copy $second
press ctrl+End F2
type_text " aside"
press alt+F4
answer "^Quorvex$" alt+y  # save the changes elsewhere
answer "^Quorvex$" Return # where they are
expect_end
has_text "$job" "^one two$" || fail "the first copy's text is lost: $(text_of "$job")"
has_text "$(find "$home" -name 'EMERGENCY BACKUP 0 of Smith.qvx')" "^one aside$" ||
  fail "the second copy's text is lost"

start_program "$job"
focus_copy $running
press F2
type_text " three"
quit_program
has_text "$job" "^one two three$" || fail "the cursor was elsewhere: $(text_of "$job")"

# The screen goes while the second copy holds words that it may not save.
start_program "$job"
focus_copy $running
TMPDIR=$home/elsewhere XDG_RUNTIME_DIR=$home/elsewhere start_program "$job"
answer "^Quorvex$" Return
focus_copy $running
press ctrl+End F2
type_text " dark"
press shift+F5
focus "Go to"
kill "${started[0]}"
expect "the program ends" has_ended "$running"
has_text "$(find "$home" -name 'EMERGENCY BACKUP 1 of Smith.qvx')" "three dark$" ||
  fail "the last words of the second copy are lost"
