#!/bin/bash
# A master index goes in front of two transcripts, and a timekeeper's report over three behind them.
. "$(dirname "$0")/kit.bash"
need "$build/tests/make_transcript"

make() { "$build/tests/make_transcript" "$jobs_folder/$1.qvx" || fail "$1 can't be made"; }
exchanges() { for i in $(seq "$1"); do printf '%s\n' "Q And then?" "A Nothing."; done; }
labels() { "$build/tests/show_transcript" "$jobs_folder/Day1.qvx" --labels; }

start_as_new_user
quit_program
echo "- EXAMINATIONS" | make EXAM
echo "- EXHIBITS" | make EXBT
{
  echo 'IX EXAM|\1|Fixed||{S.}{TR:11}{P}|^BY (.*):'
  echo 'IX EXBT|NUMSORT'
  echo 'IX EXBT|No. \1|Fixed||{S.}{TR:11}{P}{TR:12}{L}|Exhibit (\d+)'
  printf '%s\n' "09:00:00 BY MR. LEE:" "09:00:10 Q Is this Exhibit 10?" "09:10:00 A Yes."
  exchanges 15
  printf '%s\n' 'IX EXBT|No. 7|Fixed||{S.}{TR:11}{P}{TR:12}{L}' "Q A photograph?" "A Yes."
} | make Day1
printf '%s\n' "10:00:00 BY MS. COX:" "10:00:05 Q And Exhibit 9?" "10:20:00 A No." | make Day2
printf '%s\n' "11:00:00 BY MR. LEE:" "11:00:30 Q That is all." | make Day3
start_program "$jobs_folder/Day1.qvx"

make_index() {
  focus "Total Quorvex.*Day1"
  press ctrl+Home alt+i Up Return
  focus "Make automatic index"
  press Return Down Return Down space
  screenshot documents
  answer "Make automatic index" Return
}
make_index
focus "^Preview$"
screenshot preview
answer "^Preview$" Return
make_index
answer "^Quorvex$" alt+y # "Do you wish to remove it?"
answer "^Preview$" Return

focus "Total Quorvex.*Day1"
screenshot index
press ctrl+End alt+l t
focus "Timekeeper"
press Return Down Return Down space Down space Return
screenshot formats
press Return
screenshot report
answer "Timekeeper" Return
quit_program

expect_equal "index" "$(labels | grep '{P' | sed 's/{S.}{TR:11}/ /; s/{TR:12}/ /' | xargs)" \
  "MR. LEE {P2} MS. COX {P1} No. 7 {P3} 9 No. 9 {P1} 2 No. 10 {P2} 2"
expect_equal "headings" "$(text_of "$jobs_folder/Day1.qvx" | grep '^EX[A-Z]*S$' | xargs)" \
  "EXAMINATIONS EXHIBITS"
expect_equal "report" "$(text_of "$jobs_folder/Day1.qvx" | tail -4 | xargs)" \
  "BY MR. LEE:00:10:30 BY MS. COX:00:20:00 Total: 00:30:30"
