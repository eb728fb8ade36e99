/*
 * Tests the component factory with real libraries from a test installation. The fixture keeps both
 * tables alive for the tests that create components in this process. The death tests load
 * libraries in a child process, which reports the outcome by its exit code and by what it writes
 * to stderr.
 */
#include "foundation/portability/components/CitP_Factory.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "foundation/portability/components/CitP_InstanceTable.h"
#include "foundation/portability/components/CommonI_TRefCountHelper.h"
#include "foundation/portability/testing/components/IGreeter.h"
#include "tests/support/TestConsole.h"

namespace CitP {
namespace {

constexpr char kGreeterLibrary[] = TEST_INSTALLATION "/lib/linux64/libGreeter";

using Greeter = CommonI::RefCountPtr<IGreeter>;

Greeter create(const Port::DUID& classId) { return Factory::CreateInstanceRef(classId).query<IGreeter>(); }

// The instance table is declared first and so destroyed last: it is there as long as the factory,
// whose single-instance classes store their shared component in it.
class ComponentFactory : public testing::Test {
    const InstanceTableInit instanceTable_;
    const FactoryInit factory_;
};

TEST_F(ComponentFactory, CreatesComponentsOfALibraryFromManyThreads) {
    const auto use = [] {
        ASSERT_TRUE(Factory::LoadLibraryFactory(kGreeterLibrary));
        const Greeter shared = create(IGreeter::SharedClassId);
        for (int i = 0; i < 50; ++i) {
            ASSERT_TRUE(Factory::LoadLibraryFactory(kGreeterLibrary));
            const Greeter greeter = create(IGreeter::EachClassId);
            ASSERT_TRUE(greeter);
            EXPECT_EQ(greeter->greet("Ada"), "Hello Ada");
            EXPECT_FALSE(greeter.query<CitI::IFactory>()) << "no interface of a greeter";
            EXPECT_EQ(create(IGreeter::SharedClassId).get(), shared.get());
        }
    };
    // Both threads do the same work, so loading and the first creation of the shared greeter may
    // overlap.
    std::thread other(use);
    use();
    other.join();

    const Greeter last = create(IGreeter::EachClassId);
    // The 2 * 50 separate greeters are released by now; a count above 2 would mean that one was
    // kept too long.
    EXPECT_EQ(last->living(), 2) << "this one and the shared one, which the instance table holds";
}

TEST_F(ComponentFactory, AnswersNothingForAnUnknownClass) {
    EXPECT_FALSE(Factory::CreateInstanceRef(Port::DUID("{00000000-0000-0000-0000-000000000001}")));
}

TEST(ComponentFactoryDeathTest, LooksLibrariesUpInTheInstallation) {
    // This style starts the test program anew for the child, so no library that an earlier test
    // loaded is there.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto greet = [] {
        setenv("DORVEL", TEST_INSTALLATION, 1);
        const InstanceTableInit instanceTable;
        const FactoryInit factory;
        std::exit(Factory::LoadLibraryFactory("libGreeter") && create(IGreeter::EachClassId) ? 0 : 1);
    };
    EXPECT_EXIT(greet(), testing::ExitedWithCode(0), "");
}

TEST(ComponentFactoryDeathTest, SaysWhyALibraryIsOfNoUseUnlessAnOptionalOneIsAbsent) {
    const std::string damaged = testing::TempDir() + "libDamaged.so";
    // These 21 bytes have the ELF mark but are shorter than a 64-byte header. The temporary stream
    // closes the file at the end of the statement.
    std::ofstream(damaged) << "\177ELF and nothing more";
    const struct {
        std::string name;
        Factory::Need need;
        const char* output;
    } cases[] = {
        {"libAbsent", Factory::Required, "library <libAbsent> can't be used: libAbsent.so: .*No such file"},
        {"libAbsent", Factory::Optional, "^$"},
        {"/nowhere/libAbsent.so", Factory::Optional, "^$"},
        {damaged, Factory::Optional, "libDamaged.so> can't be used: .*file too short"},
        {TEST_INSTALLATION "/lib/linux64/libSwitch.so", Factory::Optional, "it has no InstFactoryEntry"},
    };
    const auto load = [](const auto& refused) {
        const TestConsole console;
        // A refused library gives false and thus exit code 0; one that loads after all would end
        // the child with 1.
        std::exit(Factory::LoadLibraryFactory(refused.name, refused.need));
    };
    for (const auto& refused : cases) {
        EXPECT_EXIT(load(refused), testing::ExitedWithCode(0), refused.output);
    }
}

}  // namespace
}  // namespace CitP
