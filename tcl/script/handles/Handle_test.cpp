#include "tcl/script/handles/Handle.h"

#include <gmock/gmock.h>

#include <typeindex>

#include "tcl/script/handles/TclObjMap.h"
#include "tcl/script/handles/ValueHandles.h"
#include "tcl/script/testing/TclTest.h"
#include "tests/support/TestMessages.h"

namespace Script {
namespace {

using testing::HasSubstr;
using testing::MatchesRegex;

using ValueHandle = TclTest;

TEST_F(ValueHandle, IsOfTheKindThatTclHasFound) {
    const std::pair<const char*, std::type_index> cases[] = {
        {"expr 3 + 4", typeid(TclIntHandle)},
        {"expr 1 << 40", typeid(TclWideIntHandle)},
        {"expr 1 / 2.0", typeid(TclDoubleHandle)},
        {"set word [string range yess 0 2]; expr {!$word}; set word", typeid(TclBoolHandle)},
        {"list a b", typeid(TclListHandle)},
        {"set path [string range abc 0 1]; file exists $path; set path", typeid(TclFsPathHandle)},
        {"dict create a b", typeid(TclStringHandle)},
        {"string cat PtrHandleBase@ 999999:0:0", typeid(TclStringHandle)},
    };
    for (const auto& [script, type] : cases) {
        eval(std::string("set value [") + script + "]");
        const std::unique_ptr<Handle> handle(Handle::GetVariable(interp, "value"));
        const Handle& made = *handle;
        EXPECT_EQ(std::type_index(typeid(made)), type) << script;
    }
    EXPECT_EQ(Handle::GetVariable(interp, "absent"), nullptr);
}

TEST_F(ValueHandle, GivesItsValueOrFails) {
    int number = 0;
    EXPECT_EQ(TclIntHandle(7, interp).GetValue(&number), TCL_OK);
    EXPECT_EQ(number, 7);
    TclBoolHandle truth(true, interp);
    truth.SetTclObj(TclObject("maybe"));
    bool value = true;
    EXPECT_EQ(truth.GetValue(&value), TCL_ERROR);
    EXPECT_FALSE(value);
    EXPECT_STREQ(TclFsPathHandle().GetString(), ".");
    TclDoubleHandle(0.5, nullptr).SetVariable(interp, "half");
    EXPECT_EQ(eval("set half"), "0.5");
}

TEST_F(ValueHandle, ChangesAListThatNobodyElseSees) {
    const TclStringHandle x("x y", nullptr);
    const std::pair<std::function<int(TclListHandle&)>, const char*> cases[] = {
        {[&](auto& list) { return list.AppendElement(&x); }, "a b c {x y}"},
        {[&](auto& list) { return list.InsertElement(-3, &x); }, "{x y} a b c"},
        {[&](auto& list) { return list.InsertElement(100, &x); }, "a b c {x y}"},
        {[&](auto& list) { return list.ReplaceElement(1, &x); }, "a {x y} c"},
        {[](auto& list) { return list.RemoveElements(1, 5); }, "a"},
        {[](auto& list) { return list.InsertList(1, &list); }, "a a b c b c"},
        {[](auto& list) { return list.AppendList(&list) + list.ReplaceElements(0, 6, &list); },
         "a b c a b c"},
        {[](auto& list) { return list.RemoveElements(0, 2) + list.AppendElement(&list); }, "c c"},
        {[](auto& list) { return list.AppendList(nullptr); }, "a b c"},
    };
    eval("set shared [list a b c]");
    for (const auto& [change, result] : cases) {
        TclListHandle list(Tcl_GetVar2Ex(interp, "shared", nullptr, 0), interp);
        EXPECT_EQ(change(list), TCL_OK);
        EXPECT_STREQ(list.GetString(), result);
        EXPECT_EQ(eval("set shared"), "a b c");
    }
    EXPECT_EQ(TclListHandle("{", nullptr).AppendElement(&x), TCL_ERROR);
}

TEST_F(ValueHandle, OfAnElementOutlivesItsList) {
    TclObject object("{a b} c");
    ASSERT_TRUE(object.ListObjectByIndex(0, object));
    EXPECT_FALSE(object.ListObjectByIndex(5, object));
    Handle* element = nullptr;
    EXPECT_EQ(TclListHandle(std::move(object), nullptr).GetElementByIndex(1, element), TCL_OK);
    EXPECT_STREQ(std::unique_ptr<Handle>(element)->GetString(), "b");
    EXPECT_EQ(TclListHandle().GetElementByIndex(0, element), TCL_ERROR);
    EXPECT_EQ(element, nullptr);
}

TEST_F(ValueHandle, IsRegisteredOnceForEachType) {
    TclObjMap map;
    const TclIntHandle integer;
    const Tcl_ObjType* const type = integer.GetTclObj()->typePtr;
    EXPECT_EQ(map.Add(type, TclStringHandle()), 2);
    EXPECT_EQ(map.Add(type, integer), 0);
    EXPECT_EQ(map.Add(type, integer), 1);
    EXPECT_NE(map.Get(type), &integer);
    const Port::TestMessages messages;
    RegisterValueHandle(integer);
    EXPECT_THAT(messages.text(), HasSubstr("for TCL type int, an error occured: 1."));
}

// The variable h holds a handle.
struct PointerHandle : TclTest {
    PointerHandle() { handle->SetVariable(interp, "h"); }
    ~PointerHandle() override { endInterp(); }

