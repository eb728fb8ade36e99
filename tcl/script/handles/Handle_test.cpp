/*
 * Runs scripts in a real interpreter and checks what value handles and pointer handles make of
 * them. The tests of pointer handles read a log into which the handle writes the words it is run
 * with, its duplication and its release, so the log shows both when a handle ended and how often.
 * The handles write to strings that belong to the fixture or the test. An interpreter that still
 * has such handles must therefore end before those strings do.
 */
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

// The scripts differ in what Tcl has last read their values as. string range builds a fresh object
// (yess becomes yes, abc becomes ab), to which expr and file exists then give the boolean and the
// path type. A dict has no prototype of its own and comes out as a string, as does a text that
// looks like a handle's but names none.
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
    // Starts as true, so that the false below shows that a failed read writes its output too.
    bool value = true;
    EXPECT_EQ(truth.GetValue(&value), TCL_ERROR);
    EXPECT_FALSE(value);
    EXPECT_STREQ(TclFsPathHandle().GetString(), ".");
    TclDoubleHandle(0.5, nullptr).SetVariable(interp, "half");
    EXPECT_EQ(eval("set half"), "0.5");
}

TEST_F(ValueHandle, SpellsEveryCharacterAsOthersDo) {
    constexpr char kSmile[] = "\xF0\x9F\x98\x80";
    // The character lies beyond U+FFFF, where Tcl's inner form can differ from plain UTF-8. It
    // also names a variable, so that names are checked along with values.
    eval("set smile [encoding convertfrom utf-8 \\xF0\\x9F\\x98\\x80]; set $smile found");
    TclStringHandle(kSmile, interp).SetVariable(interp, "given");
    EXPECT_EQ(eval("expr {$given eq $smile}"), "1");
    const std::unique_ptr<Handle> smile(Handle::GetVariable(interp, "smile")),
        found(Handle::GetVariable(interp, kSmile));
    EXPECT_STREQ(smile->GetString(), kSmile);
    EXPECT_STREQ(found->GetString(), "found");
    testing::internal::CaptureStdout();
    eval("Dorvel::Puts $smile");
    EXPECT_EQ(testing::internal::GetCapturedStdout(), kSmile);
}

TEST_F(ValueHandle, ChangesAListThatNobodyElseSees) {
    const TclStringHandle x("x y", nullptr);
    // The answers are added up: TCL_OK is 0, so a sum of 0 means that both steps worked. Positions
    // are clamped, -3 to the front and 100 to the end, and a count of 5 from element 1 takes just
    // the two that are there. Where a list is put into itself, its old elements are what goes in:
    // at position 1, a b c becomes a, then a b c, then b c.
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
        // This is the variable's own object, so the list is shared from the start, and Tcl allows
        // changes only to an unshared one. The last check in the loop shows that the variable
        // keeps its elements.
        TclListHandle list(Tcl_GetVar2Ex(interp, "shared", nullptr, 0), interp);
        EXPECT_EQ(change(list), TCL_OK);
        EXPECT_STREQ(list.GetString(), result);
        EXPECT_EQ(eval("set shared"), "a b c");
    }
    EXPECT_EQ(TclListHandle("{", nullptr).AppendElement(&x), TCL_ERROR);
}

TEST_F(ValueHandle, OfAnElementOutlivesItsList) {
    TclObject object("{a b} c");
    // The result goes into the very object that holds the list, so the element needs its own
    // reference before the list is let go.
    ASSERT_TRUE(object.ListObjectByIndex(0, object));
    // A failed lookup leaves the object as it was: the list below still reads b from a b.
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
    // A refusal leaves the type free, so the integer is still accepted next. Only then does the
    // same type answer 1.
    EXPECT_EQ(map.Add(type, TclStringHandle()), 2);
    EXPECT_EQ(map.Add(type, integer), 0);
    EXPECT_EQ(map.Add(type, integer), 1);
    // The map holds a handle of its own, so the one passed in may go.
    EXPECT_NE(map.Get(type), &integer);
    const Port::TestMessages messages;
    RegisterValueHandle(integer);
    EXPECT_THAT(messages.text(), HasSubstr("for TCL type int, an error occured: 1."));
}

// The variable h holds a handle.
struct PointerHandle : TclTest {
    // From here on the variable has the only value, and unsetting it ends the handle.
    PointerHandle() { handle->SetVariable(interp, "h"); }
    // Runs before the members go, while the log can still take the last release.
    ~PointerHandle() override { endInterp(); }

    std::string log;
    LoggingHandle* const handle = new LoggingHandle(&log, interp);
};

