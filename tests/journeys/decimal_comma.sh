#!/bin/bash
# Money and decimals on a desktop whose locale has a decimal comma: the transcript's language decides
# how they are read and written, not the desktop's.
. "$(dirname "$0")/kit.bash"

need localedef locale
mkdir "$home/locales"
localedef -i fr_CA -f UTF-8 "$home/locales/fr_CA.UTF-8" || fail "no locale could be made"
export LOCPATH=$home/locales LANG=fr_CA.UTF-8
expect_equal "the desktop's decimal sign" "$(locale decimal_point)" ","

strokes=(
  STKPWHR- HOUFP TKU PAEU
  -FRPBLGTS T- WAS TWEPB TEU TKO HRAR -S SKP- TEPB SEPBTS PHRUS THRAOE POEUPBT TPAOEUF PERS -FPLT
  STH-F HE SED -RBGS KWOEP KA*P TPEUF TEU TKO HRAR -S TWO TAOEUPL -S -FPLT KWOELS TH*U KWROPB -FPLT
)
start_machine
write_steno "${strokes[*]}"
start_as_new_user

press ctrl+r
expect_strokes ${#strokes[@]}
screenshot writing
press ctrl+F4
answer "^Quorvex$" alt+y  # "Would you like to stop the translation?"
answer "^Quorvex$" Return # the report
quit_program

text=$(text_of "$(realtime_job)" | tr '\020' ' ') # tied spaces
expect_equal "text" "$text" 'How much did you pay?
It was $20.10 plus 3.5 percent.
He said, "$50 two times."  Thank you, Your Honor.'
