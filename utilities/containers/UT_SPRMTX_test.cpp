/*
 * Checks storing, reuse, limits, copying and solving on a small sparse matrix. Each test gets a
 * fresh matrix of 3 rows and 6 columns, unequal so that mixing them up would show. Where a message
 * is expected, gives() runs the action and looks at what was reported meanwhile.
 */
#include "utilities/containers/UT_SPRMTX.h"

#include <gtest/gtest.h>

#include <string>

#include "tests/support/TestMessages.h"

namespace {

struct SparseMatrix : testing::Test {
    // Whether that brought this message, and no other.
    bool gives(const std::string& message, auto action) {
        const Port::TestMessages messages;
        action();
        // The first line break must be the last character, so there is just one line. Without any
        // message npos + 1 is 0 and equals the size, but then the search before it has failed.
        return messages.text().find(message) != std::string::npos &&
               messages.text().find('\n') + 1 == messages.text().size();
    }
    UT_SPRMTX matrix_{3, 6};
};

TEST_F(SparseMatrix, HoldsWhatWasPutIn) {
    matrix_.insertelement(2, 5, 5);
    matrix_.insertelement(2, 1, 1);
    matrix_.addvalue(2, 1, 0.5);
    // Nothing is at (0,1) yet, so this puts in a new element.
    matrix_.addvalue(0, 1, 7);
    EXPECT_EQ(matrix_.findelement(2, 5)->value, 5);
    EXPECT_EQ(matrix_.findelement(2, 1)->value, 1.5);
    EXPECT_EQ(matrix_.findelement(0, 1)->value, 7);
    EXPECT_EQ(matrix_.findelement(2, 3), nullptr);
    matrix_.insertelement(2, 5, 6);
    EXPECT_EQ(matrix_.findelement(2, 5)->value, 5);
    matrix_.deleteelement(2, 5);
    // The second element at this place was hidden behind the first until that was deleted.
    EXPECT_EQ(matrix_.findelement(2, 5)->value, 6);
    matrix_.clear();
    EXPECT_EQ(matrix_.findelement(0, 1), nullptr);
}

TEST_F(SparseMatrix, UsesDeletedElementsAgain) {
    matrix_.insertelement(1, 1, 1);
    const UT_SPRNODE* const deleted = matrix_.findelement(1, 1);
    matrix_.deleteelement(1, 1);
    // Finds nothing any more, so the node isn't kept for reuse twice.
    matrix_.deleteelement(1, 1);
    UT_SPRNODE* const node = matrix_.newnode(2, 0, 4);
    EXPECT_EQ(node, deleted);
    // Hands the node back to the matrix, which frees it in the end.
    matrix_.insertelement(2, 0, node);
    EXPECT_EQ(matrix_.findelement(2, 0)->value, 4);
}

TEST_F(SparseMatrix, RefusesPlacesOutside) {
    EXPECT_TRUE(gives("to find element (3,0) outside of matrix of size (3,6)",
                      [&] { EXPECT_EQ(matrix_.findelement(3, 0), nullptr); }));
    // addvalue() must complain once, not again for the insertion.
    EXPECT_TRUE(gives("to find element (0,6)", [&] { matrix_.addvalue(0, 6, 1); }));
    EXPECT_TRUE(gives("to insert element (-1,0)", [&] { matrix_.insertelement(-1, 0, 1); }));
    EXPECT_TRUE(gives("to delete element (0,-1)", [&] { matrix_.deleteelement(0, -1); }));
    // -4 rows count as 1 while 0 columns stay 0, so even (0,0) is outside.
    EXPECT_TRUE(gives("to insert element (0,0) outside of matrix of size (1,0)",
                      [&] { UT_SPRMTX(-4, 0).insertelement(0, 0, 1); }));
}

TEST_F(SparseMatrix, CopiesWhatFits) {
    matrix_.insertelement(1, 1, 4);
    matrix_.insertelement(2, 0, 5);
    UT_SPRMTX smaller(2, 2);
    smaller.insertelement(0, 0, 1);
    EXPECT_TRUE(gives("to insert element (2,0)", [&] { smaller.copy(matrix_); }));
    // Copying cleared what the smaller matrix held before.
    EXPECT_EQ(smaller.findelement(0, 0), nullptr);
    smaller.copy(smaller);
    EXPECT_EQ(smaller.findelement(1, 1)->value, 4);
}

TEST_F(SparseMatrix, SolvesSystems) {
    // 4x + y = 6, x + 5y - z = 8, y + 3z = 11
    UT_SPRMTX system(3, 3);
    // In each row the diagonal outweighs the others together (4 > 1, 5 > 2, 3 > 1), which makes
    // the sweeps converge.
    const UT_SPRNODE elements[] = {{0, 0, 4},  {0, 1, 1}, {1, 0, 1}, {1, 1, 5},
                                   {1, 2, -1}, {2, 1, 1}, {2, 2, 3}};
    for (const auto& [row, column, value] : elements) system.insertelement(row, column, value);
    const double b[] = {6, 8, 11};
    double x[] = {0, 0, 0};
    system.solvegauss(b, x, 1e-9, 0);
    EXPECT_EQ(x[0], 0);
    system.solvegauss(b, x, 1e-9, 50);
    EXPECT_NEAR(x[0], 1, 1e-8);
    EXPECT_NEAR(x[1], 2, 1e-8);
    EXPECT_NEAR(x[2], 3, 1e-8);
    system.deleteelement(1, 1);
    // An element that is missing counts as 0.
    EXPECT_TRUE(gives("element (1,1) is 0", [&] { system.solvegauss(b, x, 0, 1); }));
    EXPECT_NEAR(x[0], 1, 1e-8);
    // 3 by 6 isn't square, so it returns before it touches the null pointers.
    matrix_.solvegauss(nullptr, nullptr, 0, 1);
}

}  // namespace
