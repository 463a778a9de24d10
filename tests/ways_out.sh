#!/bin/bash
# Finds ways out of the program that nobody has looked at: a source that writes a file, fills the
# clipboard, draws on paper or sends, and isn't in ways_out.txt. What goes out there must tell
# nothing of redacted words.
#
#   bash tests/ways_out.sh SOURCE_FOLDER
set -u
cd "$1" || exit 1
missed=0
report() { echo "$1"; missed=1; }

calls='\b(ReplaceFile|setMimeData|NewPage|SaveFile|SendOn|SendMapiMail|SendHttp|OpenUrl)\('
calls+='|\b(FileReplacement|O_CREAT)\b|std::ofstream|clipboard\(\)->setText|OutputEvent::kBlock'
found=$(grep -rlP "$calls" src --include='*.cpp')
listed=$(grep -v '^#' tests/ways_out.txt)

while read -r source; do report "ways_out.txt lacks $source."; done < \
  <(grep -vxFf <(cut -d' ' -f1 <<<"$listed") <<<"$found")
while read -r source way; do
  grep -qxF "$source" <<<"$found" || report "Nothing goes out in $source."
  case $way in
    own | none) ;;
    tests/*) [ -f "$way" ] || report "$source is tried by $way, which isn't there." ;;
    *) grep -qF "{\"$way\"," tests/app/sealed_test.cpp || report "No test tries the way \"$way\"." ;;
  esac
done <<<"$listed"
exit $missed
