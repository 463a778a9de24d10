#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"

namespace quorvex {

class CUserSet;

/// Lines such as "Court: (555) 010-9900".
using PhoneBook = std::vector<std::string>;

/// After a failure, also that of a file that is no phone book, `book` is as it was.
Result ReadPhoneBook(const std::filesystem::path& path, PhoneBook& book);
Result WritePhoneBook(const std::filesystem::path& path, const PhoneBook& book);
/// The file that the user's settings name; empty when it isn't there.
std::filesystem::path FindPhoneBook(CUserSet& user);

/// What stands behind an entry's name.
std::string NumberOfEntry(std::string_view entry);
inline bool IsWebAddress(std::string_view number) { return number.find("//") != number.npos; }

}  // namespace quorvex
