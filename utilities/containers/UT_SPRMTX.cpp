/*
 * Keeps a sparse matrix as one map per row, ordered by column, and solves linear systems on it
 * step by step. Access by row and column goes through holds(), which reports places outside.
 * Deleted nodes wait in `spares_`, where newnode() looks before it allocates. solvegauss() has the
 * diagonal checked first, because improve() divides by it without looking.
 */
#include "utilities/containers/UT_SPRMTX.h"

#include <cmath>
#include <utility>

#include "foundation/portability/messages/Port_MsgManData.h"

namespace {

constexpr const char* kCannotFind = "Attempt to find element (%d,%d) outside of matrix of size (%d,%d)\n";
constexpr const char* kCannotInsert = "Attempt to insert element (%d,%d) outside of matrix of size (%d,%d)\n";
constexpr const char* kCannotDelete = "Attempt to delete element (%d,%d) outside of matrix of size (%d,%d)\n";

// -4 becomes 1, but 0 stays 0 and gives a matrix without any place.
int dimension(int wished) { return wished < 0 ? 1 : wished; }

}  // namespace

UT_SPRMTX::UT_SPRMTX(int rows, int columns) : columns_(dimension(columns)), rows_(dimension(rows)) {}

bool UT_SPRMTX::holds(int row, int column, const char* complaint) const {
    const int rows = static_cast<int>(rows_.size());
    if (row >= 0 && row < rows && column >= 0 && column < columns_) return true;
    PORT_MESSAGE("Utilities").issueInternal(complaint, row, column, rows, columns_);
    return false;
}

UT_SPRNODE* UT_SPRMTX::findelement(int row, int column) const {
    if (!holds(row, column, kCannotFind)) return nullptr;
    // Of several elements in one column this is the one put in first, as a multimap adds equal
    // keys behind the others.
    const auto found = rows_[row].lower_bound(column);
    return found == rows_[row].end() || found->first != column ? nullptr : found->second.get();
}

void UT_SPRMTX::insertelement(int row, int column, UT_SPRNODE* node) {
    // A node for a place outside isn't taken over and stays the caller's.
    if (holds(row, column, kCannotInsert)) rows_[row].emplace(column, node);
}

void UT_SPRMTX::insertelement(int row, int column, double value) {
    if (holds(row, column, kCannotInsert)) rows_[row].emplace(column, newnode(row, column, value));
}

void UT_SPRMTX::addvalue(int row, int column, double value) {
    // Checked here so that a place outside is reported once; findelement() and insertelement()
    // would each report it.
    if (!holds(row, column, kCannotFind)) return;
    if (UT_SPRNODE* const element = findelement(row, column)) {
        element->value += value;
    } else {
        insertelement(row, column, value);
    }
}

void UT_SPRMTX::deleteelement(int row, int column) {
    if (!holds(row, column, kCannotDelete)) return;
    const auto found = rows_[row].lower_bound(column);
    if (found == rows_[row].end() || found->first != column) return;
    // Moved out before the erasing, which would free the node. Only the first element of the
    // column goes; one put in after it is found from then on.
    spares_.push_back(std::move(found->second));
    rows_[row].erase(found);
}

UT_SPRNODE* UT_SPRMTX::newnode(int row, int column, double value) {
    if (spares_.empty()) return new UT_SPRNODE{row, column, value};
    // Released before pop_back(), which would otherwise free it.
    UT_SPRNODE* const node = spares_.back().release();
    spares_.pop_back();
    *node = {row, column, value};
    return node;
}

void UT_SPRMTX::clear() {
    // Empties each row but keeps the rows, whose number is the size of the matrix.
    for (Row& row : rows_) row.clear();
    spares_.clear();
}

void UT_SPRMTX::copy(const UT_SPRMTX& other) {
    // Otherwise clear() would empty the source as well.
    if (this == &other) return;
    clear();
    for (const Row& row : other.rows_) {
        for (const auto& [column, node] : row) insertelement(node->row, column, node->value);
    }
}

void UT_SPRMTX::solvegauss(const double* b, double* x, double tolerance, int maxIterations) const {
    if (static_cast<int>(rows_.size()) != columns_ || maxIterations <= 0 || !canBeSolved()) return;
    // Starting at the tolerance lets the first sweep run. With a tolerance of 0 all
    // `maxIterations` sweeps run, unless the values become NaN.
    double change = tolerance;
    for (int i = 0; i < maxIterations && change >= tolerance; ++i) change = improve(b, x);
}

bool UT_SPRMTX::canBeSolved() const {
    for (int i = 0; i < columns_; ++i) {
        const UT_SPRNODE* const diagonal = findelement(i, i);
        if (diagonal && diagonal->value != 0) continue;
        PORT_MESSAGE("Utilities")
            .issueInternal("Attempt to solve a system whose element (%d,%d) is 0\n", i, i);
        return false;
    }
    return true;
}

// One sweep over the rows, the last one first. Answers how far x has moved.
double UT_SPRMTX::improve(const double* b, double* x) const {
    double squares = 0;
    for (int i = columns_ - 1; i >= 0; --i) {
        double sum = 0;
        for (const auto& [column, node] : rows_[i]) sum += node->value * x[column];
        const double diagonal = findelement(i, i)->value;
        // Takes the diagonal's own share out of the sum and solves the row for x[i]. For the row y
        // + 3z = 11 with x all 0 that is (11 - 0) / 3, about 3.67.
        const double better = (b[i] - (sum - x[i] * diagonal)) / diagonal;
        squares += (better - x[i]) * (better - x[i]);
        // Stored at once, so the rows still to come in this sweep use the new value.
        x[i] = better;
    }
    return std::sqrt(squares);
}
