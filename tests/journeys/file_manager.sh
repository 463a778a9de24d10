#!/bin/bash
# By keyboard alone a job is copied under a new name, renamed, packed, deleted, unpacked, mailed,
# burned and opened, while the machine writes into another one.
. "$(dirname "$0")/kit.bash"
need unzip xorriso xdg-email

export MAILER="sh $home/mailer"
echo 'echo "$1" >"$0.got"' >"$home/mailer"
printf '[User Info]\nDiscRecorder=stdio:%s\n' "$home/disc.iso" >>"$profile"

in_list() { focus "^File manager$" && press "$@"; }
name_it() { focus "^Quorvex$" && type_text "$1" && answer "^Quorvex$" Return; }
has_file() { expect "the file $1" test -e "$jobs_folder/$1"; }
lacks_file() { expect "$1 goes" test ! -e "$jobs_folder/$1"; }

start_machine
write_steno "KAT KAT"
start_as_new_user
echo "Q Did you see it?" | "$build/tests/make_transcript" "$jobs_folder/Oak.qvx"
echo notes >"$jobs_folder/oak.NOT"
press ctrl+r
expect_strokes 2

press ctrl+F3
in_list o ctrl+c
answer "Pick one" Down Down Down Return # JOB
name_it Elm
has_file Elm.NOT
sleep 1 # the list is read again
in_list e ctrl+n
name_it Ash
has_file Ash.NOT
lacks_file Elm.qvx

in_list a Right ctrl+z
answer "^Quorvex$" Return
unzip -tqq "$jobs_folder/Ash.zip" || fail "the archive is damaged"
in_list Right Down Down space Down space
screenshot list
press Delete
answer "^Quorvex$" alt+y
lacks_file Ash.qvx
expect "the trash has it" test -e "$home/.local/share/Trash/files/Ash.qvx"
in_list ctrl+u
answer "^Quorvex$" Return
expect_equal "text" "$(text_of "$jobs_folder/Ash.qvx" | xargs)" "Did you see it?"

in_list ctrl+c
answer "Pick one" Return # e-mail
expect "a letter" grep -q "subject=Files.*attach=.*Ash.qvx" "$home/mailer.got"
in_list ctrl+m
answer "Pick one" Down Return # Burn to CD
expect "the disc" xorriso -osirrox on -indev "stdio:$home/disc.iso" -extract /Ash.NOT "$home/back"
expect_closed "Please wait"
answer "^Quorvex$" Return
has_file Ash.NOT

# The job that is being written keeps its name.
write_steno "KAT"
expect_strokes 3
in_list r t ctrl+n
answer "^Quorvex$" Return # the notes are in use
in_list End Home ctrl+o
expect_closed "^File manager$"
focus "Total Quorvex.*Ash"
press ctrl+F4
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "live text" "$(text_of "$(realtime_job)" | xargs)" "Cat cat cat"
