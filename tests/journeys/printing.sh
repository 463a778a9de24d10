#!/bin/bash
# A job is printed and made into a PDF while the machine is still writing into it.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/printer.bash"

start_printer
start_machine
write_steno "STKPWHR- KAT KAT STPH- -FRPBLGTS KAT -FPLT"
start_as_new_user
press ctrl+r
expect_strokes 7

# A page that there isn't.
press ctrl+p
focus "^Print$"
screenshot dialog
type_text 9
answer "^Print$" Return
answer "^Quorvex$" Return

# Nothing of a run that is cancelled reaches the queue.
focus "Total Quorvex"
press ctrl+p
answer "^Print$" alt+c ctrl+a 9 9 9 9 Return
answer "Please wait" Escape

# Two copies, each with its word index.
focus "Total Quorvex"
press ctrl+p
answer "^Print$" alt+c ctrl+a 2 alt+k Down Return
expect "the job in the queue" has_text "$spool/d00001-001" "Cat cat?"
expect_equal "sheets" "$(pages_of "$spool/d00001-001")" 4

# The queue takes no jobs.
focus "Total Quorvex"
expect "a closed queue" cupsreject paper
press ctrl+p
answer "^Print$" Return
focus "^Quorvex$"
screenshot refused
answer "^Quorvex$" Return
expect "an open queue" cupsaccept paper

# Four pages to a sheet in the first style.
focus "Total Quorvex"
press ctrl+shift+p
focus "Create PDF"
press alt+i
focus "^Print$"
press alt+k Down Down alt+o
focus "Multi-page printout"
press alt+s
screenshot options
answer "Multi-page printout" Return
answer "^Print$" Return
answer "Create PDF" Return
expect "the file is opened" grep -q "RT.*\.pdf" "$home/opened"
expect "the sheet's footer" has_text "$jobs_folder"/RT*.pdf "(1) Pages 1 - 1"
# Nobody has filled in the names in its headings.
answer "^Quorvex$" Return
if has_text "$jobs_folder"/RT*.pdf "PLAINTIFF"; then fail "a field is printed"; fi

write_steno "KAT -FPLT"
expect_strokes 9
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Cat cat? Cat. Cat."

# The pages of a run that was killed don't stay in the temporary folder.
is_spooling() { grep -lsa "^%PDF" "$TMPDIR"/* | grep -q .; }
start_program "$(realtime_job)"
focus "Total Quorvex.*RT"
press ctrl+p
answer "^Print$" alt+c ctrl+a 9 9 9 9 Return
expect "the job's temporary file" is_spooling
kill_program
start_program
focus "Total Quorvex"
if is_spooling; then fail "the pages are still there"; fi
