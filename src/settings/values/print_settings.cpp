#include "settings/values/print_settings.h"

namespace quorvex {

PrintSettings PrintSettings::OfNewUser() {
  PrintSettings print;
  print.print_timecodes = 1;
  print.multi_sep_hf = 1;
  print.multi_ix_limit = 1;
  print.mp_page_length = 15840;
  print.wm_percent = 10;
  print.wm_angle = 45;
  print.wm_bold = 1200;
  print.wm_height = 5000;
  print.wm_width = 2000;
  print.wm_x_pos = 3000;
  print.wm_y_ofs = 5000;
  print.wm_y_pos = -10000;
  print.wm_repeat = 5;
  print.wm_font = u"Arial";
  print.wm_text = u"DRAFT";
  return print;
}

}  // namespace quorvex
