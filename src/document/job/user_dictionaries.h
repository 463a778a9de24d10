#pragma once

#include <vector>

#include "document/model/transcript_header.h"

namespace quorvex {

class CUserSet;

/// The dictionaries that new jobs use, named as a job names its own.
std::vector<JobDictionaryRef> GetUserDictionaries(CUserSet& user);
/// The user's list never shrinks: places that are left over become free.
void SetUserDictionaries(CUserSet& user, const std::vector<JobDictionaryRef>& dictionaries);

}  // namespace quorvex
