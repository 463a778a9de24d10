#!/bin/bash
# What the README promises somebody without a steno machine: the sample notes become a page, its one
# unknown name is defined, and the PDF has it. F1 opens the guide's page for a dialog, and the desktop
# can have a transcript printed. Without a browser the user is told where the guide lies.
. "$(dirname "$0")/kit.bash"
need pdftotext

mkdir "$home/bin"
printf '#!/bin/sh\nexit 3\n' >"$home/bin/xdg-open"
chmod +x "$home/bin/xdg-open"
PATH=$home/bin:$PATH

start_as_new_user
press F1
answer "^Quorvex$" Return
printf '#!/bin/sh\necho "$1" >>"%s"\n' "$home/opened" >"$home/bin/xdg-open"
focus "Total Quorvex"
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
press ctrl+shift+u
focus "^HRAPBG =$"
type_text Lang
answer "^HRAPBG =$" Return
focus "Total Quorvex.*Sample"
press ctrl+shift+p
answer "Create PDF" Return
expect "the PDF is shown" grep -q "Sample.pdf" "$home/opened"
pdftotext -layout "$jobs_folder/Sample.pdf" "$home/page"
grep -q "A. *Lang\." "$home/page" && grep -q "You may step down" "$home/page" ||
  fail "the page holds: $(<"$home/page")"

"$program" --print "$jobs_folder/Sample.qvx"
answer "^Print$" Escape
quit_program
