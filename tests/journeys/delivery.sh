#!/bin/bash
# Two jobs, one with chosen pages and one with a volume, are printed, written, bundled, mailed and moved. The
# changed list of tasks is kept.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/printer.bash"
need pdfdetach qpdf xdg-email

export MAILER="sh $home/mailer"
echo 'echo "$1" >>"$0.got"' >"$home/mailer"
second='Oak "Jr"'

start_printer
start_as_new_user
for job in Elm "$second"; do
  seq -f "Q Did you see car %g?" 70 | sed '61s/^/VOL 2 /' |
    "$build/tests/make_transcript" "$jobs_folder/$job.qvx"
done

press alt+f l
focus "Open File"
type_text Elm
answer "Open File" Return
focus "^Delivery$"
press alt+p ctrl+a 2 alt+j Down
focus "Open File"
type_text Oak
answer "Open File" Return

# The second print task goes, the first PDF is left out this time, and a move is added.
focus "^Delivery$"
press alt+v ctrl+a 1 Tab Tab space ctrl+Home Down Delete ctrl+Home Down space Insert
answer "Pick one" End Return
focus "Transfer files"
press alt+p alt+q alt+a
answer "Pick one" Down Return # DOC
answer "Transfer files" Return
answer "^Quorvex$" Return # its description
focus "^Delivery$"
press alt+s
screenshot tasks
answer "^Delivery$" alt+d

sent=$home/Documents
expect "the second job arrives" test -e "$sent/$second.qvx"
expect_equal "printed pages" "$(pages_of "$spool/d00001-001") $(pages_of "$spool/d00002-001")" "1 3"
have_letters() { [ "$(grep -c "attach=.*Bundle.pdf" "$home/mailer.got")" = "$1" ]; }
expect "a letter for each job" have_letters 2
[ ! -e "$jobs_folder/Elm.qvx" ] || fail "the transcript was not moved"
grep -q "car 30?" "$jobs_folder/Elm.txt" && ! grep -q "car 1?" "$jobs_folder/Elm.txt" ||
  fail "the text is not that of page 2"

bundle=$sent/${second}_Bundle.pdf
qpdf --check "$bundle" >/dev/null || fail "the bundle is damaged"
has_text "$bundle" "INSTRUCTIONS" || fail "the bundle has no cover"
qpdf --json --json-key=outlines "$bundle" | grep -q 'Open file: Oak .*_MULTI-IX.pdf' ||
  fail "the bundle has no outline"
mkdir "$home/back" && pdfdetach -saveall -o "$home/back" "$bundle"
expect_equal "attached files" "$(ls "$home/back" | wc -l)" 2
for file in "$second.txt" "${second}_MULTI-IX.pdf"; do
  cmp -s "$home/back/$file" "$jobs_folder/$file" || fail "$file did not come back"
done

quit_program
grep -q "^TransDestinations6-=DOC" "$(settings)" || fail "the tasks were not kept"
