#include "document/xml/xml_input.h"

#include <memory>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/sax2/SAX2XMLReader.hpp>
#include <xercesc/sax2/XMLReaderFactory.hpp>

#include "document/xml/xml_output.h"

namespace quorvex::xml {

void Parse(std::string_view text, const char* name, xercesc::DefaultHandler& handler) {
  PrepareLibrary();
  const std::unique_ptr<xercesc::SAX2XMLReader> parser(
      xercesc::XMLReaderFactory::createXMLReader());
  parser->setFeature(xercesc::XMLUni::fgSAX2CoreNameSpaces, false);
  parser->setFeature(xercesc::XMLUni::fgSAX2CoreValidation, false);
  parser->setFeature(xercesc::XMLUni::fgXercesLoadExternalDTD, false);
  parser->setFeature(xercesc::XMLUni::fgXercesDisableDefaultEntityResolution, true);
  // This scanner doesn't process document types at all.
  parser->setProperty(xercesc::XMLUni::fgXercesScannerName,
                      const_cast<XMLCh*>(xercesc::XMLUni::fgWFXMLScanner));
  parser->setContentHandler(&handler);
  parser->setErrorHandler(&handler);

  xercesc::MemBufInputSource source(reinterpret_cast<const XMLByte*>(text.data()), text.size(),
                                    name);
  source.setEncoding(xercesc::XMLUni::fgUTF8EncodingString);
  source.setCopyBufToStream(false);
  parser->parse(source);
}

}  // namespace quorvex::xml
