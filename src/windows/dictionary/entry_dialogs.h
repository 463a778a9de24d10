#pragma once

#include "windows/dictionary/users_dictionary.h"

namespace quorvex {

/// The windows in which an entry is defined outside a transcript.
UsersDictionary::Dialogs MakeEntryDialogs();

}  // namespace quorvex
