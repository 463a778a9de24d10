#pragma once

#include <vector>

#include "document/model/transcript_header.h"

namespace quorvex {

class CUserSet;

/// The dictionaries for new jobs, with their names in the form that a job's list has.
std::vector<JobDictionaryRef> GetUserDictionaries(CUserSet& user);
/// Sets the dictionaries for new jobs. The list doesn't get shorter; entries that are left over
/// become empty.
void SetUserDictionaries(CUserSet& user, const std::vector<JobDictionaryRef>& dictionaries);

}  // namespace quorvex
