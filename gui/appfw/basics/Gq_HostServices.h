#pragma once

#include "foundation/portability/components/CitP_InstanceTable.h"
#include "foundation/portability/text/Port_String.h"
#include "platform/Export.h"

// Services that the program around the toolkit may offer. It registers a component in CitP::InstanceTable
// under the service's InterfaceId, at any time; the toolkit looks it up at each use.

inline constexpr Port::DUID Gq_WebBrowserServiceId{"{89530453-0DA7-49AC-B50C-598E2DD976EA}"};

// Shows web pages in place of a browser of the machine (Gq_HelpManager::openWebBrowser).
class DORVEL_API Gq_IWebBrowserService : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId = Gq_WebBrowserServiceId;

    virtual void openUrl(const Port::StringBase<char>& address, const Port::StringBase<char>& title) = 0;
};

// Runs a command for Gq_FindComboBox.
class DORVEL_API Gq_IFindCommandService : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{71558820-B208-43CE-B67E-231FEF22915B}"};

    virtual void postCommand(const char* name) = 0;
};

// Keeps the text that the user of a Gq_FindComboBox looks for.
class DORVEL_API Gq_IFindTextService : public CitI::IInterface {
public:
    static constexpr Port::DUID InterfaceId{"{102E9690-B3A9-4758-9FF7-09F7A3DBC8DC}"};

    virtual void setSearchText(const Port::StringBase<char>& text) = 0;
};

namespace gui {

// Empty when the program doesn't offer the service.
template <class Service>
CommonI::RefCountPtr<Service> hostService() {
    return CitP::InstanceTable::GetInstanceRef(Service::InterfaceId).template query<Service>();
}

}  // namespace gui
