#pragma once

#include <string>
#include <utility>

#include "settings/files/settings_parts.h"
#include "settings/files/value_text.h"
#include "settings/user_settings.h"

namespace quorvex {

// The one table of the settings file: every key with the member it belongs to, in the order of the
// file. `table` is a SettingsReader or a SettingsWriter for the record that the keys belong to. A
// value that is missing in a file comes from DefaultSettings.

inline constexpr auto kGeneralKeys = [](auto& table) {
  using S = GeneralSettings;
  table.Value("UserName", &S::user_name);
  table.Value("Password", &S::password);
  table.Value("MainDictionary", &S::main_dictionary);
  table.Value("SpellDef", &S::speller_definitions);
  table.Value("SpellMain", &S::main_speller);
  table.Value("SpellUser", &S::user_speller);
  table.Value("GrammarData", &S::grammar_data);
  table.Value("Journal", &S::journal);
  table.Value("PortLog", &S::port_log);
  table.Value("LastJob", &S::last_job);
  table.Value("TrellisURL", &S::trellis_url);
  table.Value("TrellisEmail", &S::trellis_email);
  table.Secret("TrellisPassword", &S::trellis_password);
};

inline constexpr auto kLayoutKeys = [](auto& table) {
  using S = PageLayout;
  table.Value("SpeakerPad", &S::speaker_pad);
  table.Value("LinesPerPage", &S::lines_per_page);
  table.Value("TwipsPerUnit", &S::twips_per_unit);
  table.Value("CharacterSpacing", &S::character_spacing);
  table.Value("LineHeight", &S::line_height);
  table.Value("PageWidth", &S::page_width);
  table.Value("PageLength", &S::page_length);
  table.Value("TopMargin", &S::top_margin);
  table.Value("HeaderMargin", &S::header_margin);
  table.Value("FooterMargin", &S::footer_margin);
  table.Value("LeftOffset", &S::left_offset);
  table.Value("LineNumberMargin", &S::line_number_margin);
  table.Value("QuestionNumberMargin", &S::question_number_margin);
  table.Value("PageNumberRow", &S::page_number_row);
  table.Value("PageNumberColumn", &S::page_number_column);
  table.Value("PageNumberFormat", &S::page_number_format);
  table.Value("PageNumFont", &S::page_num_font);
  table.Value("LineNumFont", &S::line_num_font);
  table.Value("NumberedHeaderLines", &S::numbered_header_lines);
  table.Value("HeaderPgh", &S::header_pgh);
  table.Value("FooterPgh", &S::footer_pgh);
  table.Value("DoubleSpace", &S::double_space);
  table.Value("AllCapsPrint", &S::all_caps_print);
  table.Value("NumberQs", &S::number_qs);
  table.Value("Military", &S::military);
  table.Value("HideRedacted", &S::redact);
  table.Value("RedactedChar", &S::redact_char);
  table.Value("LinesToPrint", &S::lines_to_print);
  table.Value("BlankPrintLine", &S::blank_print_line);
  table.Multiline("FooterText", &S::footer_text, '\\');
  table.Value("TimeMargin", &S::time_margin);
  table.Value("TimeSize", &S::time_size);
  table.Bytes("TimePghs", &S::time_style, &S::time_frequency, &S::time_font);
  table.Value("TimeBase", &S::time_base);
  table.Value("TimeStart", &S::time_start);
  table.Value("TimecodeOffset", &S::timecode_offset);
  table.Value("MsPerSecond", &S::ms_per_second);
  table.Array("BoxLine", &S::box_lines);
};

inline constexpr auto kPrintKeys = [](auto& table) {
  using S = PrintSettings;
  table.Value("PrintDevice", &S::print_device);
  table.Value("MultiPrint", &S::multi_print);
  table.Value("ForceWatermark", &S::force_watermark);
  table.Value("PrintTimecodes", &S::print_timecodes);
  table.Slots("MultiFont", &S::multi_font);
  table.Slots("MultiWidth", &S::multi_width);
  table.Value("MultiMarg", &S::multi_marg);
  table.Value("MultiSet", &S::multi_set);
  table.template Value<WideLinesText>("MultiHdrFtr", &S::multi_hdr_ftr);
  table.Value("MultiSepHF", &S::multi_sep_hf);
  table.Value("MultiOrd", &S::multi_ord);
  table.Value("MultiBorder", &S::multi_border);
  table.Value("MultiIXLimit", &S::multi_ix_limit);
  table.Value("MultiIxCol", &S::multi_ix_col);
  table.Value("MPWidthLimit", &S::mp_width_limit);
  table.Value("MPRow1Offset", &S::mp_row1_offset);
  table.Value("MPRow2Offset", &S::mp_row2_offset);
  table.Value("MPCol1Offset", &S::mp_col1_offset);
  table.Value("MPCol2Offset", &S::mp_col2_offset);
  table.Value("MPTopMargin", &S::mp_top_margin);
  table.Value("MPLeftMargin", &S::mp_left_margin);
  table.Value("MPRightMargin", &S::mp_right_margin);
  table.Value("MPPageLength", &S::mp_page_length);
  table.Value("MPFooterOffset", &S::mp_footer_offset);
  table.Value("MPHeaderMargin", &S::mp_header_margin);
  table.Value("MPFooterMargin", &S::mp_footer_margin);
  table.Value("MPLineHeight", &S::mp_line_height);
  table.Value("MPCharSpacing", &S::mp_char_spacing);
  table.Value("MPLineNumberMargin", &S::mp_line_number_margin);
  table.Value("MPPageNumberRow", &S::mp_page_number_row);
  table.Value("MPPageNumberCol", &S::mp_page_number_col);
  table.Value("MPTimecodeMargin", &S::mp_timecode_margin);
  table.Value("MPPghNumberMargin", &S::mp_pgh_number_margin);
  table.Value("MPBoxX", &S::mp_box_x);
  table.Value("MPBoxY", &S::mp_box_y);
  table.Value("MPBoxWidth", &S::mp_box_width);
  table.Value("MPBoxHeight", &S::mp_box_height);
  table.Value("MPPageFormat", &S::mp_page_format);
  table.Value("WMPercent", &S::wm_percent);
  table.Value("WMAngle", &S::wm_angle);
  table.Value("WMBold", &S::wm_bold);
  table.Value("WMHeight", &S::wm_height);
  table.Value("WMWidth", &S::wm_width);
  table.Value("WMXOfs", &S::wm_x_ofs);
  table.Value("WMXPos", &S::wm_x_pos);
  table.Value("WMYOfs", &S::wm_y_ofs);
  table.Value("WMYPos", &S::wm_y_pos);
  table.Value("WMRepeat", &S::wm_repeat);
  table.Value("WMFont", &S::wm_font);
  table.Value("WMText", &S::wm_text);
};

inline constexpr auto kPdfKeys = [](auto& table) {
  using S = PdfOptions;
  table.Value("PDFsignature", &S::pdf_signature);
  table.Value("PDFsigLocation", &S::pdf_sig_location);
  table.Value("PDFsigContact", &S::pdf_sig_contact);
  table.Value("PDFA", &S::pdfa);
  table.Value("PDFautoix", &S::pdf_autoix);
  table.Value("PDFexhibits", &S::pdf_exhibits);
  table.Value("PDFprintable", &S::pdf_printable);
  table.Value("PDFcopyable", &S::pdf_copyable);
  table.Value("PDFannotatable", &S::pdf_annotatable);
};

inline constexpr auto kTaskKeys = [](auto& table) {
  using S = DeliveryTask;
  table.Value("TaskDescription", &S::description);
  table.Value("TaskType", &S::type);
  table.Value("TaskSubType", &S::value);
  table.Optional("TaskHasPrint", &S::print, kPrintKeys);
  table.Optional("TaskHasAscii", &S::ascii, [](auto& ascii) { ascii.Whole("AsciiTask"); });
  table.Optional("TaskHasPDF", &S::pdf, kPdfKeys);
  table.Optional("TaskHasBundle", &S::bundle, [](auto& bundle) {
    bundle.Value("BundlePDF", &BundleOptions::bundle_pdf);
    bundle.Value("BundleASCII", &BundleOptions::bundle_ascii);
  });
  table.Optional("TaskHasTransfer", &S::transfer, [](auto& transfer) {
    transfer.Value("TransType", &TransferOptions::trans_type);
    transfer.template Value<JoinedText<'/'>>("TransExtensions", &TransferOptions::trans_extensions);
    transfer.template Value<JoinedText<'/'>>("TransDestinations",
                                             &TransferOptions::trans_destinations);
  });
};

inline constexpr auto kDocumentKeys = [](auto& table) {
  using S = DocumentSettings;
  table.Value("DocUnits", &S::doc_units);
  table.Record(&S::page_layout, kLayoutKeys);
  table.template List<TableFontText>("TotalDocFonts", "DocFont", &S::doc_fonts);
  table.List("TotalPghLabels", "PghLabel", &S::pgh_labels);
  table.List("TotalPghFormats", "PghFormat", &S::pgh_formats);
  table.Value("DefaultPgh", &S::default_pgh);
  table.Value("PrtCmdMarg", &S::print_command_margin);
  table.Value("WordWrapChars", &S::word_wrap_chars);
  table.Value("HourRange", &S::hour_range);
  table.Value("BoldWeight", &S::bold_weight);
  table.Value("SuperSize", &S::superscript_size);
  table.Value("SuperVert", &S::superscript_rise);
  table.Value("SubSize", &S::subscript_size);
  table.Value("SubVert", &S::subscript_rise);
  table.Padded("SQByTemplate", &S::sq_by_template);
  table.Value("SQByPgh", &S::sq_by_pgh);
  table.Value("SQByUseQ", &S::sq_by_use_q);
  table.Value("SQSamePage", &S::sq_same_page);
  table.Padded("QSByTemplate", &S::qs_by_template);
  table.Value("QSByPgh", &S::qs_by_pgh);
  table.Value("QSByUseQ", &S::qs_by_use_q);
  table.Value("QSSamePage", &S::qs_same_page);
  table.Value("AnswerBy", &S::answer_by);
  table.Record(&S::print, kPrintKeys);
  table.Record(&S::pdf, kPdfKeys);
  table.Value("AsciiCopies", &S::ascii_copies);
  table.ListOfAtLeast(11, "TotalAscii", "AsciiStyle", &S::ascii_styles);
  table.Records("TotalTasks", &S::tasks, kTaskKeys);
  table.List("TotalTimeKeeperPghs", "TimeKeeperPgh", &S::time_keeper_pghs);
  table.Value("SpeechExportPghs", &S::speech_export_pghs);
};

inline constexpr auto kTranslationKeys = [](auto& table) {
  using S = TranslationSettings;
  table.Value("TieRelatedItems", &S::tie_related_items);
  table.Value("ANSWERtoWITNESS", &S::answer_to_witness);
  table.Value("AnswerTo", &S::answer_to);
  table.Value("UntranBorders", &S::untran_borders);
  table.Value("SupUntran", &S::suppress_untranslates);
  table.Value("StenoPhonetic", &S::steno_phonetic);
  table.Value("PhoneticType", &S::phonetic_type);
  table.Value("AutoBy", &S::auto_by);
  table.Value("QuoteTuck", &S::quote_tuck);
  table.Value("PreSufUntrans", &S::mark_composed_words);
  table.Value("FirstConflict", &S::first_conflict);
  table.Value("KillDoublePgh", &S::join_same_speaker);
  table.Value("NumBarUntrans", &S::number_bar_untranslates);
  table.Value("NonCap", &S::uncapitalized_words);
  table.Value("FixMiss", &S::fix_misstrokes);
  table.Strokes("DragKeys", &S::drag_keys);
  table.Strokes("DropKeys", &S::drop_keys);
  table.Value("AdjustGrammar", &S::adjust_grammar);
  table.Value("Language", &S::language);
  table.Value("InitBlock", &S::init_block);
  table.Value("FinalBlock", &S::final_block);
  table.Value("QuickTran", &S::quick_tran);
  table.Value("RealTime", &S::real_time);
  table.Value("RTName", &S::realtime_name);
  table.Value("SplitPct", &S::split_percent);
  table.Value("ShowStats", &S::show_stats);
  table.Value("ShareDix", &S::share_dictionaries);
  table.Value("MakeEditInfo", &S::make_edit_info);
  table.Value("RecordAudio", &S::record_audio);
  table.Value("RealtimeDelay", &S::realtime_delay);
  table.Value("PendingTran", &S::pending_tran);
  table.Value("FollowRealtime", &S::follow_realtime);
  table.Value("StopOnError", &S::stop_on_error);
  table.Value("FollowHide", &S::follow_hide);
  table.Value("AutoRename", &S::auto_rename);
  table.Value("DivInterval", &S::division_interval);
  table.Value("DivOverlap", &S::division_overlap);
  table.Value("EditWordBuf", &S::word_buffer);
  table.Value("EditBufWait", &S::word_buffer_awaits_cursor);
  table.Value("OnTop", &S::on_top);

  table.Value("AutoBrief", &S::auto_brief);
  table.Value("ABSuggest", &S::suggest_briefs);
  table.Value("ABAccept", &S::briefs_need_consent);
  table.Value("ABMark", &S::mark_briefs);
  table.Value("ABArchive", &S::keep_briefs);
  table.Value("ABPhonetic", &S::phonetic_briefs);
  table.Value("ABNumbers", &S::briefs_with_numbers);
  table.Value("ABuseQZ", &S::use_built_in_briefs);
  table.Value("ABPop", &S::pop_up_briefs);
  table.Value("ABInfo", &S::show_briefs);
  table.Value("ABMinKeys", &S::brief_min_keys);
  table.Value("ABMinRemSavings", &S::brief_min_savings);
  table.Value("ABReminders", &S::brief_reminders);
  table.Value("ABRequests", &S::brief_requests);
  table.Value("ABSuggestions", &S::brief_suggestions);
  table.Value("ABWidth", &S::brief_width);
  table.Value("MinBriefOcc", &S::brief_min_occurrences);
  table.Value("MaxBriefWords", &S::brief_max_words);
  table.Value("BriefX", &S::brief_x);
  table.Value("BriefY", &S::brief_y);
  table.Value("BriefWndFont", &S::brief_window_font);

  table.Value("TranArdelis", &S::use_ardelis);
  table.Value("VQWeight", &S::ardelis_weight);
  table.Value("VQUntran", &S::ardelis_only_untranslates);
  table.Value("MisWeight", &S::misstroke_weight);
  table.Value("PhoWeight", &S::phonetics_weight);

  table.Value("CurrentWriter", &S::current_writer);
  table.Value("WriterLanguage", &S::writer_language);
  table.Value("WriterRTDevice", &S::writer_realtime_device);
  table.Value("WriterRDDevice", &S::writer_reading_device);
  table.Value("WriterPort", &S::writer_port);
  table.Value("WriterBaud", &S::writer_baud);
  table.Value("StenturaMem", &S::stentura_memory);
  table.Value("WriterParity", &S::writer_parity);
  table.Value("WriterDatabits", &S::writer_databits);
  table.Value("WriterStopbits", &S::writer_stopbits);
  table.Value("WriterInputAddress", &S::writer_input_address);
  table.Value("WriterInputPort", &S::writer_input_port);
  table.Value("StartStroke", &S::start_stroke);
  table.Value("OpenReadNotes", &S::open_read_notes);
  table.Array("StenoBit", &S::steno_bit);
  table.Value("ExtNumBar", &S::extended_number_bar);
  table.Strokes("DeleteStroke", &S::delete_stroke);
  table.Strokes("AutomarkStroke", &S::automark_stroke);
  table.Strokes("PartitionStroke", &S::partition_stroke);
  table.Strokes("KeymodeStroke", &S::keymode_stroke);
  table.Strokes("CorrectionmodeStroke", &S::correctionmode_stroke);
  table.Strokes("SpellmodeStroke", &S::spellmode_stroke);
  table.Strokes("StitchmodeStroke", &S::stitchmode_stroke);
  table.Value("SpellModeCap", &S::spell_mode_cap);
  table.Value("StitchModeCap", &S::stitch_mode_cap);
  table.Value("MarkTran", &S::mark_tran);
  table.Value("PhoneList", &S::phone_list);

  table.template List<PublicOutputText>("TotalOutputs", "Output", &S::outputs);
  table.Value("CCPass1", &S::cc_pass1);
  table.Value("CCPass3", &S::cc_pass3);
  table.Value("CCBlock1", &S::cc_block1);
  table.Value("CCBlock3", &S::cc_block3);
  table.Value("LeaveSclOpen", &S::leave_scripts_open);

  table.Value("SpFollow", &S::speech_words_held_back);
  table.Value("SpDelete", &S::speech_words_rewritten);
  table.Value("SpOffset", &S::speech_time_offset);
  table.Value("AutoFlush", &S::auto_flush);
  table.Value("Defer", &S::defer);
  table.Value("TrainNew", &S::speech_learns_new);
  table.Value("SpeechDisNumbers", &S::speech_without_numbers);
  table.Value("SpeechDictation", &S::speech_dictation);
  table.Value("SpeechRealTC", &S::speech_real_times);
  table.Value("SpeechMicOn", &S::speech_mic_on);

  table.Records("TotalAudioChannels", &S::audio_channels, [](auto& channel) {
    channel.Value("AudioCfg", &AudioChannel::format);
    channel.Value("AudioDev", &AudioChannel::device);
  });
  table.Value("AutoPause", &S::auto_pause);
  table.Value("AutoRestart", &S::auto_restart);
  table.Value("PlayDev", &S::play_device);
  table.Value("PlayChannel", &S::play_channel);
  table.Value("AutoChannel", &S::auto_channel);
  table.Value("PlaySpeed", &S::play_speed);
  table.Value("VolumeThreshold", &S::volume_threshold);
  table.Value("PlayOnExit", &S::play_on_exit);
  table.Value("PlayProgress", &S::play_progress);
};

inline constexpr auto kEditKeys = [](auto& table) {
  using S = EditSettings;
  table.Dictionaries("NumDix", &S::dictionaries);
  table.Value("UseMasterJob", &S::use_master_job);
  table.Value("SpaceVooDoo", &S::space_commands);
  table.Value("ReverseQSlash", &S::swap_question_and_slash);
  table.Value("MovePuncLeft", &S::move_punc_left);
  table.Value("PuncToggle", &S::punc_toggle);
  table.Value("Autocap", &S::autocap);
  table.Value("EditSeat", &S::edit_station);
  table.Value("StitchMode", &S::stitch_mode);
  table.Value("Autobackup", &S::autobackup);
  table.Value("AutoHighlight", &S::auto_highlight);
  table.Value("AutoSpell", &S::auto_spell);
  table.Value("GlobWizard", &S::global_wizard);
  table.Value("MakeConflicts", &S::make_conflicts);
  table.Value("SpAutoPlay", &S::play_dictation_in_globals);
  table.Value("WavAuto", &S::typing_moves_playback);
  table.Value("GlobalDix", &S::global_destination);
  table.Value("GlobalDixCap", &S::global_destination_of_names);
  table.Value("InsertMode", &S::insert_mode);
  table.Value("ScanMode", &S::scan_mode);
  table.Value("WordChars", &S::word_chars);
  table.Value("UseJobDic", &S::use_job_dic);
  table.Value("ReadAlong", &S::read_along);
  table.Value("ReadRate", &S::read_rate);
  table.Value("ShowSpellErrors", &S::show_spell_errors);
  table.Value("SplWord", &S::check_words);
  table.Value("SplPunc", &S::check_punctuation);
  table.Value("SplDblWord", &S::check_double_words);
  table.Value("SplDblQ", &S::check_double_questions);
  table.Value("SplDblA", &S::check_double_answers);
  table.Value("SplDblS", &S::check_double_speakers);
  table.Value("SplNon", &S::check_other_text);
  table.ListOfAtLeast(10, "TotalSpeakers", "Speaker", &S::speakers);
  table.List("SpGroups", "SpGroup", &S::speaker_groups);
  table.Array("SpCol", &S::speaker_columns);
  table.Value("SpGen", &S::load_speakers);
  table.Value("SpSave", &S::save_speakers);
  table.Value("LastFind", &S::last_find);
  table.Value("FindOpt", &S::find_place);
  table.Value("FindPos", &S::find_cursor);
  table.Value("TimeFmt", &S::time_format);
  table.Value("BuildPos", &S::build_pos);
  table.Value("DixSync", &S::follow_in_dictionary);
  table.Value("SugMiss", &S::suggest_misstrokes);
  table.Value("Normalize", &S::normalize);
  table.Value("TagEndings", &S::tag_endings);
  table.Value("FileSortColumn", &S::file_sort_column);
  table.Value("FileSortForward", &S::file_sort_forward);
  table.Map("TotalFolderSort", "FolderSortName", &S::folder_sort, [](auto& sort) {
    sort.Value("FolderSortColumn", &FolderSort::column);
    sort.Value("FolderSortIsForward", &FolderSort::forward);
  });
  table.Value("FileDlgX", &S::file_dlg_x);
  table.Value("FileDlgY", &S::file_dlg_y);
  table.Value("FileDialogBorder", &S::file_dialog_border);
  table.Record(&S::files, [](auto& rect) {
    rect.Value("FilesX", &WindowRect::left);
    rect.Value("FilesY", &WindowRect::top);
    rect.Value("FilesCX", &WindowRect::right);
    rect.Value("FilesCY", &WindowRect::bottom);
  });
  table.Value("DelWarnLevel", &S::delete_warnings);
  table.Value("ZipExt", &S::zip_ext);
  table.Value("ESubject", &S::mail_subject);
  table.Multiline("EBody", &S::mail_body, '\x7F');
};

inline constexpr auto kKeyboardKeys = [](auto& table) {
  using S = KeyboardSettings;
  table.Value("PlivaneNumbers", &S::plivane_numbers);
  table.Value("Letterkeys", &S::letterkeys);
  table.StandardKeyList("TotalStandardKeys", "StandardKey", &S::standard_keys);
  table.List("TotalLetterKeys", "LetterKey", &S::letter_keys);
  table.List("TotalMacros", "Macro", &S::macros);
};

inline constexpr auto kSchemeKeys = [](auto& table) {
  using S = ColorScheme;
  table.Value("DspAllCaps", &S::dsp_all_caps);
  table.Value("DspSpacing", &S::dsp_spacing);
  table.Value("DspLineNumbers", &S::dsp_line_numbers);
  table.Value("DspLeftPrintMargin", &S::dsp_left_print_margin);
  table.Value("DspPrtCmds", &S::dsp_prt_cmds);
  table.Value("SmoothScroll", &S::smooth_scroll);
  table.Value("MatchText", &S::match_text);
  table.Value("FontWidth", &S::font_width);
  table.Value("NBPhonetics", &S::nb_phonetics);
  table.Value("NBEntries", &S::nb_entries);
  table.Value("NBTimecodes", &S::nb_timecodes);
  table.Value("Zoom", &S::zoom);
  table.Value("ZoomType", &S::zoom_type);
  table.Value("AutoZoom", &S::auto_zoom);
  table.Value("CursorWid", &S::cursor_wid);
  table.Value("HyperWid", &S::hyper_wid);
  table.Value("CursorHgt", &S::cursor_hgt);
  table.Value("HyperHgt", &S::hyper_hgt);
  table.Value("StenoWid", &S::steno_wid);
  table.Value("LinesBelow", &S::lines_below);
  table.Value("PageBreaks", &S::page_breaks);
  table.Value("DspFont", &S::dsp_font);
  table.Colors("Color", &S::color);
  table.Colors("BackColor", &S::back_color);
};

/// The placement of a window is stored under six keys that begin with its name.
inline auto PlacementKeys(std::string window) {
  return [window = std::move(window)](auto& table) {
    using S = WindowPlacement;
    table.Value(window + "WndLen", &S::length);
    table.Value(window + "WndShow", &S::show);
    table.Value(window + "WndL", &S::left);
    table.Value(window + "WndT", &S::top);
    table.Value(window + "WndR", &S::right);
    table.Value(window + "WndB", &S::bottom);
  };
}

inline constexpr auto kDisplayKeys = [](auto& table) {
  using S = DisplaySettings;
  table.Record(&S::scheme, kSchemeKeys);
  table.Value("UIFont", &S::ui_font);
  table.Value("StenoFont", &S::steno_font);
  table.Value("StenoFoldSize", &S::steno_fold_size);
  table.Value("DixFont", &S::dix_font);
  table.Array("DxColWid", &S::dix_column_widths);
  table.Array("DxColOrd", &S::dix_column_order);
  table.Value("DixDate", &S::dix_date);
  table.Value("DixNum", &S::dix_numbers);
  table.Value("DixPrtCol", &S::dix_print_columns);
  table.Value("DixPrtSteno", &S::dix_print_steno);
  table.Value("DixPrtNum", &S::dix_print_numbers);
  table.Value("DixPrtComments", &S::dix_print_comments);
  table.Value("DixPrtDates", &S::dix_print_dates);
  table.Value("StatusBar", &S::status_bar);
  table.Value("DocTab", &S::doc_tab);
  table.Value("PghBar", &S::pgh_bar);
  table.Value("Ruler", &S::ruler);
  table.Value("StenoWindow", &S::steno_window);
  table.Value("StenoWindowDix", &S::steno_window_dix);
  table.Value("StenoWindowTran", &S::steno_window_tran);
  table.Array("Tools", &S::tools);
  table.Value("InfoBar", &S::info_bar);
  table.Value("InfoWidth", &S::info_width);
  table.Value("InfoWaveHeight", &S::info_wave_height);
  table.Value("InfoFont", &S::info_font);
  table.Value("InfoTranStats", &S::info_tran_stats);
  table.Value("InfoWaveform", &S::info_waveform);
  table.Value("Plivane", &S::plivane);
  table.Value("PlivanePopup", &S::plivane_popup);
  table.Value("PlivaneHotkeys", &S::plivane_hotkeys);
  table.Value("PlivaneDelay", &S::plivane_delay);
  table.Value("RTCfg", &S::status_rows);
  table.Value("CARTFont", &S::cart_font);
  table.Value("CARTSpacing", &S::cart_spacing);
  table.Value("CARTSmooth", &S::cart_smooth);
  table.Value("CARTonTop", &S::cart_on_top);
  table.Value("SessionPublic", &S::session_public);
  table.Colors("UserColor", &S::user_color);
  table.Record(&S::dix_window, PlacementKeys("Dix"));
  table.Record(&S::notes_window, PlacementKeys("Not"));
  table.Record(&S::realtime_window, PlacementKeys("Real"));
  table.Record(&S::transcript_window, PlacementKeys("Qvx"));
  table.Record(&S::tutor, [](auto& rect) {
    rect.Value("TutorRX", &WindowRect::left);
    rect.Value("TutorRY", &WindowRect::top);
    rect.Value("TutorRCX", &WindowRect::right);
    rect.Value("TutorRCY", &WindowRect::bottom);
  });
  table.Map("Dialogs", "DialogID", &S::dialogs, [](auto& layout) { layout.Whole("Dialog"); });
  table.template Value<AlertListText>("Alerts", &S::alerts);
};

inline constexpr auto kNumberKeys = [](auto& table) {
  using S = NumberSettings;
  table.Value("UseNumberRules", &S::use_number_rules);
  table.Value("IgnoreWrittenNumbers", &S::ignore_written_numbers);
  table.Value("ProcessAndNumber", &S::process_group_word);
  table.Value("MeasureDigits", &S::measure_digits);
  table.Value("CurrencyComma", &S::currency_comma);
  table.Value("MinQuantityLength", &S::min_quantity_length);
  table.Value("OrdExtra", &S::raise_ordinals);
  table.Value("GlueNum", &S::glue_num);
  table.Value("HourFormat", &S::hour_format);
  table.Array("WriteOut", &S::write_out);
  table.Array("WriteOutStart", &S::write_out_at_start);
  table.Array("Magnitude", &S::magnitude);
  table.Array("DigitRules", &S::digit_rules);
  table.Array("NumTemplate", &S::templates);
  table.Array("NumStr", &S::words);
  table.Array("OrdSuf", &S::ordinal_suffixes);
  table.Value("DecimalWord", &S::decimal_word);
  table.Value("GroupWord", &S::group_word);
  table.Characters("MagSymbol", &S::thousands_symbol, &S::decimal_symbol, &S::time_symbol);
  table.Override("DecimalSymbol", &S::decimal_symbol);
  table.ListOfAtLeast(2, "TotalCurrency", "Currency", &S::currencies);
};

/// Every part in the order of the file, with its marker and its keys.
inline constexpr auto kSettingsParts = [](auto& table) {
  using S = UserSettings;
  using L = SettingsList;
  if (table.Part(SettingsPart::kGeneral, "")) {
    table.Record(&S::general, kGeneralKeys);
    table.Lines("TotalPaths", "Path", L::kPaths);
  }
  if (table.Part(SettingsPart::kDocument, "LoadDoc")) {
    table.Record(&S::document, kDocumentKeys);
    table.Lines("TotalQuoted", "Quoted", L::kQuoted);
    table.Lines("TotalCoverPage", "CoverPage", L::kCoverPage);
  }
  if (table.Part(SettingsPart::kTranslation, "LoadTran")) {
    table.Record(&S::translation, kTranslationKeys);
    table.Lines("TotalABCommon", "ABCommon", L::kABCommon);
    table.Lines("TotalABTheory", "ABTheory", L::kABTheory);
    table.Lines("TotalTranArdelis", "TranArdelis", L::kTranArdelis);
  }
  if (table.Part(SettingsPart::kEdit, "LoadEdit")) {
    table.Record(&S::edit, kEditKeys);
    table.Lines("TotalStenoRegex", "StenoRegex", L::kStenoRegex);
    table.Lines("TotalTextRegex", "TextRegex", L::kTextRegex);
    table.Lines("TotalContractions", "Contraction", L::kContraction);
    table.JoinedLines("SpellAux", L::kSpellAux);
    table.JoinedLines("Common", L::kCommon);
  }
  if (table.Part(SettingsPart::kKeyboard, "LoadKeyboard")) {
    table.Record(&S::keyboard, kKeyboardKeys);
  }
  if (table.Part(SettingsPart::kInterface, "LoadInterface")) {
    table.Record(&S::display, kDisplayKeys);
  }
  if (table.Part(SettingsPart::kNumbers, "LoadNumbers")) {
    table.Record(&S::numbers, kNumberKeys);
  }
  if (table.Part(SettingsPart::kMeta, "LoadMeta")) {
    table.Lines("TotalEntryFormats", "EntryFormat", L::kEntryFormat);
  }
  if (table.Part(SettingsPart::kPreSuf, "LoadPreSuf")) {
    table.Value("IntegralTran", &S::integral_tran);
    table.List("TotalTypePreSuf", "TypePreSuf", &S::type_pre_suf);
    table.Lines("TotalPreSuf", "PreSuf", L::kPreSuf);
    table.Lines("TotalSuf", "Suf", L::kSuf);
  }
  if (table.Part(SettingsPart::kPhonetics, "LoadPhonetics")) {
    table.Value("PhoneticVersion", &S::phonetic_version);
    table.Lines("TotalPhonetics", "Phonetic", L::kPhonetic);
    table.Lines("TotalNormalize", "Norm", L::kNorm);
    table.Lines("TotalOnestroke", "Onestroke", L::kOnestroke);
    table.Lines("TotalSlop", "Slop", L::kSlop);
  }
  if (table.Part(SettingsPart::kAutorep, "LoadAutorep")) {
    table.Lines("TotalAutoReplace", "AutoReplace", L::kAutoReplace);
    table.Lines("TotalLocalTrack", "LocalTrack", L::kLocalTrack);
  }
};

}  // namespace quorvex
