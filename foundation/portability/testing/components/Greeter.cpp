#include <atomic>
#include <chrono>
#include <cstdint>
#include <thread>

#include "foundation/portability/Port_StartUp.h"
#include "foundation/portability/components/CitP_TFactory.h"
#include "foundation/portability/testing/components/IGreeter.h"

namespace {

std::atomic<int> living = 0;

template <const Port::DUID& Id>
class Greeter final : public CommonI::TComponent<IGreeter> {
public:
    static constexpr Port::DUID ClassId = Id;

    Greeter() {
        ++::living;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // time for a second thread to come
    }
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
