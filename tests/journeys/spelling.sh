#!/bin/bash
# A transcript with faults of many kinds is checked and corrected by keyboard. What is taught to the
# speller is in its file at once.
. "$(dirname "$0")/kit.bash"

start_as_new_user
quit_program
job=$jobs_folder/Smith.qvx
"$build/tests/make_transcript" "$job" <<'END' || fail "no transcript"
Q Did you recieve the the letter,, sir?
Q I did.
Q From Zorgon?
A 
MR. SMITH: Objection.
MR. SMITH: Form.
END

start_program "$job"
focus "Total Quorvex.*Smith"
press ctrl+Home alt+F7
focus "Spelling alternates"
screenshot alternates
is_uncovered() { [ "$(xdotool getwindowgeometry --shell "$(window "Spell check")" | sed -n 's/^Y=//p')" -gt 250 ]; }
expect "the window of the check leaves the first line free" is_uncovered
answer "Spelling alternates" Down Return
answer "Double word" alt+e
answer "Incorrect punctuation" Down Return
answer "Double question" Home Down Return
answer "Spelling alternates" alt+a
answer "Empty paragraph" alt+i
answer "Double speaker" End Return
answer "^Quorvex$" Return # complete
grep -rq Zorgon --include='*.esp' "$home/Documents" || fail "the added word is not saved"
quit_program

expect_equal "the first question" "$(text_of "$job" | head -1)" "Did you receive the letter, sir?"
expect_equal "the joined objection" "$(text_of "$job" | tail -1)" "Objection.  Form."
