#include "layout/pdf/pdf_library.h"

#define POINTERHOLDER_TRANSITION 4  // the standard library's pointers only

#include <algorithm>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFEmbeddedFileDocumentHelper.hh>
#include <qpdf/QPDFWriter.hh>
#include <qpdf/QUtil.hh>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

using Object = QPDFObjectHandle;

Object Text(std::u16string_view text) { return Object::newUnicodeString(WideToUtf8(text)); }

Object Script(std::u16string_view script) {
  return Object::newDictionary({{"/S", Object::newName("/JavaScript")}, {"/JS", Text(script)}});
}

/// The array under a key, which is made when it isn't there.
Object ArrayAt(Object dictionary, const std::string& key) {
  if (!dictionary.getKey(key).isArray()) dictionary.replaceKey(key, Object::newArray());
  return dictionary.getKey(key);
}

}  // namespace

/// The second pass over the pages.
class CPdfLibrary::Assembly {
 public:
  explicit Assembly(const CPdfLibrary& parts) : parts_(parts) {
    pdf_.setSuppressWarnings(true);
    pdf_.processMemoryFile("pages", parts.pages_.data(), parts.pages_.size());
    pages_ = pdf_.getAllPages();
    AddOutline();
    if (!parts.archival_) {
      AddFiles();
      AddLinks();
    }
    if (parts.signature_) AddSignatureField(*parts.signature_);
  }

  std::string Write() {
    QPDFWriter writer(pdf_);
    writer.setOutputMemory();
    writer.setDecodeLevel(qpdf_dl_none);
    // PDF/A asks for both, and a signature is filled in where it can be found.
    writer.setObjectStreamMode(qpdf_o_disable);
    writer.setNewlineBeforeEndstream(true);
    if (parts_.permissions_ && !parts_.archival_) {
      const PdfPermissions& may = *parts_.permissions_;
      writer.setR6EncryptionParameters(
          "", parts_.owner_password_.c_str(), /*allow_accessibility=*/may.copying,
          /*allow_extract=*/may.copying, /*allow_assemble=*/false,
          /*allow_annotate_and_form=*/may.annotations, /*allow_form_filling=*/true,
          /*allow_modify_other=*/may.annotations, may.printing ? qpdf_r3p_full : qpdf_r3p_none,
          /*encrypt_metadata_aes=*/true);
    }
    writer.write();
    const std::shared_ptr<Buffer> bytes = writer.getBufferSharedPointer();
    return {reinterpret_cast<const char*>(bytes->getBuffer()), bytes->getSize()};
  }

 private:
  bool HasPage(int page) const { return page >= 0 && page < static_cast<int>(pages_.size()); }
  Object PageAt(int page) const { return pages_.at(static_cast<std::size_t>(page)); }

  void AddOutline() {
    if (parts_.outline_.front().children.empty()) return;
    Object top = pdf_.makeIndirectObject(Object::parse("<< /Type /Outlines >>"));
    AddChildren(top, parts_.outline_.front(), /*open=*/true);
    pdf_.getRoot().replaceKey("/Outlines", top);
    pdf_.getRoot().replaceKey("/PageMode", Object::newName("/UseOutlines"));
  }

  void AddChildren(Object parent, const OutlineItem& of, bool open) {
    if (of.children.empty()) return;
    std::optional<Object> previous;
    for (const OutlineId id : of.children) {
      const OutlineItem& item = parts_.outline_[id];
      Object child = pdf_.makeIndirectObject(
          Object::newDictionary({{"/Title", Text(item.title)}, {"/Parent", parent}}));
      AddAction(child, item);
      AddChildren(child, item, /*open=*/false);
      if (previous) {
        previous->replaceKey("/Next", child);
        child.replaceKey("/Prev", *previous);
      } else {
        parent.replaceKey("/First", child);
      }
      previous = child;
    }
    parent.replaceKey("/Last", *previous);
    const auto count = static_cast<int>(of.children.size());
    parent.replaceKey("/Count", Object::newInteger(open ? count : -count));
  }

  void AddAction(Object object, const OutlineItem& item) {
    const bool has_script = !item.script.empty() && !parts_.archival_;
    if (!HasPage(item.page)) {
      if (has_script) object.replaceKey("/A", Script(item.script));
      return;
    }
    // The top of the page, at the reader's own zoom.
    Object page = PageAt(item.page);
    const Object place =
        Object::newArray({page, Object::newName("/XYZ"), Object::newNull(),
                          page.getKey("/MediaBox").getArrayItem(3), Object::newNull()});
    if (has_script) {
      object.replaceKey("/A", Object::newDictionary({{"/S", Object::newName("/GoTo")},
                                                     {"/D", place},
                                                     {"/Next", Script(item.script)}}));
    } else {
      object.replaceKey("/Dest", place);
    }
  }

  void AddFiles() {
    for (const EmbeddedFile& file : parts_.files_) {
      const std::string name = WideToUtf8(file.name);
      QPDFEmbeddedFileDocumentHelper(pdf_).replaceEmbeddedFile(
          name, QPDFFileSpecObjectHelper::createFileSpec(
                    pdf_, name, QPDFEFStreamObjectHelper::createEFStream(pdf_, file.content)));
    }
  }

