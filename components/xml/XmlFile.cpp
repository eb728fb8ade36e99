#include "components/xml/XmlFile.h"

#include "foundation/portability/components/CitP_Factory.h"

XmlReading readXml(const std::string& text, const std::string& schema, XmlVisitor& visitor) {
    CitP::Factory::LoadLibraryFactory("libXmlReader", CitP::Factory::Optional);
    const auto reader = CitP::Factory::CreateInstanceRef(IXmlReader::ClassId).query<IXmlReader>();
    if (!reader) throw XmlLibraryError("The library libXmlReader is missing");
    return reader->read(text, schema, visitor);
}
