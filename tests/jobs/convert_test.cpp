#include <random>

#include <gmock/gmock.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/editing/text_edit.h"
#include "interchange/desk.h"
#include "interchange/foreign_files.h"
#include "jobs/convert/file_conversion.h"
#include "session/cloud/file_service_client.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "string_ids/interchange.h"
#include "string_ids/jobs.h"
#include "string_ids/translation.h"
#include "string_ids/writers.h"
#include "support/cloud_server.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::string_literals;
using namespace str;
using testing::ElementsAre;
using testing::HasSubstr;
using Choices = ConversionChoices;

class Converting : public testing::Test, protected Desk {
 protected:
  Converting() {
    user.settings = DefaultSettings();
    main = registry.dictionaries.Open(Job("Mine.dix"));
    prompts.Answer(kTrimRedundantEntries, Answer::kNo);
  }

  fs::path Job(const char* name) { return user.ResolveFolder("JOB", name); }
  fs::path Put(const fs::path& file, const std::string& content) {
    EXPECT_TRUE(MakeDirectory(file.parent_path()) && ReplaceFile(file, content));
    return file;
  }
  static std::string Read(const fs::path& file) {
    std::string content;
    return ReadWholeFile(file, content) ? content : "(none)";
  }

  /// Runs the conversion and returns the ids of all messages to the user.
  std::vector<int> Convert(int direction, int type, int system, std::vector<fs::path> files) {
    Choices choices;
    choices.direction = direction;
    choices.file_type = type;
    choices.system = system;
    choices.files = std::move(files);
    return Convert(choices);
  }
  std::vector<int> Convert(const Choices& choices) {
    prompts.Forget();
    FileConversion(choices, user, {.main_dictionary = main.get(), .cloud = &cloud}).Convert();
    return prompts.Asked();
  }

  std::string Transcript(const char* name) {
    std::string text;
    UseTranscript(Job(name),
                  [&](CEngDoc& document) { return !(text = WordsAndStrokes(document)).empty(); });
    return text;
  }
  static std::string TextOf(CDixDoc& dictionary, const char* steno) {
    DixEntry entry;
    entry.key = StenoTextToKeys(steno, kStandardLayout);
    dictionary.Lookup(entry);
    return entry.text;
  }

  DixRegistry::Lease main;
  FileServiceClient cloud;
};

TEST_F(Converting, AnEarlierTranscriptStaysUnlessTheUserAgreesAndTheNewOneIsWhole) {
  enum { kOverwrite, kAppend, kCancel };
  const auto import = [&](int answer, const std::string& content) {
    prompts.Answer(kOverwriteOrAppend, answer);
    return Convert(Choices::kFromOther, Choices::kTranscripts, kSystemStenocat,
                   {Put(folder / "Smith.abc", content)});
  };
  Put(folder / "SMITH.stn", "x\x20\0\0"s);
  Put(Job("Smith.rtf"), "the user's own");
  EXPECT_THAT(import(kCancel, "Q. One\xF1"), ElementsAre());
  EXPECT_THAT(import(kCancel, "Q. No"), ElementsAre(kOverwriteOrAppend));
  EXPECT_THAT(import(kOverwrite, ""), ElementsAre(kOverwriteOrAppend, kNothingToImport));
  EXPECT_THAT(prompts.questions().back().extra, HasSubstr("Smith.abc"));
  SetFileFault([](std::string_view, const fs::path& file) {
    return file.string().find(".qvx") != std::string::npos;
  });
  import(kOverwrite, "Q. Full");
  SetFileFault({});
  import(kAppend, "A. Two");
  EXPECT_EQ(Transcript("Smith.qvx"), "1<S>|One\n2|Two\n");
  {
    auto open = registry.transcripts.Open(Job("Smith.qvx"));
    EXPECT_THAT(import(kOverwrite, "Q. No"), testing::Contains(kConversionTargetIsOpen));
    registry.transcripts.Close(open);
  }
  import(kOverwrite, "A. Three");
  EXPECT_EQ(Transcript("Smith.qvx"), "2|Three\n");
  EXPECT_EQ(Read(Job("Smith.rtf")), "the user's own");

  ChangeTranscript(Job("Smith.qvx"), [](CEngDoc& document) {
    CDocHandle start(document);
    InsertTypedText(start, u"Sealed ", kRedactedText);
    document.EditHeader().layout.redact = 1;
    return true;
  });
  EXPECT_THAT(import(kOverwrite, "A. Four"),
              ElementsAre(kOverwriteOrAppend, kReplacementOpensRedacted));
  EXPECT_THAT(Transcript("Smith.qvx"), HasSubstr("Three"));
}

