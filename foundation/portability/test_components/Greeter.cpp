#include <atomic>
#include <cstdint>

#include "foundation/portability/CitP_TFactory.h"
#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/test_components/IGreeter.h"

namespace {

std::atomic<int> living = 0;

template <const Port::DUID& Id>
class Greeter final : public CommonI::TComponent<IGreeter> {
public:
    static constexpr Port::DUID ClassId = Id;

    Greeter() { ++::living; }
    ~Greeter() override { --::living; }
    std::string greet(const std::string& name) override { return "Hello " + name; }
    int living() override { return ::living; }
};

}  // namespace

extern "C" DORVEL_API std::uint64_t InstFactoryEntry() {
    CitP::TFactory<Greeter<IGreeter::EachClassId>>::Register();
    CitP::TFactory<Greeter<IGreeter::SharedClassId>, 1>::Register();
    return 1;
}
