#!/bin/bash
# A user sets up his page in all five sections, and a new transcript measures on the PDF as he typed.
. "$(dirname "$0")/kit.bash"
need pdftotext pdfinfo

mkdir "$home/bin"
printf '#!/bin/sh\n' >"$home/bin/xdg-open"
chmod +x "$home/bin/xdg-open"
PATH=$home/bin:$PATH

wizard="Document setup wizard"
on_page() { focus "$wizard" && press "$@"; }
adjust() { # VALUE [UNIT KEY]
  on_page alt+a
  focus "^Measure$"
  [ -z "${2:-}" ] || press "$2" alt+v
  press ctrl+a
  type_text "$1"
  answer "^Measure$" Return
  on_page Return
}
enter() { on_page ctrl+a && type_text "$1" && press Return; }

start_machine
write_steno "STKPWHR- KAT STPH- -FRPBLGTS TKOG -FPLT"
start_as_new_user
press alt+l w

# Legal paper with twelve characters an inch.
on_page Return
adjust 12
on_page Down Return
adjust 1.5
adjust 1
adjust 1.25
screenshot margins

# Twenty lines, and the number at the bottom left. A page without lines is refused.
on_page Return Home Down Down Down Return
adjust 0.5
adjust 2
enter 0
answer "^Quorvex$" Return
enter 20
adjust 0.5

on_page Return Return Return
adjust 0
on_page Up Up Return
adjust 0
enter "Jones Reporting"
on_page Return

# A time on every line, and a box.
on_page Return Down Return Return Home Return Return
adjust 0.25
on_page alt+t
answer "Text box" shift+Tab Home Down Down Return
on_page Return
screenshot box
on_page Return Return

on_page Return
enter 66
on_page Return Return Up Return
adjust 4
on_page Down Return
adjust 6
on_page Return Return Return Return Down Down
screenshot by-lines
on_page Return Return Return Return Return
screenshot finished
on_page Return alt+d
answer "^Quorvex$" alt+y
expect_closed "$wizard"
expect "the by-line among the settings" grep -q "^SQByTemplate=.*Q    ({M)" "$(settings)"

focus "Total Quorvex"
press ctrl+r
expect_strokes 6
press ctrl+shift+p
answer "Create PDF" Return
pdf() { ls "$jobs_folder"/RT*.pdf; }
expect "the PDF" pdf
expect_equal "paper" "$(pdfinfo "$(pdf)" | grep -o '[0-9]* x [0-9]*')" "612 x 1008"

# In points. The lower edge of a word lies a little below its line.
measures() { # WORD xMin|yMax PLACE TOLERANCE
  local found
  found=$(pdftotext -bbox "$(pdf)" - | sed -n "s/.* $2=\"\([0-9]*\).*>$1<.*/\1/p" | tail -1)
  [ $((${found:-0} - $3)) -ge -1 ] && [ $((found - $3)) -le "$4" ] || fail "$1: $2 is $found, not $3"
}
measures 20 xMin 90 1                # the left margin
measures Q xMin $((126 + 6 * 6)) 1   # the line numbers' distance and six characters
measures 'Cat?' xMin $((126 + 60)) 1 # four more
measures Q yMax $((108 + 20)) 5      # the top margin and a fortieth of 11.5 inches
measures Jones yMax $((1008 - 72)) 5 # the bottom margin

focus "Total Quorvex"
stop_realtime
quit_program
