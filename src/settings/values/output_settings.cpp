#include "settings/values/output_settings.h"

#include <algorithm>
#include <array>
#include <variant>

#include "core/text/strings.h"

namespace quorvex {

namespace {

constexpr char kStoredComma = '\x7F';

using Number = std::int32_t OutputSettings::*;
using Text = std::string OutputSettings::*;
using S = OutputSettings;

/// The fields in the order of the stored line.
constexpr std::array<std::variant<Number, Text>, 42> kFields = {
    &S::output_type,
    &S::connection_type,
    &S::port,
    &S::baud_rate,
    &S::address,
    &S::apply_edits,
    &S::all_caps,
    &S::allow_backspaces,
    &S::double_send,
    &S::uniform_boxes,
    &S::force_margins,
    &S::attribute,
    &S::foreground,
    &S::background,
    &S::timeout_to_blank,
    &S::wait_time_to_blank,
    &S::flush_word_delay,
    &S::indentation,
    &S::left_margin,
    &S::right_margin,
    &S::maximum_wpm,
    &S::starting_row,
    &S::total_rows,
    &S::encoder,
    &S::auto_block,
    &S::mode,
    &S::hangup_mode,
    &S::caption_mode,
    &S::pre_send,
    &S::parity,
    &S::data_bits,
    &S::stop_bits,
    &S::caption_channel,
    &S::header,
    &S::auto_dial,
    &S::device_id,
    &S::mode_reiteration,
    &S::max_rows,
    &S::audio,
    &S::deny_saving,
    &S::login_name,
    &S::login_password,
};

}  // namespace

void OutputSettings::ReadText(std::string_view line) {
  const auto values = line.empty() ? std::vector<std::string>() : SplitString(line, ',');
  for (std::size_t i = 0; i < std::min(values.size(), kFields.size()); ++i) {
    if (const auto* number = std::get_if<Number>(&kFields[i])) {
      this->*(*number) = StringToInt(values[i]);
    } else {
      auto& text = this->*std::get<Text>(kFields[i]);
      text = values[i];
      std::replace(text.begin(), text.end(), kStoredComma, ',');
    }
  }
  caption_mode = std::max(caption_mode, 2);
  if (caption_channel == "0") caption_channel = "CC1";
  if (caption_channel == "2") caption_channel = "CC3";
}

std::string OutputSettings::ToText() const {
  std::vector<std::string> values;
  for (const auto& field : kFields) {
    if (const auto* number = std::get_if<Number>(&field)) {
      values.push_back(IntToString(this->*(*number)));
    } else {
      auto text = this->*std::get<Text>(field);
      std::replace(text.begin(), text.end(), ',', kStoredComma);
      values.push_back(std::move(text));
    }
  }
  return JoinStrings(values, ',');
}

}  // namespace quorvex