TEST_F(PointerHandle, EndsOnceHoweverItsObjectGoes) {
    // The object is dropped, overwritten, dropped by its own command, or first turned into a list,
    // a string or bytes, which takes the handles' type from it. Each time the handle must end
    // within the script.
    for (const char* const script : {"unset g", "set g 5", "$g forget; unset g", "llength $g; $g x; unset g",
                                     "string length $g; $g x; binary scan $g a1 first; $g x; unset g",
                                     "lappend all $g; unset g; $all x; $all x; unset all",
                                     "format %40s $g; unset g; puts -nonewline {}"}) {
        log.clear();
        std::string own;
        (new LoggingHandle(&own, interp))->SetVariable(interp, "g");
        EXPECT_THAT(eval(script), testing::Not(HasSubstr("error")));
        // The whole log has to match, so release comes exactly once and nothing follows it.
        EXPECT_THAT(own, MatchesRegex("(x |forget )*release ")) << script;
    }
    log.clear();
    (new LoggingHandle(&log, interp))->SetResult(interp);
    // Asking for the string makes a text of the result. The handle must end all the same, and not
    // a second time at the reset.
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

// In procedures, whose instructions leave Tcl's own stack in other states than a script outside does.
TEST_F(PointerHandle, SurvivesEverydayUses) {
    // A padded handle reads differently: format %30s puts blanks in front, so the pattern no
    // longer matches. Other cases use the handle as an array key, inside lists and dicts, in
    // scripts built from its text, and after its variable is gone.
    const std::pair<const char*, const char*> cases[] = {
        {"list [expr {$h eq {}}] [expr {$h == 5}] [expr {$h eq $h}]", "0 0 1"},
        {"set text \"made $h\"; expr {$text eq \"made $h\"}", "1"},
        {"string match PtrHandleBase@* [format %30s $h]", "0"},
        {"llength $h; [lindex $h 0] a; $h b", "b"},
        {"set name($h,1) x; string length $h; llength $h; set name($h,1)", "x"},
        {"set name($h) x; regexp . $h; foreach key [array names name] {lappend all $name($key)}; set all",
         "x"},
        {"set all [dict create $h $h]; string length $h; [dict get $all $h] a", "a"},
        {"lappend all $h; unset h; $all a; $all b; foreach x $all {}; $x c", "c"},
        {"set all [list $h $h]; unset h; foreach x $all {$x a}; llength $all", "2"},
        {"set copy $h; append copy .log; string equal $copy $h.log", "1"},
        {"set wide [format %1s $h]; $wide a; $h b; set all [list $wide $h]; unset wide h all", ""},
        {"eval $h a; eval \"$h b\"; {*}$h c; uplevel 1 [list $h d]; uplevel 1 \"$h e\"", "e"},
        {"after 0 [list $h a]; after 0 \"$h b\"; update; $h c", "c"},
        {"coroutine next apply {h {yield [$h a]; string length $h; $h b}} $h; unset h; next", "b"},
        {"namespace eval other [list $h a]; interp alias {} call {} $h; call b", "b"},
        {"catch {rename $h {}}; catch {error $h}; catch {error other}; $h a", "a"},
        {"trace add variable h unset {string length $h ;#}; $h a", "a"},
    };
    // The handles keep the addresses of these strings. A map doesn't move its elements when others
    // are added, as a vector might.
    std::map<std::string, std::string> logs;
    for (const auto& [body, result] : cases) {
        (new LoggingHandle(&logs[body], interp))->SetVariable(interp, "given");
        // Unsetting the global first leaves the procedure's argument to hold the handle.
        eval("proc use h {unset ::given; " + std::string(body) + "}");
        EXPECT_EQ(eval("use $given"), result) << body;
    }
    // Handles that only a text was left of end here, so the logs are complete before they are
    // read.
    endInterp();
    for (const auto& [body, own] : logs) {
        // A copy that Tcl makes on the way logs a duplicate and its own release. Leaving such
        // pairs aside, one release remains, at the end.
        EXPECT_THAT(own, MatchesRegex("([a-e] |duplicate release )*release ")) << body;
    }
}

TEST_F(PointerHandle, IsNamedByItsTexts) {
    // With the number 7 the long text is PtrHandleBase@7, a colon, the address of the log, a colon
    // and the interpreter's identity. The log is the native object here.
    const std::string text = handle->GetString(),
                      numbers = ':' + std::to_string(reinterpret_cast<std::uintptr_t>(&log)) + ':',
                      longText = text + numbers + std::to_string(WeakInterp(interp).identity());
    for (const std::string& named : {text, longText, "::" + text})
        EXPECT_EQ(eval(named + " a"), "a") << named;
    for (const std::string& named : {text, longText}) {
        const TclObject word = named.c_str();
        EXPECT_EQ(Handle::ManufactureHandles(interp, {word})[0].get(), handle);
        EXPECT_EQ(PtrHandleBase::GetHandleFromTclObj(word), handle);
    }
    // Each is off by a little: another interpreter, something left over or left out, a word in
    // front, or 7 become 70. The last number is too large for 64 bits.
    for (const std::string& wrong : {longText + "1", longText + ":", text + numbers, "x" + text, text + "0",
                                     std::string("PtrHandleBase@99999999999999999999")}) {
        EXPECT_NE(Handle::ManufactureHandles(interp, {TclObject(wrong.c_str())})[0].get(), handle) << wrong;
        EXPECT_EQ(eval(wrong), "error: invalid command name \"" + wrong + '"');
    }
    Tcl_Interp* const other = newInterp();
    EXPECT_EQ(Tcl_Eval(other, text.c_str()), TCL_ERROR) << "a number is easy to guess";
    Tcl_DeleteInterp(other);

    EXPECT_EQ(Tcl_ConvertToType(interp, TclObject(longText.c_str()), GetPtrHandleObjType()), TCL_OK);
    // The short text is refused for conversion even in the handle's own interpreter, where it does
    // work as a command.
    EXPECT_EQ(Tcl_ConvertToType(interp, TclObject(text.c_str()), GetPtrHandleObjType()), TCL_ERROR);
    EXPECT_THAT(Tcl_GetStringResult(interp), HasSubstr("wasn't flipped"));
    eval("unset h");
    EXPECT_EQ(log, "a a a release ") << "texts hold nothing";
    EXPECT_EQ(PtrHandleBase::GetHandleFromTclObj(TclObject(text.c_str())), nullptr);
}

TEST_F(PointerHandle, IsNotEndedByACopyOfItsText) {
    // A command built from the text makes a further value of the handle. When that goes, the one
    // in the variable must still hold.
    for (const char* const use : {"{*}$h copy", "string length $h; eval \"$h copy\"; eval \"$h copy\""}) {
        EXPECT_EQ(eval(use), "copy") << use;
        EXPECT_EQ(eval("$h itself"), "itself") << use;
    }
    log.clear();
    eval("string length $h; eval \"$h nest\"");
    // The inner command logs forget before the outer one logs nest, and the release waits until
    // both are through.
    EXPECT_EQ(log, "forget nest release ");
}

// Tcl copies a value before it changes it, or tries to.
TEST_F(PointerHandle, HasCopiesThatReadAlike) {
    // Two variables share the object, so incr works on a copy, which gets a handle of its own, and
    // then fails. One of the two handles has ended by the check, and g still leads to the other.
    eval("set g $h; catch {incr g}; unset h");
    EXPECT_EQ(log, "duplicate release ");
    EXPECT_EQ(eval("eval \"$g text\"; string length $g; $g itself"), "itself");
    log.clear();
    eval("unset g");
    EXPECT_EQ(log, "release ");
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
    // Deleted directly, the handle logs no release. Its object still reads the same, but leads to
    // no handle, so a string handle is made for it.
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
    // Measuring the object as a list changes its inner type. The handle is found all the same,
    // even without an interpreter.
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
    // Now a second object stands for the handle and keeps it alive once the variable is gone. The
    // assignment before has changed neither its identity nor its values.
    handle->SetPtr(other);
    eval("unset h");
    EXPECT_EQ(log, "");
    EXPECT_EQ(other.text(), handle->GetString());
}

TEST_F(PointerHandle, IsWalkedByForeach) {
    EXPECT_EQ(eval("foreach x $h {if {$x eq {c}} break; append all $x}; set all"), "ab");
    // Walking the handle would take three rounds and leave y empty after the last. It counts as a
    // single element here, since it isn't in the last list.
    EXPECT_EQ(eval("foreach x $h y {1} {set last $y}; set last"), "1") << "not the last list";
    EXPECT_EQ(eval("foreach y {1 2 3} x $h {append pairs $y$x}; set pairs"), "1a2b3c");
    EXPECT_EQ(eval("string length $h; foreach x $h {}; set x"), "c") << "after it was used as a text";
    // A list that contains the handle is an ordinary one: x becomes the handle itself, not its
    // elements.
    EXPECT_EQ(eval("llength $h; set one [list $h]; string length $one; foreach x $one {}; $x own"), "own");
}

}  // namespace
}  // namespace Script