TEST_F(Converting, WhatIsAppendedStandsBehindTheLastWordsBeforeACrash) {
  const fs::path file = Put(folder / "Job.txt", "Appended");
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemAscii, {file});
  registry.hooks.write_last_words = [](CEngDoc& document) {
    CDocHandle end(document);
    end.MoveToDocumentEnd();
    InsertText(end, std::string("Last words"));
  };
  prompts.Answer(kOverwriteOrAppend, 1);
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemAscii, {file});
  EXPECT_THAT(Transcript("Job.qvx"), testing::ContainsRegex("Last.*words.*Appended"));
}

TEST_F(Converting, TranscriptsGoOutBesideThemselves) {
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemRtfFile,
          {Put(folder / "Job.RTF", "{\\rtf1 {\\*\\cxs KAT}Cat}")});
  prompts.Answer(kOverwriteOrAppend, 1);
  for (const int system : {kSystemPremierPowerOzpc, kSystemXec2001, kSystemAscii}) {
    Convert(Choices::kToOther, Choices::kTranscripts, system, {Job("Job.qvx")});
  }
  EXPECT_THAT(Read(Job("Job.ngl")), HasSubstr("\3\4\x42\xC1\3Cat"));
  EXPECT_THAT(Read(Job("Job.txt")) + Read(Job("Job.rtf")), testing::ContainsRegex("Cat.*Cat"));
  // An RTF file of the user's that has the same name must neither be changed nor be read for the
  // conversion.
  Put(Job("Job.rtf"), "{\\rtf1 mine}");
  prompts.Answer(kOverwriteFile, Answer::kYes);
  EXPECT_THAT(Convert(Choices::kToOther, Choices::kTranscripts, kSystemXec2001, {Job("Job.qvx")}),
              ElementsAre(kOverwriteFile));
  EXPECT_EQ(Read(Job("Job.rtf")), "{\\rtf1 mine}");
  EXPECT_THAT(
      Convert(Choices::kToOther, Choices::kTranscripts, kSystemEBookProofreading, {Job("Job.qvx")}),
      ElementsAre(kEbookTextsAreHere));
  EXPECT_THAT(Read(prompts.questions().back().extra), HasSubstr("Cat"));
  prompts.Answer(kOverwriteOrAppend, 0);
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemXec2001, {Job("Job.trf")});
  EXPECT_THAT(Transcript("Job.qvx"), testing::MatchesRegex("0.?<KAT>.? *Cat\n"));
}

TEST_F(Converting, TheUserIsToldOfLettersThatOtherSystemsLack) {
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemRtfFile,
          {Put(folder / "Greek.rtf", "{\\rtf1 Z\\u8217?s \\u945? \\u945? caf\\'e9}")});
  for (const int system : {kSystemXec2001, kSystemAscii}) {
    EXPECT_THAT(Convert(Choices::kToOther, Choices::kTranscripts, system, {Job("Greek.qvx")}),
                ElementsAre(kLettersLost));
    fs::remove(Job("Greek.txt"));
  }
}

