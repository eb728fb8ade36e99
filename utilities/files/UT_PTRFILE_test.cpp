/*
 * Checks how pointers survive a file: writing turns each address into a small number, and reading
 * turns the numbers back into addresses of new objects. A reader first puts the number into the
 * field, then hands over the field's address, and the field is filled in once an object is
 * registered under that number. Registering and fixing may come in either order. Two of the tests
 * exercise this bookkeeping alone, on a reader that has no file open.
 */
#include "utilities/files/UT_PTRFILE.h"

#include <gtest/gtest.h>

#include <random>
#include <vector>

#include "foundation/portability/files/Port_File.h"
#include "tests/support/TestFolder.h"

namespace {

// A field holds its number in the form of a pointer until the object is known.
void* number(std::uintptr_t value) { return reinterpret_cast<void*>(value); }

struct PointerFile : testing::Test {
    static void SetUpTestSuite() { testing::FLAGS_gtest_death_test_style = "fast"; }
    UT_PTRFILE file_{Port::Stream::Read};
    int objects_[2];
};

TEST_F(PointerFile, NumbersObjectsAsTheyAreMentioned) {
    const platform::TestFolder folder;
    {
        UT_PTRFILE file(Port::Stream::Write);
        ASSERT_TRUE(Port::File::open(folder / "file", &file, true));
        // The address behind the array serves as a third object; it is only numbered here, never
        // read through.
        for (void* object :
             {&objects_[0], &objects_[1], &objects_[0], static_cast<int*>(nullptr), &objects_[2]}) {
            file.writeptr(object);
        }
    }
    // Numbers take four bytes, highest first, and count from 1 in the order of first mention. A
    // repeated object keeps its number and null is 0. The length is given because the text
    // contains zero bytes.
    EXPECT_EQ(folder.read("file"), std::string("\0\0\0\1\0\0\0\2\0\0\0\1\0\0\0\0\0\0\0\3", 20));
    // Six bytes hold one whole number and half of another, so the second read reports only 2. The
    // high bit of the first must not spread into the upper half of a 64-bit pointer.
    ASSERT_TRUE(Port::File::open(folder.write("file", {"\xFF\0\0\2\0\0", 6}), &file_, false));
    void* read;
    EXPECT_EQ(file_.readptr(read), 4);
    EXPECT_EQ(read, number(0xFF000002));
    EXPECT_EQ(file_.readptr(read), 2);
}

TEST_F(PointerFile, PointsFieldsAtObjectsThatComeSoonerOrLater) {
    void *early[] = {number(5), number(5), number(6)}, *late = number(5), *null = nullptr;
    for (void*& field : early) file_.fixptr(&field);
    file_.fixptr(&null);
    EXPECT_EQ(early[0], number(5));
    file_.registerptr(number(5), &objects_[0]);
    // The same object may be registered twice under its number; only a different one is refused,
    // as the end of this test shows.
    file_.registerptr(number(5), &objects_[0]);
    file_.fixptr(&late);
    for (void* field : {early[0], early[1], late}) EXPECT_EQ(field, &objects_[0]);
    EXPECT_EQ(early[2], number(6));
    EXPECT_EQ(null, nullptr);
    // Numbers may arrive in any order. These come after 5, and 5 must still lead to its object
    // afterwards.
    for (const std::uintptr_t other : {1, 2, 3, 4, 6}) file_.registerptr(number(other), &objects_[1]);
    EXPECT_EQ(early[2], &objects_[1]);
    late = number(5);
    file_.fixptr(&late);
    EXPECT_EQ(late, &objects_[0]);
    EXPECT_EXIT(file_.registerptr(number(5), &objects_[1]), testing::ExitedWithCode(19),
                "already registered.");
}

TEST_F(PointerFile, RestoresHowObjectsPointAtEachOther) {
    struct Object {
        void* partners[3];
    };
    const platform::TestFolder folder;
    std::vector<Object> written(1000), read(written.size());
    {
        UT_PTRFILE file(Port::Stream::Write);
        ASSERT_TRUE(Port::File::open(folder / "file", &file, true));
        // The default seed is fixed, so each run builds the same pointers.
        std::mt19937 random;
        for (Object& object : written) {
            file.writeptr(&object);
            for (void*& partner : object.partners) {
                partner = &written[random() % written.size()];
                file.writeptr(partner);
            }
        }
    }
    ASSERT_TRUE(Port::File::open(folder / "file", &file_, false));
    for (Object& object : read) {
        void* own;
        file_.readptr(own);
        file_.registerptr(own, &object);
        for (void*& partner : object.partners) {
            file_.readptr(partner);
            file_.fixptr(&partner);
        }
    }
    EXPECT_EQ(file_.checkptrs(), nullptr);
    // Addresses differ between the two vectors, so partners are compared by their index. Pointer
    // 7, for example, is partners[1] of object 2.
    const auto partner = [](const std::vector<Object>& objects, std::size_t i) {
        return static_cast<const Object*>(objects[i / 3].partners[i % 3]) - objects.data();
    };
    for (std::size_t i = 0; i < 3 * read.size(); ++i) ASSERT_EQ(partner(read, i), partner(written, i)) << i;
}

TEST_F(PointerFile, TellsWhichFieldsStillWait) {
    void* fields[] = {number(7), number(8), number(7)};
    for (void*& field : fields) file_.fixptr(&field);
    file_.registerptr(number(8), &objects_[0]);
    // The null that ends a round also makes the next call start again at the first waiting field.
    for (int times = 0; times < 2; ++times) {
        EXPECT_EQ(file_.checkptrs(), &fields[0]);
        EXPECT_EQ(file_.checkptrs(), &fields[2]);
        EXPECT_EQ(file_.checkptrs(), nullptr);
    }
    file_.flush_fixtable();
    EXPECT_EQ(file_.checkptrs(), nullptr);
    // The flush has forgotten the fields, so this late object no longer reaches them.
    file_.registerptr(number(7), &objects_[1]);
    EXPECT_EQ(fields[0], number(7));
}

}  // namespace
