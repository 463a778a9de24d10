#!/bin/bash
# Two cases whose texts have one name, each in a folder of its own: neither gets strokes, speakers or
# definitions of the other one. Their folders lie behind a link, as on a second disk.
. "$(dirname "$0")/kit.bash"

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
