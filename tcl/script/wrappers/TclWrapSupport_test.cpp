/*
 * Checks how values travel between Tcl and native types, how ids become Tcl variables, and how
 * wrapper factories are registered, asked and loaded. The parameter tests put a word or a
 * variable's name into a handle, fetch it into a native value, or store a value into the
 * interpreter's result or a variable. Error messages are compared as text, so their wording is
 * pinned here. The factory test changes a registry behind static functions, so it has to take its
 * own local factory out again before that goes away.
 */
#include "tcl/script/wrappers/TclWrapSupport.h"

#include <gmock/gmock.h>

#include "tcl/script/handles/ValueHandles.h"
#include "tcl/script/testing/OtherInstallation.h"
#include "tcl/script/testing/TclTest.h"
#include "tcl/script/wrappers/TclWrapFactory.h"

namespace Script {
namespace {

using testing::EndsWith;
using Support = TclWrapSupport;
constexpr Port::DUID kFirst(1, 1), kSecond(2, 1);

struct Wrappers : TclTest {
    // The result after a parameter was fetched and stored as the result.
    template <class Value>
    std::string through(int (*fetch)(Value&, Tcl_Interp*, Handle*, TclWrapParamType),
                        int (*store)(Value&, Tcl_Interp*, Handle*, TclWrapParamType), const char* word,
                        TclWrapParamType direction = TclWrapParamIn) {
        // Failures add to the result, so text left by an earlier case would show up in this one.
        Tcl_ResetResult(interp);
        TclStringHandle handle(word, interp);
        Value value{};
        // A failed fetch skips the store, and the answer is then the error text instead of a
        // value.
        if (fetch(value, interp, &handle, direction) == TCL_OK)
            store(value, interp, nullptr, TclWrapParamResult);
        return Tcl_GetStringResult(interp);
    }
};

TEST_F(Wrappers, FetchTheirParameters) {
    eval("set number 300; set word x");
    const std::string failure = "\nA failure occurred while attempting to fetch ";
    // 300 is 0x12C, whose low byte 0x2C is 44. 255 in eight signed bits is -1. 4294967295 fills 32
    // bits and so reaches Tcl as -1, while 64 bits hold it unchanged. With TclWrapParamInout the
    // word is the name of a variable, otherwise it is the value itself.
    const std::pair<std::string, std::string> cases[] = {
        {through(Support::FetchUInt8, Support::StoreUInt8, "number", TclWrapParamInout), "44"},
        {through(Support::FetchInt8, Support::StoreInt8, "255"), "-1"},
        {through(Support::FetchUInt32, Support::StoreUInt32, "4294967295"), "-1"},
        {through(Support::FetchInt64, Support::StoreInt64, "4294967295"), "4294967295"},
        {through(Support::FetchBool, Support::StoreBool, "on"), "1"},
        {through(Support::FetchString, Support::StoreString, "word", TclWrapParamInout), "x"},
        {through(Support::FetchGuid, Support::StoreGuid, "{e3a63a3d-391e-4eee-a1a9-d848b33d126f}"),
         "{E3A63A3D-391E-4EEE-A1A9-D848B33D126F}"},
        {through(Support::FetchGuid, Support::StoreGuid, "e3a6"),
         "\nfetch_guid was unable to create a guid from e3a6"},
        {through(Support::FetchInt16, Support::StoreInt16, "x"),
         "expected integer but got \"x\"" + failure + "an input integer parameter"},
        {through(Support::FetchDouble, Support::StoreDouble, "word", TclWrapParamInout),
         "expected floating-point number but got \"x\"" + failure +
             "an double parameter from the tcl var word"},
        {through(Support::FetchUInt64, Support::StoreUInt64, "none", TclWrapParamInout),
         "can't read \"none\": no such variable" + failure + "the in/out wide integer parameter namednone"},
        {through(Support::FetchGuid, Support::StoreGuid, "", TclWrapParamOut),
         "\nfetch_string was called for an OUT parameter this indicates a failure in IDLXlate"},
    };
    for (const auto& [result, expected] : cases) EXPECT_EQ(result, expected);
}

TEST_F(Wrappers, StoreIntoTheNamedVariableOnly) {
    // The nested set leaves one Tcl object in both shared and twin, whereas alone gets the object
    // that expr made. A store that changed the object in place would alter twin together with
    // shared. An array cannot take a plain value, which makes the store to table fail.
    eval("set shared [set twin 1]; set alone [expr {$twin + 1}]; array set table {}");
    const std::tuple<const char*, TclWrapParamType, const char*> cases[] = {
        {"shared", TclWrapParamInout, nullptr},
        {"alone", TclWrapParamInout, nullptr},
        {"new", TclWrapParamOut, nullptr},
        {"none", TclWrapParamInout, "get the tcl object for the variable named none"},
        {"table", TclWrapParamOut, "store the tcl object named table"},
        {"twin", TclWrapParamIn,
         "store_int32 was called for an IN parameter this indicates a failure in IDLXlate"},
    };
    for (const auto& [name, direction, error] : cases) {
        TclStringHandle handle(name, interp);
        int value = 7;
        EXPECT_EQ(Support::StoreInt32(value, interp, &handle, direction), error ? TCL_ERROR : TCL_OK);
        // Every text ends with an empty one, so a success is judged by its code alone.
        EXPECT_THAT(Tcl_GetStringResult(interp), EndsWith(error ? error : ""));
    }
    // twin is still 1 after the store to shared and after the refused store under its own name.
    EXPECT_EQ(eval("list $shared $twin $alone $new"), "7 1 7 7");
}

TEST_F(Wrappers, PublishIdsWithoutRunningTheirNames) {
    // Pasted into a script, this namespace would end the command and run `set ran 1`. The empty
    // second row has no function and so ends the table.
    TclWrapIDEntry table[] = {{"ids {}; set ran 1; list", "first", [] { return kFirst; }}, {}};
    EXPECT_EQ(Support::CreateVariables(interp, table), TCL_OK);
    // The inner braces belong to the id's text, the outer ones are how list quotes an element that
    // begins with a brace.
    EXPECT_EQ(eval("list [info exists ran] [set {ids {}; set ran 1; list::first}]"),
              "0 {{00000000-0000-0001-0000-000000000001}}");
}

// Takes each target for its own wrapper.
struct Factory : CitI::ITclWrapFactory {
    struct Wrapper : IScriptHandle {
        IInterface* query(const Port::DUID& id) override {
            return id == IScriptHandle::InterfaceId ? this : nullptr;
        }
        void SetResult(Tcl_Interp* interp) override { Tcl_SetObjResult(interp, TclObject("wrapped")); }
    } wrapper;

