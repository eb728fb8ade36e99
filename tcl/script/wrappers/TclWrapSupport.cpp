#include "tcl/script/wrappers/TclWrapSupport.h"

#include <tcl.h>

#include <stdexcept>

#include "platform/bytes/Letters.h"
#include "tcl/script/handles/ValueHandles.h"
#include "tcl/script/wrappers/TclWrapFactory.h"
#include "tcl/text/Text.h"

namespace Script {
namespace {

// A kind of value that Tcl has, and what the messages call it.
template <class Value>
struct Kind {
    const char* fetchName;
    const char* storeName;
    const char* word;
    const char* withArticle;
    const char* beforeName;  // of an in/out parameter
    int (*read)(Tcl_Interp*, Tcl_Obj*, Value*);
    void (*set)(Tcl_Obj*, Value);
};

int readText(Tcl_Interp*, Tcl_Obj* object, String* text) {
    *text = tcl::textOf(object).c_str();
    return TCL_OK;
}
void setText(Tcl_Obj* object, String text) { Tcl_SetStringObj(object, tcl::fromUtf8(text).c_str(), -1); }

constexpr Kind<bool> kBool = {"fetch_bool", "store_bool", "bool", "a bool", "", GetBoolFromObj, SetBoolObj};
constexpr Kind<int> kInt32 = {
    "FetchInt32",          "store_int32", "integer", "an integer", "", TclFunction::GetIntFromObj,
    TclFunction::SetIntObj};
constexpr Kind<std::int64_t> kInt64 = {"fetch_int64",     "store_int64", "wide integer", "a wide integer", "",
                                       GetWideIntFromObj, SetWideIntObj};
constexpr Kind<double> kDouble = {
    "fetch_double",           "store_double", "double", "an double", " ", TclFunction::GetDoubleFromObj,
    TclFunction::SetDoubleObj};
constexpr Kind<String> kString = {"fetch_string", "store_string", "string", "a string", "",
                                  readText,       setText};
constexpr Kind<String> kGuid = {"fetch_string", "store_guid", "string", "a string", "", readText, setText};

constexpr char kFailure[] = "\nA failure occurred while attempting to ";

int fail(Tcl_Interp* interp, const auto&... texts) {
    Tcl_AppendResult(interp, tcl::fromUtf8(texts).c_str()..., nullptr);
    return TCL_ERROR;
}

int refuseDirection(Tcl_Interp* interp, const char* function, const char* what) {
    return fail(interp, "\n", function, " was called for ", what, " this indicates a failure in IDLXlate");
}

template <class Value>
int read(const Kind<Value>& kind, Value& value, Tcl_Interp* interp, Handle* handle,
         TclWrapParamType direction) {
    if (direction == TclWrapParamIn) {
        // Reading a pointer handle's object as something else would take it from its handle.
        const TclObject object = dynamic_cast<TclObjHandleBase*>(handle) && handle->GetTclObj()
                                     ? TclObject(handle->GetTclObj())
                                     : TclObject(handle->GetString());
        if (kind.read(interp, object, &value) == TCL_OK) return TCL_OK;
        return fail(interp, kFailure, "fetch an input ", kind.word, " parameter");
    }
    if (direction != TclWrapParamInout) {
        return refuseDirection(interp, kind.fetchName,
                               direction == TclWrapParamOut ? "an OUT parameter" : "a RESULT");
    }
    const std::string name = tcl::fromUtf8(handle->GetString());
    const TclObject variable = Tcl_GetVar2Ex(interp, name.c_str(), nullptr, TCL_LEAVE_ERR_MSG);
    if (!variable)
        return fail(interp, kFailure, "fetch the in/out ", kind.word, " parameter named", kind.beforeName,
                    name.c_str());
    if (kind.read(interp, variable, &value) == TCL_OK) return TCL_OK;
    return fail(interp, kFailure, "fetch ", kind.withArticle, " parameter from the tcl var ", name.c_str());
}

template <class Value, class Native>
int fetch(const Kind<Value>& kind, Native& out, Tcl_Interp* interp, Handle* handle,
          TclWrapParamType direction) {
    Value value{};
    const int code = read(kind, value, interp, handle, direction);
    if (code == TCL_OK) out = static_cast<Native>(value);
    return code;
}

template <class Value, class Native>
int store(const Kind<Value>& kind, const Native& native, Tcl_Interp* interp, Handle* handle,
          TclWrapParamType direction) {
    if (direction == TclWrapParamIn) return refuseDirection(interp, kind.storeName, "an IN parameter");
    const TclObject object = Tcl_NewObj();
    kind.set(object, static_cast<Value>(native));
    if (direction != TclWrapParamOut && direction != TclWrapParamInout) {
        Tcl_SetObjResult(interp, object);
        return TCL_OK;
    }
    const std::string name = tcl::fromUtf8(handle->GetString());
    if (direction == TclWrapParamInout) {
        Tcl_Obj* const old = Tcl_GetVar2Ex(interp, name.c_str(), nullptr, TCL_LEAVE_ERR_MSG);
        if (!old) return fail(interp, kFailure, "get the tcl object for the variable named ", name.c_str());
        if (!Tcl_IsShared(old)) {
            kind.set(old, static_cast<Value>(native));
            return TCL_OK;
        }
    }
    if (Tcl_SetVar2Ex(interp, name.c_str(), nullptr, object, TCL_LEAVE_ERR_MSG)) return TCL_OK;
    return fail(interp, kFailure,
                direction == TclWrapParamOut ? "store the tcl object named "
                                             : "set the duplicated tcl object to the variable named ",
                name.c_str());
}

template <class Entry>
int createVariables(Tcl_Interp* interp, const Entry* row) {
    for (; row->id; ++row) {
        TclObject words[] = {"namespace", "eval", row->nameSpace.c_str(), ""};
        Tcl_EvalObjEx(interp, TclObject(std::size(words), words), TCL_EVAL_GLOBAL);
        Tcl_SetVar(interp, (row->nameSpace + "::" + row->name).c_str(), row->id().GetText().c_str(),
                   TCL_GLOBAL_ONLY);
    }
    return TCL_OK;
}

}  // namespace

int TclWrapSupport::FetchBool(bool& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kBool, out, interp, handle, direction);
}
int TclWrapSupport::FetchInt8(char& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kInt32, out, interp, handle, direction);
}
int TclWrapSupport::FetchInt16(short& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kInt32, out, interp, handle, direction);
}
int TclWrapSupport::FetchInt32(int& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kInt32, out, interp, handle, direction);
}
int TclWrapSupport::FetchInt64(long long& out, Tcl_Interp* interp, Handle* handle,
                               TclWrapParamType direction) {
    return fetch(kInt64, out, interp, handle, direction);
}
int TclWrapSupport::FetchUInt8(unsigned char& out, Tcl_Interp* interp, Handle* handle,
                               TclWrapParamType direction) {
    return fetch(kInt32, out, interp, handle, direction);
}
int TclWrapSupport::FetchUInt16(unsigned short& out, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return fetch(kInt32, out, interp, handle, direction);
}
int TclWrapSupport::FetchUInt32(unsigned int& out, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return fetch(kInt64, out, interp, handle, direction);
}
int TclWrapSupport::FetchUInt64(unsigned long long& out, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return fetch(kInt64, out, interp, handle, direction);
}
int TclWrapSupport::FetchDouble(double& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kDouble, out, interp, handle, direction);
}
int TclWrapSupport::FetchString(String& out, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return fetch(kString, out, interp, handle, direction);
}