  void AddLinks() {
    for (const Link& link : parts_.links_) {
      if (!HasPage(link.page)) continue;
      Object area = Object::parse("<< /Type /Annot /Subtype /Link /Border [0 0 1] /C [0 0 1] >>");
      area.replaceKey("/Rect", Object::newArray(Object::Rectangle(link.area.left, link.area.bottom,
                                                                  link.area.right, link.area.top)));
      area.replaceKey("/A", Script(link.script));
      ArrayAt(PageAt(link.page), "/Annots").appendItem(pdf_.makeIndirectObject(area));
    }
  }

  /// Adds the field for the signature, with room for it. The signature itself can only be made of
  /// the finished file.
  void AddSignatureField(const PdfSignature& signature) {
    Object value = Object::parse(
        "<< /Type /Sig /Filter /Adobe.PPKLite /SubFilter /adbe.pkcs7.detached "
        "/Reason (Document validation) >>");
    value.replaceKey("/ByteRange", Object::parse(std::string(kUnsignedByteRange)));
    value.replaceKey("/Contents", Object::newString(std::string(kSignatureRoom, '\0')));
    value.replaceKey("/Location", Text(signature.location));
    value.replaceKey("/ContactInfo", Text(signature.contact));
    value.replaceKey(
        "/M", Object::newString(QUtil::qpdf_time_to_pdf_time(QUtil::get_current_qpdf_time())));

    // It isn't seen on the page, but PDF/A wants to be told how it looks.
    Object look = Object::newStream(&pdf_, "");
    look.replaceDict(Object::parse("<< /Type /XObject /Subtype /Form /BBox [0 0 0 0] >>"));
    Object field = pdf_.makeIndirectObject(
        Object::parse("<< /Type /Annot /Subtype /Widget /FT /Sig /T (Digital Signature) /F 132 "
                      "/Rect [0 0 0 0] >>"));
    field.replaceKey("/V", pdf_.makeIndirectObject(value));
    field.replaceKey("/P", PageAt(0));
    field.replaceKey("/AP", Object::newDictionary({{"/N", look}}));
    ArrayAt(PageAt(0), "/Annots").appendItem(field);

    Object form = Object::parse("<< /SigFlags 3 >>");
    ArrayAt(form, "/Fields").appendItem(field);
    pdf_.getRoot().replaceKey("/AcroForm", form);
  }

  const CPdfLibrary& parts_;
  QPDF pdf_;
  std::vector<Object> pages_;
};

CPdfLibrary::OutlineId CPdfLibrary::NewOutline(OutlineId parent, std::u16string title, int page) {
  outline_.at(parent).children.push_back(outline_.size());
  outline_.push_back({std::move(title), page, {}, {}});
  return outline_.size() - 1;
}

void CPdfLibrary::SetOutlineJavaScript(OutlineId item, std::u16string script) {
  outline_.at(item).script = std::move(script);
}

Result CPdfLibrary::EmbedFile(const std::filesystem::path& file, std::u16string& name) {
  for (const EmbeddedFile& known : files_) {
    if (known.source != file) continue;
    name = known.name;
    return Result::Ok();
  }
  // A device or a pipe would be read without end.
  if (!IsRegularFile(file)) return Result::Failure(PathText(file) + " was not found.");
  std::string content;
  if (Result read = ReadWholeFile(file, content); !read) return read;

  name = Utf8ToWide(file.filename().string());
  const auto has_name = [&name](const EmbeddedFile& other) { return other.name == name; };
  for (int number = 2; std::any_of(files_.begin(), files_.end(), has_name); ++number) {
    name = Utf8ToWide(file.stem().string() + " (" + IntToString(number) + ")" +
                      file.extension().string());
  }
  files_.push_back({file, name, std::move(content)});
  return Result::Ok();
}

void CPdfLibrary::AddLinkToJavaScript(int page, const PdfRect& area, std::u16string script) {
  links_.push_back({page, area, std::move(script)});
}

void CPdfLibrary::Encrypt(std::string owner_password, const PdfPermissions& permissions) {
  owner_password_ = std::move(owner_password);
  permissions_ = permissions;
}

Result CPdfLibrary::SaveToFile(const std::filesystem::path& path) const {
  std::string file;
  try {
    file = Assembly(*this).Write();
  } catch (const std::exception& error) {
    return Result::Failure(PathText(path.filename()) + " could not be made: " + error.what());
  }
  if (signature_) {
    if (Result result = SignFile(file, *signature_); !result) return result;
  }
  Result written = ReplaceFile(path, file);
  if (written || !signature_) return written;
  return Result::Failure("Could not write output file\n" + written.reason());
}

std::u16string ReadPdfTitle(const std::filesystem::path& path) {
  try {
    QPDF pdf;
    pdf.setSuppressWarnings(true);
    pdf.processFile(path.c_str());
    Object title = pdf.getTrailer().getKey("/Info").getKeyIfDict("/Title");
    return title.isString() ? Utf8ToWide(title.getUTF8Value()) : std::u16string();
  } catch (const std::exception&) {
    return {};
  }
}

}  // namespace quorvex
