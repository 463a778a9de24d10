#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class QObject;

namespace quorvex {

// Words of a transcript only leave the computer for a site that the user has named.

/// Searches for the text in the user's browser. He is told when there is no site or no browser.
void SearchWeb(std::u16string_view text);
void SearchWebForDefinition(std::u16string_view word);

/// Returns at once. `take` is called if an answer comes while `asker` lives. Nobody has asked for
/// this, and a field doesn't know where its word comes from: while an open transcript hides
/// anything, no site is asked.
void AskWebForSpellings(std::u16string_view word, QObject& asker,
                        std::function<void(const std::vector<std::string>&)> take);

}  // namespace quorvex
