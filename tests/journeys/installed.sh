#!/bin/bash
# The desktop opens transcripts, notes and dictionaries with the installed program, and prints them.
. "$(dirname "$0")/kit.bash"
need cmake gio update-desktop-database update-mime-database

place=$home/.local
cmake --install "$build" --prefix "$place" >/dev/null || fail "it can't be installed"
update-desktop-database "$place/share/applications"
update-mime-database "$place/share/mime"
export PATH=$place/bin:$PATH
program=$place/bin/quorvex

start_as_new_user
cp "$jobs_folder/Sample.not" "$home/OLD.NOT"
echo "Q Did you see it?" | "$build/tests/make_transcript" "$jobs_folder/Smith.qvx"
gio open "$home/OLD.NOT"
focus "Total Quorvex.*OLD"
gio open "$(dictionary)"
focus "Total Quorvex.*\[Mary"
gio open "$jobs_folder/Smith.qvx"
focus "Total Quorvex.*Smith"
screenshot opened
gio launch "$place/share/applications/quorvex_print.desktop" "$jobs_folder/Smith.qvx"
answer "^Print$" Escape
quit_program
