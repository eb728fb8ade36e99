/*
 * Loads a damaged keyed file from its path, decodes it and then looks up every key that came out.
 * A refusal from Survival counts as coming back.
 */
#include "tests/fuzz/Survival.h"
#include "tests/fuzz/formats.h"
#include "utilities/staticreaders/StaticAcdRead.h"

std::vector<std::string> keyedFileSeeds() {
    return {"# comment\n::\nA = 1,2:3,4;\nB = \"x  y\" (z 1); # more\nC=a|b;;\nNAME : SUB ::\nA = 5;;\n",
            "name::A=6;;\r\n::D=;;"};
}

void readKeyedFile(std::string_view, const char* path) try {
    const Survival survival;
    const char* const searchKeys[] = {"name", "name:sub", nullptr};
    StaticAcdRead file("", nullptr, searchKeys, true, true, false);
    file.ReadFile(path);
    file.Decode();
    for (const auto& [key, value] : file) {
        const auto [entries, fields] = file.GetMaxIndex(key.c_str(), ':', ',');
        // Asks with the indexes that GetMaxIndex reported, then with entry 0 and field 1 whether
        // the value has them or not.
        file.GetStringByKey(key.c_str(), ":", entries, ",", fields);
        file.GetStringByKey(key.c_str(), ":", 0, ",", 1);
    }
} catch (const Survival::Refused&) {
}
