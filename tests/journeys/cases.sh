#!/bin/bash
# Two cases whose texts have one name, each in a folder of its own: neither gets strokes, speakers or
# definitions of the other one. Their folders lie behind a link, as on a second disk. It's the same
# where notes, sound and dictionaries are kept apart, and a case begins as a copy of another one.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/sound.bash"

go_on_in() { # JOB
  focus "Total Quorvex"
  press ctrl+shift+r
  focus "^Translate notes"
  press alt+r alt+t
  focus "^Text$"
  type_text "$jobs_folder/$1"
  answer "^Text$" Return
  answer "^Translate notes" Return
  answer "^Quorvex$" Return # "Start from which stroke in the writer?" The last one.
}
define_for_job() { # STENO TEXT
  focus "Total Quorvex"
  press ctrl+d
  focus "Steno strokes"
  type_text "$1"
  press Return
  focus "^$1 ="
  type_text "$2"
  answer "^$1 =" ctrl+j
}

keep_apart() { # NAME=FOLDER...: where files of these types lie from now on
  local folder list="" count=0
  for folder; do
    mkdir -p "${folder#*=}"
    list+="Path$((count++))=$folder\r\n"
  done
  printf "$list" >"$home/paths"
  sed -i "/^Path[0-9]*=/d; s/^TotalPaths=[0-9]*/TotalPaths=$count/; /^TotalPaths/r $home/paths" \
    "$(settings)"
}
speak_in() { # CASE HERTZ STROKES BYTES of its notes then
  hum 0 "$2"
  local voice=$! is_new=yes
  [ -e "$jobs_folder/$1/Day.qvx" ] && is_new=no
  go_on_in "$1/Day"
  [ $is_new = yes ] || answer "^Quorvex$" Return # The job exists already: append.
  expect "a recording of its own" has_size 100 "$home/disk/Sound/$1/Day.wav"
  write_steno "$3"
  expect "the strokes of $1" has_size "$4" "$home/disk/Notes/$1/Day.not"
  kill "$voice"
}

has_size() { [ "$(stat -c %s "$2")" -ge "$1" ]; } # BYTES FILE

mkdir "$home/disk"
ln -s disk "$home/Documents"
declare -A animal=([.]=walrus [Lee]=ostrich [Poe]=penguin)
start_machine 0.05
start_as_new_user
mkdir "$jobs_folder"/{Lee,Poe}
for place in . Lee Poe; do
  go_on_in "$place/Volume 1"
  expect "notes beside the text" test -e "$jobs_folder/$place/Volume 1.not"
  write_steno "RED SKWAEUF -FPLT"
  expect "three strokes" has_size 64 "$jobs_folder/$place/Volume 1.not"
  define_for_job SKWAEUF "${animal[$place]}"
  write_steno "SKWAEUF -FPLT"
  expect "five strokes" has_size 96 "$jobs_folder/$place/Volume 1.not"
  focus "Total Quorvex"
  stop_realtime
done
quit_program
for place in . Lee Poe; do
  expect_equal "$place" "$(text_of "$jobs_folder/$place/Volume 1.qvx" | xargs)" \
    "Red SKWAEUF. ${animal[$place]^}."
done

keep_apart JOB="$jobs_folder" NOT="$home/disk/Notes" DIXJOB="$home/disk/Words" \
  WAVREC="$home/disk/Sound" WAVPLAY="$home/disk/Sound"
set_setting RecordAudio 1
start_sound_server
plug_in 0
mkdir "$jobs_folder/Ray"
start_program
speak_in Ray 500 "RED -FPLT" 48
define_for_job SKWAEUF walrus
focus "Total Quorvex"
stop_realtime
quit_program
cp -r "$jobs_folder/Ray" "$jobs_folder/Kim"
start_program
speak_in Kim 1000 "SKWAEUF -FPLT" 80
define_for_job SKWUF badger
focus "Total Quorvex"
stop_realtime
speak_in Ray 500 "SKWAEUF SKWUF -FPLT" 96
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "Kim" "$(text_of "$jobs_folder/Kim/Day.qvx" | xargs)" "Red. Walrus."
expect_equal "Ray" "$(text_of "$jobs_folder/Ray/Day.qvx" | xargs)" "Red. Walrus SKWUF."
has_pitch "$home/disk/Sound/Kim/Day.wav" 1000 || fail "Kim is not in her recording"
! has_pitch "$home/disk/Sound/Kim/Day.wav" 500 || fail "Ray is in Kim's recording"

# The next case begins with Kim's text, of which nothing is to stay.
mkdir "$jobs_folder/Roe"
cp "$jobs_folder/Kim/Day.qvx" "$jobs_folder/Roe"
start_program
focus "Total Quorvex"
press F3
focus "Open"
type_text "$jobs_folder/Roe/Day.qvx"
answer "Open" Return
focus "Total Quorvex.*Day"
press ctrl+Home F7 ctrl+End Delete
speak_in Roe 500 "RED -FPLT" 48
focus "Total Quorvex"
stop_realtime
quit_program
expect_equal "Roe" "$(text_of "$jobs_folder/Roe/Day.qvx" | xargs)" "Red."
expect_equal "her notes" "$(stat -c %s "$home/disk/Notes/Roe/Day.not")" 48
