#!/bin/bash
# A student installs the lessons that come with the program and takes one of each kind. Each ends
# by itself and leaves its score.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/sound.bash"

lessons=$jobs_folder/Lesson
sources=$(dirname "$0")/../../resources/lessons
steno_of_lesson() { tail -n +2 "$sources/$1.txt" | sed 's/[^ ]*=//g; s|/| |g'; }
expect_result() { expect "the score of $1" grep -qE "^ *$2" "$lessons/$1Results.txt"; } # LESSON PATTERN

taken=0
is_connected() { [ "$(grep -c ': connected' "$log")" -ge $taken ]; }
start_lesson() {
  focus "^Open lesson"
  type_text "$1"
  answer "^Open lesson" Return
  focus "^Lesson player -> .*$1"
  taken=$((taken + 1))
  expect "the machine" is_connected
  press alt+s
  # Strokes before the start are dropped, and nothing outside the player tells of the start.
  write_steno @1
}
open_next() {
  answer "^Lesson score" Return
  answer "^Lesson player" shift+Tab space
}
# A lesson doesn't end before its last item has come, so the last stroke may have to come again.
ends_with_period() {
  window "^Lesson score" && return
  write_steno "* -FPLT"
  sleep 2
  false
}
write_along() {
  expect "the dictation" is_playing
  write_steno "$(steno_of_lesson "$1")"
  expect "the end of the dictation" is_silent
  expect "the end of the lesson" ends_with_period
  screenshot "$1"
}

start_sound_server
start_machine
start_as_new_user
press alt+l i
focus "^Install lesson"
answer "^Install lesson" alt+f ctrl+a Return
expect "the lessons" ls "$lessons"/{Guided.qvx,Timed.dix,Realtime.mp3}

focus "Total Quorvex"
press alt+l l
start_lesson Guided
write_steno "KAT TKOG * $(steno_of_lesson Guided)"
open_next
expect_result Guided "15 +1 +11 +0 +1 .* 93.8%"

start_lesson Timed
write_along Timed
open_next
expect_result Timed "17 +0 +15 +0 .* 100.0%"

start_lesson Realtime
write_along Realtime
answer "^Lesson score" Return
answer "^Lesson player" alt+x
answer "^Quorvex$" Return # the report of its translation
expect_result Realtime "14 +0 +14 +14 .* 100.0%"
quit_program
grep -q '^TotalOutputs=0' "$(settings)" || fail "the lesson's outputs were kept"
