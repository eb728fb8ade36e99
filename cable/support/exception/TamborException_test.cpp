/*
 * Checks which handlers catch an exception, what it carries and which report() it calls.
 */
#include "cable/support/exception/TamborException.h"

#include <gtest/gtest.h>

#include <string>

using namespace DorCommNS;

namespace {

// The first handler that fits wins, so true means that Thrown is Caught or derives from it. The
// second one takes the remaining kinds, which keeps a mismatch from ending the test with an
// exception.
template <class Thrown, class Caught>
bool caughtAs() {
    try {
        throw Thrown(PORT_ORIGIN("Pel"));
    } catch (const Caught&) {
        return true;
    } catch (const Port::Exception&) {
        return false;
    }
}

TEST(TamborException, IsCaughtAsItsFamilies) {
    EXPECT_TRUE((caughtAs<OutOfRangeException, LogicException>()));
    EXPECT_TRUE((caughtAs<BSDLReaderException, BSDLFileException>()));
    EXPECT_TRUE((caughtAs<ACDEntryNotFoundException, FileException>()));
    EXPECT_TRUE((caughtAs<ACDEntryNotFoundException, StreamException>()));
    EXPECT_TRUE((caughtAs<CableNoPowerException, StreamException>()));
    EXPECT_TRUE((caughtAs<ScanDataException, TamborException>()));
    // These two pairs lie on different branches of the tree, the second below the common
    // StreamException.
    EXPECT_FALSE((caughtAs<OutOfRangeException, DeviceException>()));
    EXPECT_FALSE((caughtAs<BSDLReaderException, CableException>()));
}

TEST(TamborException, KeepsItsTextAndOriginInCopies) {
    // The origin is written out by hand so that its line, 7, is known.
    const CableOperationErrorException copy = CableOperationErrorException("Pel", "Cable.cpp", "12.1", 7);
    EXPECT_EQ(copy.getLocalized(), std::wstring(L"Cable Operation error.\n"));
    EXPECT_EQ(copy.getOrigin().line, 7);
}

TEST(TamborException, GeneratesTheReportOfItsClass) {
    struct Counted : AbortRuntimeException {
        using AbortRuntimeException::AbortRuntimeException;
        void report() const override { ++reports; }
        // Mutable because report() is const.
        mutable int reports = 0;
    };
    const Counted exception(PORT_ORIGIN("Pel"));
    // The call goes through the base class, so only virtual dispatch can reach the counter.
    static_cast<const TamborException&>(exception).generateReport();
    EXPECT_EQ(exception.reports, 1);
}

}  // namespace
