#include "gui/appfw/basics/Gq_SignalSlot.h"

#include <QMetaMethod>
#include <QObject>

namespace {

// SIGNAL() and SLOT() put a digit in front.
QByteArray signatureOf(const char* name) { return QMetaObject::normalizedSignature(name).mid(1); }

bool isInt(const QByteArray& type) { return type == "int"; }
bool isPointer(const QByteArray& type) { return type.endsWith('*'); }

bool call(QObject* object, int slot, void* argument, bool (*fits)(const QByteArray& type)) {
    if (!object || slot < 0) return false;
    const QMetaMethod method = object->metaObject()->method(slot);
    if (!method.isValid() || method.parameterCount() > 1) return false;
    if (method.parameterCount() == 1 && !fits(method.parameterTypeName(0))) return false;

    void* resultAndArgument[] = {nullptr, argument};
    QMetaObject::metacall(object, QMetaObject::InvokeMetaMethod, slot, resultAndArgument);
    return true;
}

}  // namespace

QString Gq_SignalSlot::normalizeName(const char* signature) {
    return QString::fromUtf8(QMetaObject::normalizedSignature(signature));
}

int Gq_SignalSlot::getSignalId(QObject* object, const char* signal) {
    return object ? object->metaObject()->indexOfSignal(signatureOf(signal)) : -1;
}

int Gq_SignalSlot::getSlotId(QObject* object, const char* slot) {
    return object ? object->metaObject()->indexOfSlot(signatureOf(slot)) : -1;
}

bool Gq_SignalSlot::callSlot(QObject* object, int slot, int argument) {
    return call(object, slot, &argument, isInt);
}

bool Gq_SignalSlot::callSlot(QObject* object, int slot, void* argument) {
    return call(object, slot, &argument, isPointer);
}