TEST_F(Converting, NoRubbishTakesThePlaceOfATranscript) {
  prompts.Answer(kOverwriteOrAppend, 0);
  const auto import = [&](int system, const fs::path& file) {
    return Convert(Choices::kFromOther, Choices::kTranscripts, system, {file});
  };
  import(kSystemRtfFile, Put(folder / "Job.rtf", "{\\rtf1 The witness was sworn.}"));
  const std::string own = Read(Job("Job.qvx"));
  ASSERT_THAT(own, testing::Not("(none)"));
  std::mt19937 random(7);
  std::string noise(20000, '\0');
  for (char& byte : noise) byte = static_cast<char>(random());
  for (int system = kSystemPremierPowerOzpc; system <= kSystemStenturaFormat; ++system) {
    import(system, Job("Job.qvx"));
    EXPECT_EQ(Read(Job("Job.qvx")), own) << system;
    import(system, Put(folder / "Job.abc", noise));
    EXPECT_EQ(Read(Job("Job.qvx")), own) << system;
  }
}

TEST_F(Converting, DictionariesAreOfferedForMergingOnlyWhenTheyCame) {
  const auto import = [&](int system, const fs::path& file) {
    return Convert(Choices::kFromOther, Choices::kDictionaries, system, {file});
  };
  const fs::path file = Put(folder / "Old.mc", "\xFE\xFE\x08..\x40..\x08..\3\x20\0\0\5cats"s);
  EXPECT_THAT(import(kSystemAdvocat, file), ElementsAre(kConversionNotAvailable));
  EXPECT_THAT(import(kSystemStenovations, file),
              ElementsAre(kTrimRedundantEntries, kNothingToImport));
  EXPECT_THAT(import(kSystemStenturaFormat, Put(folder / "Old.dct", "x")),
              ElementsAre(kWriterDictionaryError));
  prompts.CancelProgressAfter(0);
  EXPECT_THAT(import(kSystemMicrocat, file), ElementsAre());
  EXPECT_FALSE(PathExists(Job("Old.dix")) || PathExists(folder / "Old.txt"));

  prompts.Answer(kMergeIntoMainDictionary, Answer::kYes);
  EXPECT_THAT(import(kSystemMicrocat, file),
              ElementsAre(kTrimRedundantEntries, kMergeIntoMainDictionary));
  const fs::path program = Put(user.program_folder() / "quorvex-transfer",
                               "#!/bin/sh\nprintf '%s' \"{\\\\*\\\\cxs S}$3\" >\"$2\"\n");
  fs::permissions(program, fs::perms::owner_all);
  import(kSystemMaestro, file);
  EXPECT_EQ(TextOf(*main, "KAT/S") + TextOf(*main, "S"), "catsDFVC");

  Convert(Choices::kToOther, Choices::kDictionaries, kSystemPassport, {Job("Mine.dix")});
  EXPECT_THAT(import(kSystemPassport, Job("Main Dictionary.pdx")), ElementsAre());
  EXPECT_EQ(TextOf(*registry.dictionaries.Open(Job("Main Dictionary.dix")), "KAT/S"), "cats");
}

TEST_F(Converting, StenturaDictionariesComeAndGo) {
  CStenturaDix pair;
  ASSERT_TRUE(pair.Open(folder / "Writer") &&
              pair.AddEntry(CStenturaDix::StrokeKeysToHex(StenoTextToKeys("KAT", 0)), "cat") &&
              pair.Save());
  EXPECT_THAT(Convert(Choices::kFromOther, Choices::kDictionaries, kSystemStenturaFormat,
                      {folder / "Writer.dct"}),
              ElementsAre());
  Convert(Choices::kToOther, Choices::kDictionaries, kSystemStenturaFormat, {Job("Writer.dix")});
  EXPECT_THAT(Read(Job("Writer.rtf")), HasSubstr("KAT}cat"));
  EXPECT_FALSE(fs::is_empty(user.ResolveFolder("WRITER")));
}

