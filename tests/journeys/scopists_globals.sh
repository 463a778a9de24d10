#!/bin/bash
# Whoever edits for a reporter hasn't her dictionary, and what she defines reads as if the reporter
# had written it nevertheless.
. "$(dirname "$0")/kit.bash"

define() { # STROKE TEXT, which stands behind "Three "
  press ctrl+Home Right Right Right Right Right Right Right Right ctrl+g
  focus "^$1 =$"
  type_text "$2"
  answer "^$1 =$" ctrl+j
  focus "Total Quorvex.*RT"
}

start_machine
start_as_new_user
press ctrl+r
write_steno "THRAOE SKWRAOEUFPBLGZ STKPWHRAOUFRPBLGTS HUPB TKRED TPEUF TEU TKO HRAR -S -FPLT"
expect_strokes 11
focus "Total Quorvex.*RT"
stop_realtime
quit_program

truncate -s 16 "$(dictionary)" # without any entry
start_program "$(realtime_job)"
focus "Total Quorvex.*RT"
define SKWRAOEUFPBLGZ thousand
define STKPWHRAOUFRPBLGTS six
screenshot defined
quit_program
expect_equal "the text" "$(text_of "$(realtime_job)" | tr -s ' \n' ' ')" "\$3,650. "
