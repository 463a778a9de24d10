#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

class QObject;

namespace quorvex {

// Words of a transcript are sent only to sites that the user has named.

/// Searches for the text in the user's browser. If there is no site or no browser, the user is
/// told.
void SearchWeb(std::u16string_view text);
void SearchWebForDefinition(std::u16string_view word);

/// Asks the search site for spellings without waiting. When an answer comes, `take` is called,
/// provided that `asker` still exists. The user hasn't asked for this, and a field doesn't know
/// where its word comes from. So nothing is sent while an open transcript hides any of its text.
void AskWebForSpellings(std::u16string_view word, QObject& asker,
                        std::function<void(const std::vector<std::string>&)> take);

}  // namespace quorvex
