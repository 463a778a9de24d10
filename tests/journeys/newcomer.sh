#!/bin/bash
# What the README promises somebody without a steno machine: the sample notes become a page and its
# PDF. F1 opens the guide's page for a dialog, and the desktop can have a transcript printed.
. "$(dirname "$0")/kit.bash"
need pdftotext

mkdir "$home/bin"
printf '#!/bin/sh\necho "$1" >>"%s"\n' "$home/opened" >"$home/bin/xdg-open"
chmod +x "$home/bin/xdg-open"
PATH=$home/bin:$PATH

start_as_new_user
press ctrl+shift+r
focus "Translate notes"
press F1
expect "the guide's page on realtime" grep -q "Documentation/html/realtime.html" "$home/opened"
press alt+n
focus "^Notes$"
type_text Sample
answer "^Notes$" Return
answer "Translate notes" Return
answer "^Quorvex$" Return # the report

focus "Total Quorvex.*Sample"
press ctrl+shift+p
answer "Create PDF" Return
has_last_words() { pdftotext -layout "$jobs_folder/Sample.pdf" - | grep "You may step down"; }
expect "the testimony in the PDF" has_last_words

"$program" --print "$jobs_folder/Sample.qvx"
answer "^Print$" Escape
quit_program
