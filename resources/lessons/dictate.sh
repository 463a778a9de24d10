#!/bin/bash
# Makes the audio of a lesson at 60 items a minute from its text, with ffmpeg and its voices:
#
#   bash dictate.sh Timed.txt
#
# In a realtime lesson a mark is no item: it is spoken with the word before it.
set -eu
export LC_ALL=C
items=$(tail -n +2 "$1" | sed 's/=[^ ]*//g')
if grep -q '^RT' "$1"; then items=$(sed 's/ \([.,?]\)/\1/g' <<<"$items"); fi

tr ' ' '\n' <<<"$items" |
  sed 's/{Q}/question/; s/{A}/answer/; s/\./ period/; s/,/ comma/; s/?/ query/' |
  while read -r words; do
    ffmpeg -nostdin -v error -f lavfi -i "flite=text='$words':voice=slt" \
      -af silenceremove=1:0:-50dB,apad -t 1 -ar 16000 -ac 1 -f s16le -
  done |
  ffmpeg -v error -y -f s16le -ar 16000 -ac 1 -i - -b:a 24k -bitexact "${1%.txt}.mp3"
