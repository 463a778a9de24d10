#!/bin/bash
# A reporter's whole day. She brings her dictionary along, chooses her writer, and writes with sound
# while an attorney's viewer and a caption encoder read along. The program is killed, and she goes
# on in the same job. Then the transcript is scoped, delivered, backed up, and restored on an empty
# computer. Not a stroke and not a word may be missing anywhere.
. "$(dirname "$0")/kit.bash"
. "$(dirname "$0")/sound.bash"
need pdftotext

passport=34
job=$jobs_folder/Smith.qvx
share=$home/share
stick=$home/stick
mkdir "$share" "$stick"

add_output() { # FORMAT, into a file on the share
  focus "^User settings"
  press alt+a
  focus "^Output format"
  type_text "$1"
  press alt+c
  type_text "File"
  press Tab space
  choose_folder "$share"
  focus "^Output format"
  press alt+d # Enter would press Setup again
  answer "^Output format" Return
}
start_job() { # KEY..., which choose in "Translate notes" what isn't chosen yet
  focus "Total Quorvex"
  press ctrl+shift+r
  focus "^Translate notes"
  press alt+t
  focus "^Text$"
  type_text "Smith"
  answer "^Text$" Return
  answer "^Translate notes" "$@" Return
}
notes() { echo "${job%.qvx}.not"; }
reads() { grep -qaF -- "$2" "$share/Smith.$1"; } # law, the viewer, or cic, the encoder

start_machine 0.05 $passport
start_sound_server
plug_in 0
hum 0 500
morning=$!
start_as_new_user

# Her dictionary from another system has a word that is new to ours, a misspelt one, and a conflict.
printf '%s\r\n' '{\rtf1\ansi\cxdict{\stylesheet{\s3 Colloquy;}}' "{\\*\\cxs SKWAF}caf\\'e9" \
  '{\*\cxs SKWREFD}recieved' '{\*\cxs SKWRAEUR}{\cxconf [{\cxc their}|{\cxc there}]}' '}' \
  >"$jobs_folder/old.rtf"
press F9
answer "Open" Return
menu alt+f i
choose_file "Open" old.rtf 1
answer "^Quorvex$" alt+n # "Trim redundant dictionary entries?"
menu ctrl+F4

press ctrl+comma
focus "^User settings"
press ctrl+Tab ctrl+Tab ctrl+Tab ctrl+Tab ctrl+Tab alt+w
type_text "Passport"
press ctrl+Tab
add_output Trellis
add_output Closed
focus "^User settings"
press alt+f
answer "^User settings" Return

start_job alt+r alt+o
answer "^Quorvex$" Return # "Start from which stroke in the writer?": the last
expect_log ": connected"
write_steno "STKPWHR- TKEUD KWROU SAOE -T KAR STPH-"
write_steno "-FRPBLGTS KWRES -RBGS EU SKWREFD SKWRAEUR SKWAF -FPLT"
expect_strokes 15
screenshot morning

kill_program
kill "$morning"
hum 0 1500
start_program
start_job
answer "^Quorvex$" Return # "That job already exists.": she goes on
expect_log ": connected" 2
write_steno "STKPWHR- TKEUD SKWRAOEUFPBLGZ SAOE KAT STPH-"
expect "the viewer has the question" reads law "SKWRAOEUFPBLGZ see"
focus "Total Quorvex.*Smith"
press ctrl+Home ctrl+u # asks for its text
focus "^SKWRAOEUFPBLGZ =$"
type_text "Smith"
answer "^SKWRAOEUFPBLGZ =$" ctrl+j # into the job's dictionary
write_steno "-FRPBLGTS EU TKEUD TPHOT SAOE SKWRAOEUFPBLGZ -FPLT"
expect_strokes 28
screenshot afternoon
expect "the viewer has the last answer" reads law "I did not see Smith."
expect "the encoder has the last answer" reads cic "I DID NOT SEE SMITH."
reads law "Did you see the car?" || fail "the viewer lacks the morning"
reads cic "DID YOU SEE THE CAR?" || fail "the encoder lacks the morning"
focus "Total Quorvex.*Smith"
stop_realtime

open_transcript Smith
press ctrl+Home ctrl+backslash 1 # "their"
in_background parec -d headphones.monitor --latency-msec=100 --raw --rate=8000 --channels=1 \
  "$home/heard.s16" </dev/null 2>/dev/null
hears() { sox -r 8000 -c 1 "$home/heard.s16" "$home/heard.wav" && has_pitch "$home/heard.wav" "$1" 1; }
press ctrl+Home F4
expect "the morning's sound" hears 500
press ctrl+End F4
expect "the afternoon's sound" hears 1500
press shift+F4
expect "silence" is_silent

menu ctrl+Home alt+F7
answer "Spelling alternates" Down Return
focus "^Quorvex$"
screenshot spelling
answer "^Quorvex$" Return # complete

menu ctrl+End alt+i x
focus "^Automatic index item"
type_text "WITNESSES"
press alt+i
type_text "Mr. Smith"
press alt+e Tab
type_text "Right"
press alt+t ctrl+a 1 1 alt+a alt+n
screenshot item
answer "^Automatic index item" Return
menu ctrl+Home alt+i i
focus "Make automatic index"
press Return Return
focus "^Preview$"
screenshot index
answer "^Preview$" Return

menu alt+f l
focus "^Delivery$"
press alt+v Tab Home space Down space Down Down space Down Down space Down space
screenshot delivery
answer "^Delivery$" alt+d
expect "the text" test -s "${job%.qvx}.txt"
quit_program
expect_equal "strokes in the notes and the transcript" "$(strokes_in_notes) $(strokes_of "$job")" "28 28"
said="Q. Did you see the car? A. Yes, I received their café. Q. Did Smith see cat? A. I did not see Smith."
words_of() { tr -d '\f\r' | sed 's/^ *[0-9]* *//' | xargs; } # without the numbers of pages and lines
delivered=$(pdftotext -layout "${job%.qvx}_FULL-IX.pdf" - | words_of)
[[ $delivered == "Mr. Smith 2 $said"* ]] || fail "the PDF holds: $delivered"
delivered=$(iconv -f cp1252 "${job%.qvx}.txt" | words_of)
[[ $delivered == *"$said" ]] || fail "the text file holds: $delivered"

start_program
menu alt+f b
focus "Backup wizard"
press Tab Tab space Return Return
back_up_to "$stick"
quit_program
sums() { (cd "$jobs_folder" && cksum Smith.{qvx,not,dix,wav} Mary*.dix); }
before=$(sums)
rm -r "$home/Documents" "$home/.config"
start_as_new_user
restore_from "$stick"
expect_equal "what came back" "$(sums)" "$before"
open_transcript Smith
screenshot restored
quit_program
