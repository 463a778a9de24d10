#!/bin/bash
# A reporter moves in: her dictionary comes as RTF/CRE and translates at once. Pages of plain text
# join the job, which then goes out in other formats and comes back as it was.
. "$(dirname "$0")/kit.bash"
need xmllint

menu() { # KEY...
  focus "Total Quorvex"
  press "$@"
}
choose_file() { # TITLE PATH
  focus "$1"
  type_text "$2"
  answer "$1" Return
}
export_to() { # NAME
  menu alt+f e
  choose_file "Save" "$home/$1"
  expect "the file $1" test -s "$home/$1"
}
expect_in() { grep -qaF -- "$2" "$home/$1" || fail "\"$2\" is not in $1"; } # FILE TEXT

printf '%s\r\n' '{\rtf1\ansi\cxdict{\stylesheet{\s3 Colloquy;}}' "{\\*\\cxs SKWAF}caf\\'e9" \
  '{\*\cxs SKWAFS}\cxds s' '{\*\cxs SKWAUF}\par\s3 {\cxa THE CLERK:  }' '}' >"$home/old.rtf"
printf '%s\r\n' '10:15:22   1      Q.  How many?' '10:15:25   2      A.  I saw' \
  '10:15:27   3  12 jurors & a <judge>.' >"$home/pages.txt"

start_machine
start_as_new_user
press F9
answer "Open" Return
focus "Total Quorvex.*Mary"
menu alt+f i
choose_file "Open" "$home/old.rtf"
answer "^Quorvex$" alt+n # "Trim redundant dictionary entries?"
menu alt+f e
answer "Export dictionary" Return
choose_file "Save" "$home/mine.rtf"
expect "the exported dictionary" test -s "$home/mine.rtf"
expect_in mine.rtf '{\*\cxs SKWAFS}\cxds s'

menu ctrl+r
write_steno "SKWAUF SKWAF SKWAFS -FPLT"
expect_strokes 4
focus "Total Quorvex.*RT"
stop_realtime
quit_program
start_program "$(realtime_job)"
focus "Total Quorvex.*RT"

export_to job.rtf
expect_in job.rtf '{\cxa THE CLERK:'
menu alt+f i
choose_file "Open" "$home/job.rtf"
menu ctrl+End alt+f i
choose_file "Open" "$home/pages.txt"
focus "Ascii import"
screenshot options
answer "Ascii import" Return

export_to job.txt
export_to job.xml
xmllint --noout "$home/job.xml" || fail "the captions are no XML"
expect_in job.txt "I saw 12 jurors & a <judge>."
expect_equal "the clerk's words" "$(LC_ALL=C grep -ac $'THE CLERK:  Caf\xe9s.' "$home/job.txt")" 2

menu alt+f e
choose_file "Save" "$home/job.scc"
answer "^Quorvex$" Return # there is no output for captions

menu alt+l s
focus "Job report"
screenshot report
menu ctrl+F4
expect_closed "Job report"
quit_program
expect_equal "strokes" "$(steno_of "$(realtime_job)" | grep -c SKWAFS)" 2
