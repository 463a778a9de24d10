#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

class CUserSet;

/// The settings file of the user that a lesson names: in the users' folder, or by a path with "\".
/// Options have no small letters and no blanks, so neither count. Empty when there is none.
std::filesystem::path FindLessonUser(CUserSet& user, std::string_view name);

}  // namespace quorvex