int TclWrapSupport::FetchGuid(Port::DUID& out, Tcl_Interp* interp, Handle* handle,
                              TclWrapParamType direction) {
    String text;
    if (FetchString(text, interp, handle, direction) != TCL_OK) return TCL_ERROR;
    try {
        const Port::DUID id(text);
        if (platform::equalWithoutCase(id.GetText(), text)) {
            out = id;
            return TCL_OK;
        }
    } catch (const std::invalid_argument&) {
        // The program has made ids strict.
    }
    return fail(interp, "\nfetch_guid was unable to create a guid from ", text.c_str());
}

int TclWrapSupport::StoreBool(bool& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return store(kBool, value, interp, handle, direction);
}
int TclWrapSupport::StoreInt8(char& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreInt16(short& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreInt32(int& value, Tcl_Interp* interp, Handle* handle, TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreInt64(long long& value, Tcl_Interp* interp, Handle* handle,
                               TclWrapParamType direction) {
    return store(kInt64, value, interp, handle, direction);
}
int TclWrapSupport::StoreUInt8(unsigned char& value, Tcl_Interp* interp, Handle* handle,
                               TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreUInt16(unsigned short& value, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreUInt32(unsigned int& value, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return store(kInt32, value, interp, handle, direction);
}
int TclWrapSupport::StoreUInt64(unsigned long long& value, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return store(kInt64, value, interp, handle, direction);
}
int TclWrapSupport::StoreDouble(double& value, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return store(kDouble, value, interp, handle, direction);
}
int TclWrapSupport::StoreString(String& value, Tcl_Interp* interp, Handle* handle,
                                TclWrapParamType direction) {
    return store(kString, value, interp, handle, direction);
}
int TclWrapSupport::StoreGuid(Port::DUID& value, Tcl_Interp* interp, Handle* handle,
                              TclWrapParamType direction) {
    return store(kGuid, value.GetText(), interp, handle, direction);
}

int TclWrapSupport::TclWrapResolver(Port::DUID classId, CitI::IInterface* target, Tcl_Interp* interp) try {
    if (!target) {
        TclIntHandle(0, nullptr).SetResult(interp);
        return TCL_OK;
    }
    CitI::IInterface* const wrapper = TclWrapFactory::CreateInstance(classId, target, interp);
    if (!wrapper) return fail(interp, "Could not create the Tcl Wrapper component for IInterface");
    auto* const handle = wrapper->query<IScriptHandle>();
    if (!handle) return fail(interp, "Couldn't get the IScriptHandle interface on the Wrapper component");
    handle->SetResult(interp);
    return TCL_OK;
} catch (...) {
    return fail(interp, "An exception took place while calling the resolver");
}

int TclWrapSupport::CreateVariables(Tcl_Interp* interp, TclWrapIdEntry* table) {
    return createVariables(interp, table);
}
int TclWrapSupport::CreateVariables(Tcl_Interp* interp, TclWrapIDEntry* table) {
    return createVariables(interp, table);
}

}  // namespace Script
