/*
 * Gives the delegate interface its protected, defaulted constructor and destructor.
 */
#include "gui/listview/Gq_IAbstractItemDelegate.h"

Gq_IAbstractItemDelegate::Gq_IAbstractItemDelegate() = default;

Gq_IAbstractItemDelegate::~Gq_IAbstractItemDelegate() = default;
