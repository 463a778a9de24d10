#!/bin/bash
# Two users who keep their files on a disk of their own are backed up, and restored on a computer
# without that disk. Every file is the same, and both find their dictionaries and write on.
. "$(dirname "$0")/kit.bash"

main=$home/Documents/Quorvex
disk="$home/Disk é. 1"
stick=$home/stick
number=0
# Word lists of struck words come into being whenever a user is loaded.
sums() {
  (cd "$1" && find . -type f ! -name ".*" ! -name "*.ini" ! -name "*.esd" -exec cksum {} +) |
    sed "s/ [^ ]*\// /" | sort
}

# The program makes the files, and these get names with accents, dots and blanks.
start_machine
write_steno "KAT -FPLT"
start_as_new_user
press ctrl+r
expect_strokes 2
stop_realtime
quit_program
mkdir -p "$stick" "$disk"/{jobs,notes,sound,dictionaries,words}
job="Müller v. Ünal no. 2"
mv "$(realtime_job)" "$disk/jobs/$job.qvx"
mv "$(notes)" "$disk/notes/$job.not"
head -c 50000 /dev/urandom >"$disk/sound/$job.wav"
for folder in JOB=jobs NOT=notes WAVREC=sound DIXMAIN=dictionaries SPELL=words; do
  printf 'Path%d=%s=%s/%s\r\n' $((number++)) "${folder%=*}" "$disk" "${folder#*=}"
done | iconv -t CP1252 >"$home/paths"
mary=$(settings)
add_user() { # NAME
  cp "$jobs_folder/Mary Jones.dix" "$disk/dictionaries/$1.dix"
  cp "$jobs_folder/Mary Jones.esp" "$disk/words/$1.esp"
  echo "$1" >>"$disk/words/$1.esp"
  LC_ALL=C sed "/^Path[0-9]*=/d; s/Mary Jones/$(iconv -t CP1252 <<<"$1")/
    s/^TotalPaths=[0-9]*/TotalPaths=5/; /^TotalPaths/r $home/paths" "$mary" >"$main/$1.ini"
}
add_user "Anne O. Hara"
add_user "José Núñez"
rm "$mary"

start_program
answer "^Users$" Return
menu alt+f b
focus "Backup wizard"
press alt+w Return
press Tab space space Return # the present user was chosen, and now all are
press Tab space Return Return
choose_folder "$stick"
answer "^Quorvex$" Return
expect_closed "Backup wizard"
quit_program
before=$(sums "$disk")
expect_equal "the backup" "$(sums "$stick")" "$before"

sed -i "/^UserFile5=/d" "$profile" # another computer knows no user
# No folder can be made where a file is.
rm -r "$disk" "$main"
touch "$disk"
start_as_new_user
menu alt+f s
focus "Restore wizard"
press Return
choose_folder "$stick"
focus "Restore wizard"
press Tab space Return
answer "^Quorvex$" alt+y # other folders for Anne
answer "^Quorvex$" alt+y # and for José
screenshot users
answer "^Quorvex$" alt+y # "Do you want to go on as this user now?"
answer "^Quorvex$" Return
answer "^Quorvex$" Return
expect_closed "Restore wizard"
rm "$jobs_folder"/{Mary,Sample}*
expect_equal "what came back" "$(sums "$jobs_folder")" "$before"

write_on() { # TIMES connected
  focus "Total Quorvex"
  press ctrl+r
  expect_log ": connected" "$1"
  write_steno "TKOG -FPLT"
  expect_strokes 2
  stop_realtime
  expect_equal "text" "$(text_of "$(realtime_job)" | xargs)" "Dog."
  rm "$jobs_folder"/RT*
}
write_on 2
quit_program
rm "$main"/{Anne,Mary}*.ini
start_program
write_on 3
quit_program