TEST_F(Converting, ProofreadingGoesThroughTheCloud) {
  CloudServer server;
  auto& login = user.settings.general;
  login.trellis_url = server.Address();
  login.trellis_email = "mary";
  login.trellis_password = CloudServer::kPassword;
  Convert(Choices::kFromOther, Choices::kTranscripts, kSystemRtfFile,
          {Put(folder / "Day.2.rtf", "{\\rtf1 A cat}")});
  EXPECT_THAT(Convert(Choices::kToOther, Choices::kTranscripts, kSystemTrellisMobileProofreading,
                      {Job("Day.2.qvx")}),
              ElementsAre(kFileOperationComplete));
  EXPECT_THAT(WideToUtf8(server.files()["unfiled/Day.2"]), HasSubstr(">A cat</line>"));

  const std::u16string marks =
      u"<trellisdoc><lines><line pg='1' ln='1' "
      u"tc='0'><an><tx>cat</tx><n>dog?</n></an></line></lines></trellisdoc>";
  server.Put("done/Day.2", marks);
  server.Put("done/Other", marks);
  Choices choices;
  choices.direction = Choices::kFromOther;
  choices.file_type = Choices::kTranscripts;
  choices.system = kSystemTrellisMobileProofreading;
  choices.cloud_names = {u"done/Other", u"done/Day.2"};
  EXPECT_THAT(Convert(choices), ElementsAre(kNoTranscriptForMarks));
  EXPECT_EQ(Transcript("Day.2.qvx"), "1010|1/1  dog?\n0|A [6]cat\n");
}

TEST_F(Converting, AUserOfVersion8MovesIn) {
  SetDriveFolder('C', folder / "c");
  const fs::path old = folder / "c" / "QUORVEX";
  Put(old / "JOHN.US1", "\5Court");
  Put(old / "JOHN.DIX", Version8Dictionary("\1\2is"));
  Put(old / "JOHN" / "a.eng", Version8Transcript({{1, "Well?"}}));
  Put(old / "JOHN" / "a.nam", "");
  Put(old / "JOHN" / "a.not", "\x7E\x20\0\0"s);
  Put(old / "JOHN" / "A.DIX", "no dictionary");
  Put(Job("A.DIX"), "earlier");
  Choices choices;
  choices.version8_user = "JOHN";
  choices.with_main_dictionary = choices.with_user_information = choices.with_work_files = 1;
  choices.files = ListConvertibleFiles(choices, user);
  prompts.Answer(kOverwriteFile, Answer::kYes);
  EXPECT_THAT(Convert(choices), ElementsAre(0, kOverwriteFile, kNothingToImport));
  SetDriveFolder('C', {});
  EXPECT_EQ(TextOf(*main, "S") + Transcript("a.QVX") + Read(Job("A.DIX")), "is1|Well?\nearlier");
  EXPECT_EQ(Read(Job("A.NOT")).size(), 32u);

  // A file in the job folder is its own target.
  Convert(Choices::kFromOther, Choices::kDictionaries, kSystemQuorvexV8,
          {Put(Job("B.dix"), Read(old / "JOHN.DIX"))});
  EXPECT_EQ(TextOf(*registry.dictionaries.Open(Job("B.dix")), "S"), "is");
  EXPECT_EQ(Read(user.ResolveFolder("OLD", "B.dix")), Read(old / "JOHN.DIX"));
}

TEST_F(Converting, NotesComeAndGo) {
  const fs::path file = Put(folder / "Day.stn", "\0\x20\0\0"s);
  Put(Job("Day.not"), "earlier");
  EXPECT_THAT(Convert(Choices::kFromOther, Choices::kNotes, kSystemProcat, {file}),
              ElementsAre(kOverwriteFile));
  EXPECT_EQ(Read(Job("Day.not")), "earlier");
  prompts.Answer(kOverwriteFile, Answer::kYes);
  Convert(Choices::kFromOther, Choices::kNotes, kSystemProcat, {file});

  const fs::path on_writer = Put(user.ResolveFolder("WRITER", "FILE.001"), "written today");
  const std::vector<fs::path> exported = {file, Job("Day.not")};
  prompts.Answer(kOverwriteFile, Answer::kNo);
  EXPECT_THAT(Convert(Choices::kToOther, Choices::kNotes, kSystemStenturaFormat, exported),
              ElementsAre(0, kOverwriteFile));
  EXPECT_EQ(Read(on_writer), "written today");
  prompts.Answer(kOverwriteFile, Answer::kYes);
  Convert(Choices::kToOther, Choices::kNotes, kSystemStenturaFormat, exported);
  EXPECT_EQ(Read(on_writer), "\xC8\xC0\xC0\xC0");
}

}  // namespace
}  // namespace quorvex