    IInterface* query(const Port::DUID&) override { return nullptr; }
    // Handing the target back lets a test choose the outcome by its target: `wrapper` answers for
    // IScriptHandle, the factory itself answers null to every query.
    IInterface* CreateInstance(const Port::DUID&, IInterface* target, Tcl_Interp*) override { return target; }
};

TEST_F(Wrappers, ComeFromTheFactoryOfTheirClass) {
    Factory factory;
    const auto resolve = [this](const Port::DUID& id, CitI::IInterface* target) {
        Tcl_ResetResult(interp);
        const int code = Support::TclWrapResolver(id, target, interp);
        // The code comes first, so "0 0" is TCL_OK with the result 0, and a leading 1 is
        // TCL_ERROR.
        return std::to_string(code) + ' ' + Tcl_GetStringResult(interp);
    };
    for (const Port::DUID& id : {kSecond, kFirst}) TclWrapFactory::RegisterFactory(id, &factory);
    // One call takes back one of the two registrations. Afterwards kSecond still finds the factory
    // and kFirst does not, which leaves the other for the call at the end.
    TclWrapFactory::UnRegisterFactory(&factory);
    EXPECT_EQ(resolve(kSecond, &factory.wrapper), "0 wrapped");
    EXPECT_EQ(resolve(kSecond, &factory),
              "1 Couldn't get the IScriptHandle interface on the Wrapper component");
    EXPECT_EQ(resolve(kFirst, &factory.wrapper),
              "1 Could not create the Tcl Wrapper component for IInterface");
    // kFirst has no factory by now, so a null target has to succeed without one.
    EXPECT_EQ(resolve(kFirst, nullptr), "0 0");
    TclWrapFactory::UnRegisterFactory(&factory);
}

TEST_F(Wrappers, AreLoadedFromTheInstallationButNotFromHere) {
    const OtherInstallation installation;
    if (!installation.enter()) return;
    std::filesystem::create_directories(installation.folder() + "/bin/linux64");
    // The copies and the loads below name relative paths, so this has to come first.
    std::filesystem::current_path(installation.folder());
    std::filesystem::copy_file(TEST_LIBRARY, "bin/linux64/installed.so");
    std::filesystem::copy_file(TEST_LIBRARY, "here.so");
    // A bare name is expected to be found in bin/linux64 without its ending, a file that lies only
    // in the current folder is expected to be refused under its bare name, and "./" in front makes
    // it acceptable.
    EXPECT_TRUE(TclWrapFactory::LoadLibraryFactory("installed"));
    EXPECT_FALSE(TclWrapFactory::LoadLibraryFactory("here.so"));
    EXPECT_TRUE(TclWrapFactory::LoadLibraryFactory("./here"));
}

}  // namespace
}  // namespace Script
