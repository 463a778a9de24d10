#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

class CUserSet;

/// The settings file of the user that a lesson names, either by a name in the users' folder or by a
/// path with "\". Upper and lower case and blanks don't matter, since lesson options are kept in
/// capitals and without blanks. Empty when there is no such user.
std::filesystem::path FindLessonUser(CUserSet& user, std::string_view name);

}  // namespace quorvex
