#pragma once

#include <map>
#include <memory>
#include <vector>

#include "platform/Export.h"

struct UT_SPRNODE {
    int row, column;
    double value;
};

// A matrix that holds only the elements that were put in, and owns them. A place outside of it gives an
// internal message and changes nothing.
class DORVEL_API UT_SPRMTX {
public:
    // A negative number counts as 1.
    UT_SPRMTX(int rows, int columns);

    UT_SPRNODE* findelement(int row, int column) const;  // null when there is none
    // Where there is an element already, it stays the one that is found.
    void insertelement(int row, int column, UT_SPRNODE* node);
    void insertelement(int row, int column, double value);
    void addvalue(int row, int column, double value);
    void deleteelement(int row, int column);
    // Makes an element that the caller owns until he hands it to insertelement().
    UT_SPRNODE* newnode(int row, int column, double value);
    void clear();
    // Takes over the elements of another matrix, not its size.
    void copy(const UT_SPRMTX& other);

    // Brings x closer to the solution of: this matrix times x is b (Gauss and Seidel). Stops when a step
    // moves x by less than `tolerance`. Only for a square matrix without a zero on its diagonal; others leave
    // x as it is.
    void solvegauss(const double* b, double* x, double tolerance, int maxIterations) const;

    // These do nothing.
    void print() const {}
    void print(unsigned char) const {}
    void print(int, int) const {}

private:
    using Node = std::unique_ptr<UT_SPRNODE>;
    using Row = std::multimap<int, Node>;  // by column

    bool holds(int row, int column, const char* complaint) const;
    bool canBeSolved() const;
    double improve(const double* b, double* x) const;

    const int columns_;
    std::vector<Row> rows_;
    std::vector<Node> spares_;  // deleted elements, used again
};
