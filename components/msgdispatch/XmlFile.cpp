#include "components/msgdispatch/XmlFile.h"

#include "foundation/portability/CitP_Factory.h"

XmlReading readXml(const std::string& path, const std::string& text, const std::string& schema,
                   XmlVisitor& visitor) {
    CitP::Factory::LoadLibraryFactory("libMsgRouterXml");
    const auto reader = CitP::Factory::CreateInstanceRef(IXmlReader::ClassId).query<IXmlReader>();
    if (!reader) throw XmlLibraryError("The library libMsgRouterXml is missing");
    return reader->read(path, text, schema, visitor);
}
