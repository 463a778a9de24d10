#!/bin/bash
# A reporter moves in: her dictionary comes as RTF/CRE and translates at once. Pages of plain text
# join the job, which then goes out in other formats and comes back as it was.
. "$(dirname "$0")/kit.bash"
need xmllint

export_to() { # NAME [ROW]
  menu alt+f e
  choose_file "Save" "$@"
  expect "the file $1" test -s "$jobs_folder/$1"
}
expect_in() { grep -qaF -- "$2" "$jobs_folder/$1" || fail "\"$2\" is not in $1"; } # FILE TEXT

start_machine
start_as_new_user
printf '%s\r\n' '{\rtf1\ansi\cxdict{\stylesheet{\s3 Colloquy;}}' "{\\*\\cxs SKWAF}caf\\'e9" \
  '{\*\cxs SKWAFS}\cxds s' '{\*\cxs SKWAUF}\par\s3 {\cxa THE CLERK:  }' '}' >"$jobs_folder/old.rtf"
printf '%s\r\n' '10:15:22   1      Q.  How many?' '10:15:25   2      A.  I saw' \
  '10:15:27   3  12 jurors & a <judge>.' >"$jobs_folder/pages.txt"

press F9
answer "Open" Return
focus "Total Quorvex.*Mary"
menu alt+f i
choose_file "Open" old.rtf 1
answer "^Quorvex$" alt+n # "Trim redundant dictionary entries?"
menu alt+f e
answer "Export dictionary" Return
choose_file "Save" mine.rtf
expect "the exported dictionary" test -s "$jobs_folder/mine.rtf"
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
choose_file "Open" job.rtf
menu ctrl+End alt+f i
choose_file "Open" pages.txt 1
focus "Ascii import"
screenshot options
answer "Ascii import" Return

export_to job.txt 1
export_to job.not 3
export_to job.xml 6
xmllint --noout "$jobs_folder/job.xml" || fail "the captions are no XML"
expect_in job.txt "I saw 12 jurors & a <judge>."
expect_equal "the clerk's words" "$(LC_ALL=C grep -ac $'THE CLERK:  Caf\xe9s.' "$jobs_folder/job.txt")" 2

menu alt+f e
choose_file "Save" job.scc 5
answer "^Quorvex$" Return # there is no output for captions

menu alt+f a
focus "Create ASCII"
press alt+i sleep 0.5 # a box is ticked a moment after its key
answer "Create ASCII" Return
answer "^Quorvex$" Return # complete
grep -rq 'jurors.*_B.htm#P1L' --include='*_I.htm' "$home/Documents" || fail "no index of words"

menu alt+l s
focus "Job report"
screenshot report
menu ctrl+F4
expect_closed "Job report"
quit_program
expect_equal "strokes" "$(steno_of "$(realtime_job)" | grep -c SKWAFS)" 2
