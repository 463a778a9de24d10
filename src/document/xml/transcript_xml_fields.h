#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <variant>

#include "document/model/transcript_header.h"

namespace quorvex::xml {

// The attributes of the XML and the members that they hold, in the order in which they are written.

template <typename Record>
struct Field {
  using Member =
      std::variant<std::int32_t Record::*, std::uint32_t Record::*, std::int16_t Record::*,
                   std::int8_t Record::*, std::uint8_t Record::*, std::string Record::*>;
  const char16_t* name;
  Member member;
  /// For a text the greatest length. For a number how many of its lower bits are read; 0 for all.
  unsigned limit = 0;
  bool is_rare = false;  ///< an empty text isn't written
};

inline constexpr std::pair<const char16_t*, DocInfoKey> kInfoFields[] = {
    {u"saveid", DocInfoKey::kSaveId},
    {u"version", DocInfoKey::kVersion},
    {u"createversion", DocInfoKey::kCreateVersion},
    {u"user", DocInfoKey::kUser},
    {u"scopist", DocInfoKey::kScopist},
    {u"editor", DocInfoKey::kEditor},
    {u"pagesbilled", DocInfoKey::kPagesBilled},
    {u"datetime", DocInfoKey::kDateTime},
    {u"timeedited", DocInfoKey::kTimeEdited},
    {u"pages", DocInfoKey::kPages},
    {u"lines", DocInfoKey::kLines},
    {u"folios", DocInfoKey::kFolios},
    {u"words", DocInfoKey::kWords},
    {u"paragraphs", DocInfoKey::kParagraphs},
    {u"chars", DocInfoKey::kChars},
    {u"voice", DocInfoKey::kVoice},
    {u"pagescounted", DocInfoKey::kPagesCounted},
    {u"entries", DocInfoKey::kEntries},
    {u"conflicts", DocInfoKey::kConflicts},
    {u"conselect", DocInfoKey::kConflictsSelected},
    {u"untrans", DocInfoKey::kUntranslated},
    {u"totaltime", DocInfoKey::kTotalTime},
    {u"duedate", DocInfoKey::kDueDate},
    {u"state", DocInfoKey::kState},
    {u"livesince", DocInfoKey::kLiveSince},
    {u"closingblock", DocInfoKey::kClosingBlock},
    {u"divisionstart", DocInfoKey::kDivisionStart},
    {u"livestate", DocInfoKey::kLiveState},
    {u"liveairmark", DocInfoKey::kLiveAirMark},
    {u"liveoutputisoff", DocInfoKey::kLiveOutputIsOff},
    {u"liverecordingispaused", DocInfoKey::kLiveRecordingIsPaused},
    {u"redactedstrokes", DocInfoKey::kRedactedStrokes},
    {u"notesintext", DocInfoKey::kNotesInText},
    {u"dayonair", DocInfoKey::kDayOnAir},
    {u"missedtext", DocInfoKey::kMissedText},
    {u"nametimes", DocInfoKey::kNameTimes},
    {u"writtenonair", DocInfoKey::kWrittenOnAir},
    {u"indexedges", DocInfoKey::kIndexEdges},
    {u"indexitems", DocInfoKey::kIndexItems},
    {u"letternames", DocInfoKey::kLetterNames},
    {u"guestsedits", DocInfoKey::kGuestsEdits},
    {u"undeliverededits", DocInfoKey::kUndeliveredEdits},
    {u"saves", DocInfoKey::kSaves},
};

inline const Field<PageLayout> kLayoutFields[] = {
    {u"pagenumfont", &PageLayout::page_num_font},
    {u"linenumfont", &PageLayout::line_num_font},
    {u"numberedheader", &PageLayout::numbered_header_lines},
    {u"linesperpage", &PageLayout::lines_per_page},
    {u"tpu", &PageLayout::twips_per_unit},
    {u"pagelen", &PageLayout::page_length},
    {u"pagewid", &PageLayout::page_width},
    {u"topmarg", &PageLayout::top_margin},
    {u"hdrmarg", &PageLayout::header_margin},
    {u"ftrmarg", &PageLayout::footer_margin},
    {u"leftofs", &PageLayout::left_offset},
    {u"linemarg", &PageLayout::line_number_margin},
    {u"qnummarg", &PageLayout::question_number_margin},
    {u"pagerow", &PageLayout::page_number_row},
    {u"pagecol", &PageLayout::page_number_column},
    {u"timemarg", &PageLayout::time_margin},
    {u"timesize", &PageLayout::time_size},
    {u"timebase", &PageLayout::time_base},
    {u"timeofs", &PageLayout::timecode_offset},
    {u"timestart", &PageLayout::time_start},
    {u"lineheight", &PageLayout::line_height},
    {u"charspace", &PageLayout::character_spacing},
    {u"headerpgh", &PageLayout::header_pgh},
    {u"footerpgh", &PageLayout::footer_pgh},
    {u"redact", &PageLayout::redact},
    {u"doublespace", &PageLayout::double_space},
    {u"allcaps", &PageLayout::all_caps_print},
    {u"numberpghs", &PageLayout::number_qs},
    {u"parliament", &PageLayout::military},
    {u"timeabsrel", &PageLayout::time_style},
    {u"timetype", &PageLayout::time_frequency},
    {u"timefont", &PageLayout::time_font},
    {u"redactchar", &PageLayout::redact_char},
    {u"mspersec", &PageLayout::ms_per_second},
};

/// Texts of the layout that are written as elements, not as attributes.
inline const Field<PageLayout> kLayoutTexts[] = {
    {u"linestoprint", &PageLayout::lines_to_print, PageLayout::kMaxLinesToPrint},
    {u"speakerpad", &PageLayout::speaker_pad, PageLayout::kMaxSpeakerPad},
    {u"pageformat", &PageLayout::page_number_format, PageLayout::kMaxPageNumberFormat},
    {u"blankline", &PageLayout::blank_print_line, PageLayout::kMaxBlankPrintLine},
    {u"footer", &PageLayout::footer_text, PageLayout::kMaxFooterText},
};

inline const Field<BoxLine> kBoxLineFields[] = {
    {u"float", &BoxLine::floating},
    {u"length", &BoxLine::length},
    {u"lines", &BoxLine::lines},
    {u"orient", &BoxLine::orientation},
    {u"sep", &BoxLine::separation},
    {u"thick", &BoxLine::thickness},
    {u"x", &BoxLine::x},
    {u"y", &BoxLine::y},
};

inline const Field<FontEntry> kFontFields[] = {
    {u"name", &FontEntry::face, FontEntry::kMaxFaceLength},
    {u"height", &FontEntry::height},
    {u"weight", &FontEntry::weight},
    {u"under", &FontEntry::underline},
    {u"italic", &FontEntry::italic},
    {u"strike", &FontEntry::strike_out},
    {u"color", &FontEntry::color},
    {u"id", &FontEntry::id},
    {u"vert", &FontEntry::vertical},
};

inline const Field<PghFormatData> kFormatFields[] = {
    {u"name", &PghFormatData::name, PghFormatData::kMaxNameLength},
    {u"base", &PghFormatData::base},
    {u"left", &PghFormatData::left},
    {u"right", &PghFormatData::right},
    {u"indent", &PghFormatData::indent},
    {u"text", &PghFormatData::text},
    {u"label", &PghFormatData::label},
    {u"align", &PghFormatData::align},
    {u"spacing", &PghFormatData::spacing},
    {u"lnheight", &PghFormatData::line_height},
    {u"caps", &PghFormatData::caps, 8},
    {u"flags", &PghFormatData::flags, 8},
    {u"font", &PghFormatData::font},
    {u"labelfont", &PghFormatData::label_font},
    {u"next", &PghFormatData::next},
    {u"units", &PghFormatData::units},
};

inline const Field<SpeakerEntry> kSpeakerFields[] = {
    {u"current", &SpeakerEntry::current},
    {u"master", &SpeakerEntry::master},
    {u"x", &SpeakerEntry::x},
    {u"y", &SpeakerEntry::y},
    {u"group", &SpeakerEntry::group},
    {u"color", &SpeakerEntry::color},
    {u"hotkey", &SpeakerEntry::hotkey},
    {.name = u"earlier", .member = &SpeakerEntry::earlier, .is_rare = true},
    {.name = u"own", .member = &SpeakerEntry::own, .is_rare = true},
    {.name = u"past", .member = &SpeakerEntry::past, .is_rare = true},
    {.name = u"later", .member = &SpeakerEntry::later, .is_rare = true},
};

inline const Field<TimePosition> kTimePositionFields[] = {
    {u"pos", &TimePosition::position},
    {u"time", &TimePosition::time},
};

inline const Field<JobDictionaryRef> kDictionaryFields[] = {
    {u"use", &JobDictionaryRef::use},
    {u"name", &JobDictionaryRef::name},
};

/// The elements for the kinds of text, in the order of TextRunType.
inline constexpr const char16_t* kRunTypes[] = {u"txt",  u"un",   u"con",  u"user",  u"ai",
                                                u"type", u"edit", u"auto", u"field", u"redact"};
/// The elements for the layout characters, from unit 16 on.
inline constexpr const char16_t* kLayoutCharacters[] = {
    u"lock", u"tab", u"tabcent", u"tabright", u"tabnun", u"liton", u"litoff"};
/// Entries may hold tabs and locked spaces, which no XML does: they are moved up by this.
inline constexpr char16_t kControlInEntry = 0xE000;

}  // namespace quorvex::xml
