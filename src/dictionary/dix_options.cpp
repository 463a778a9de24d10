#include "dictionary/dix_options.h"

#include "settings/user_set.h"

namespace quorvex {

DixOptions MakeDixOptions(const CUserSet& user) {
  DixOptions options;
  options.make_conflicts = user.settings.edit.make_conflicts;
  options.compose = user.settings.integral_tran;
  options.mark_composed = user.settings.translation.mark_composed_words;
  options.one_stroke_rules = user.one_stroke_rules();
  return options;
}

}  // namespace quorvex