    std::string log;
    LoggingHandle* const handle = new LoggingHandle(&log, interp);
};

TEST_F(PointerHandle, EndsOnceHoweverItsObjectGoes) {
    for (const char* const script : {"unset g", "set g 5", "$g forget; unset g", "llength $g; $g x; unset g",
                                     "string length $g; $g x; binary scan $g a1 first; $g x; unset g"}) {
        log.clear();
        std::string own;
        (new LoggingHandle(&own, interp))->SetVariable(interp, "g");
        EXPECT_THAT(eval(script), testing::Not(HasSubstr("error")));
        EXPECT_THAT(own, MatchesRegex("(x |forget )*release ")) << script;
    }
    log.clear();
    (new LoggingHandle(&log, interp))->SetResult(interp);
    EXPECT_THAT(Tcl_GetStringResult(interp), MatchesRegex("PtrHandleBase@[0-9]+"));
    Tcl_ResetResult(interp);
    EXPECT_EQ(log, "release ");
    EXPECT_EQ(eval("info commands PtrHandleBase@*"), "");
}

TEST_F(PointerHandle, IsACommand) {
    EXPECT_EQ(eval("list [$h one] [$h two]"), "one two");
    EXPECT_EQ(eval("$h throw"), "error: thrown");
    EXPECT_EQ(eval("$h forget"), "forget");
    EXPECT_EQ(log, "one two forget release ");
}

TEST_F(PointerHandle, IsFoundAgainByItsLongText) {
    const std::string text = eval("llength $h; string range $h 0 end");
    EXPECT_THAT(text, MatchesRegex("PtrHandleBase@[0-9]+:[0-9]+:[0-9]+"));
    for (const std::string& wrong :
         {text + "1", text + ":", "x" + text, std::string("PtrHandleBase@99999999999999999999:0:0")}) {
        EXPECT_NE(Handle::ManufactureHandles(interp, {TclObject(wrong.c_str())})[0].get(), handle) << wrong;
    }
    EXPECT_EQ(Handle::GetVariable(interp, "h"), handle);
    EXPECT_EQ(eval(text + " once"), "once");
    EXPECT_THAT(eval(text + " twice"), HasSubstr("invalid command name"));
    EXPECT_EQ(log, "once ") << "the text's own object has gone, but was not the owner";

    const TclObject shortText = handle->GetString();
    EXPECT_EQ(PtrHandleBase::GetHandleFromTclObj(shortText), handle);
    EXPECT_EQ(Tcl_ConvertToType(interp, shortText, GetPtrHandleObjType()), TCL_ERROR);
    EXPECT_THAT(Tcl_GetStringResult(interp), HasSubstr("wasn't flipped"));
    eval("unset h");
    EXPECT_EQ(PtrHandleBase::GetHandleFromTclObj(shortText), nullptr);
}

TEST_F(PointerHandle, IsNotEndedByACopyOfItsText) {
    for (const char* const use : {"{*}$h copy", "string length $h; eval \"$h copy\"; eval \"$h copy\""}) {
        EXPECT_EQ(eval(use), "copy") << use;
        EXPECT_EQ(eval("$h itself"), "itself") << use;
    }
    eval("string length $h; eval \"$h nest\"");
    endInterp();
    EXPECT_EQ(log, "copy itself copy copy itself forget nest release ");
}

TEST_F(PointerHandle, IsDuplicatedWithItsObject) {
    {
        const TclObject copy = Tcl_DuplicateObj(handle->GetTclObj());
        EXPECT_NE(PtrHandleBase::GetPtr(copy), handle);
        EXPECT_EQ(log, "duplicate ");
    }
    EXPECT_EQ(log, "duplicate release ");
    EXPECT_EQ(eval("$h alive"), "alive");
}

TEST_F(PointerHandle, MayEndBeforeItsObject) {
    const std::string text = handle->GetString();
    delete handle;
    EXPECT_EQ(eval("set h"), text);
    EXPECT_EQ(Handle::ManufactureHandles(interp, {nullptr})[0], nullptr);
    const std::unique_ptr<Handle> value(Handle::GetVariable(interp, "h"));
    EXPECT_EQ(value->GetString(), text);
    EXPECT_THAT(eval("set g $h; append g x; $h gone"), HasSubstr("invalid command name"));
    EXPECT_EQ(log, "");
}

TEST_F(PointerHandle, MayOutliveItsInterpreter) {
    std::string lost;
    (new LoggingHandle(&lost, interp))->SetVariable(interp, "g");
    eval("llength $g; unset g");
    const TclObject object = handle->GetTclObj();
    endInterp();
    EXPECT_EQ(lost, "release ") << "nothing leads back to it";
    EXPECT_EQ(handle->GetTclInterp(), nullptr);
    unsigned length = 0;
    EXPECT_TRUE(object.ListObjectLength(length));
    Handle* found = nullptr;
    EXPECT_FALSE(Handle::ManufactureHandle(found, object, nullptr));
    EXPECT_EQ(found, handle);
}

TEST_F(PointerHandle, KeepsOneOwnerThroughCopiesAndAssignments) {
    LoggingHandle copy(*handle);
    EXPECT_EQ(PtrHandleBase::GetPtr(copy.GetTclObj()), &copy);
    *handle = copy;
    const TclObject other("text");
    handle->SetPtr(other);
    eval("unset h");
    EXPECT_EQ(log, "");
    EXPECT_STREQ(other.text(), handle->GetString());
}

TEST_F(PointerHandle, IsWalkedByForeach) {
    EXPECT_EQ(eval("foreach x $h {if {$x eq {c}} break; append all $x}; set all"), "ab");
    EXPECT_EQ(eval("foreach x $h y {1} {set last $y}; set last"), "1") << "not the last list";
    EXPECT_EQ(eval("foreach y {1 2 3} x $h {append pairs $y$x}; set pairs"), "1a2b3c");
    EXPECT_EQ(eval("string length $h; foreach x $h {}; set x"), "c") << "after it was used as a text";
    EXPECT_EQ(eval("llength $h; set one [list $h]; string length $one; foreach x $one {}; $x own"), "own");
}

}  // namespace
}  // namespace Script
