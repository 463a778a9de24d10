#include "writers/dictionaries/stentura_tree.h"

#include <algorithm>
#include <utility>

namespace quorvex {
namespace {

constexpr std::size_t kFullBucket = 5;

void AddBelow(StenturaNode& node, bool is_root, std::string_view rest, std::string text);

StenturaNode MakeBucket(std::string_view key, std::string text) {
  StenturaNode bucket;
  bucket.key_byte = static_cast<std::uint8_t>(key.front());
  bucket.is_bucket = true;
  bucket.tails.push_back({std::string(key.substr(1)), std::move(text)});
  return bucket;
}

/// The writer expects the first level in ascending order, all others in descending order.
auto FindChildPosition(StenturaNode& node, bool is_root, std::uint8_t byte) {
  return std::ranges::find_if(node.children, [=](const StenturaNode& child) {
    return is_root ? child.key_byte >= byte : child.key_byte <= byte;
  });
}

/// The bucket becomes an inner node, below which its entries and the new one find their places.
void SplitBucket(StenturaNode& bucket, std::string_view rest, std::string text) {
  std::vector<StenturaTail> tails = std::exchange(bucket.tails, {});
  if (rest.empty()) {
    std::erase_if(tails, [](const StenturaTail& tail) { return tail.remainder.empty(); });
  }
  if (tails.empty()) {
    bucket.tails.push_back({{}, std::move(text)});
    return;
  }
  bucket.is_bucket = false;
  AddBelow(bucket, false, rest, std::move(text));
  for (StenturaTail& tail : tails) AddBelow(bucket, false, tail.remainder, std::move(tail.text));
}

void AddToBucket(StenturaNode& bucket, std::string_view rest, std::string text) {
  if (bucket.tails.size() >= kFullBucket) return SplitBucket(bucket, rest, std::move(text));
  const auto smaller = std::ranges::find_if(
      bucket.tails, [rest](const StenturaTail& tail) { return tail.remainder < rest; });
  bucket.tails.insert(smaller, {std::string(rest), std::move(text)});
}

/// `rest` is the part of the key that follows the node's byte.
void AddBelow(StenturaNode& node, bool is_root, std::string_view rest, std::string text) {
  if (node.is_bucket) return AddToBucket(node, rest, std::move(text));
  if (rest.empty()) {
    node.tails = {{{}, std::move(text)}};
    return;
  }
  const auto byte = static_cast<std::uint8_t>(rest.front());
  const auto child = std::ranges::find(node.children, byte, &StenturaNode::key_byte);
  if (child != node.children.end()) return AddBelow(*child, false, rest.substr(1), std::move(text));
  node.children.insert(FindChildPosition(node, is_root, byte), MakeBucket(rest, std::move(text)));
}

void Collect(const StenturaNode& node, std::string& prefix, std::vector<StenturaTail>& entries) {
  for (const StenturaTail& tail : node.tails) {
    entries.push_back({prefix + tail.remainder, tail.text});
  }
  for (const StenturaNode& child : node.children) {
    prefix += static_cast<char>(child.key_byte);
    Collect(child, prefix, entries);
    prefix.pop_back();
  }
}

}  // namespace

void AddToStenturaTree(StenturaNode& root, std::string_view key, std::string text) {
  AddBelow(root, true, key, std::move(text));
}

std::vector<StenturaTail> CollectEntries(const StenturaNode& root) {
  std::vector<StenturaTail> entries;
  std::string prefix;
  Collect(root, prefix, entries);
  return entries;
}

}  // namespace quorvex
