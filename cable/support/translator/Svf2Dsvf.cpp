#include "cable/support/translator/Svf2Dsvf.h"

#include <cstdio>
#include <filesystem>
#include <new>

#include "cable/support/translator/detail/DsvfWriter.h"
#include "cable/support/translator/detail/Options.h"
#include "cable/support/translator/detail/Report.h"
#include "cable/support/translator/detail/SvfTokenizer.h"
#include "cable/support/translator/detail/Translator.h"
#include "platform/bytes/Letters.h"

namespace translator {
namespace {

using platform::OutputFile;

bool userAgreesToReplace(const std::string& path) {
    for (;;) {
        std::fprintf(stderr, "[%s] exists; Overwrite or Exit (o/e)? ", path.c_str());
        const int answer = platform::lower(readAnswer());
        if (answer == 'o') return true;
        if (answer == 'e' || answer == EOF) return false;
    }
}

void askBeforeReplacing(const Options& options, Report& report) {
    if (options.replaces || options.appends) return;
    for (const std::string& path : {options.output, options.listing}) {
        std::error_code ignored;
        if (std::filesystem::exists(path, ignored) && !userAgreesToReplace(path)) report.giveUp();
    }
}

OutputFile openOutput(const std::string& path, const Options& options, Report& report) {
    if (path.empty()) return {};
    OutputFile file(path, options.appends ? OutputFile::Start::AtItsEnd : OutputFile::Start::Empty);
    if (!file.isOpen()) report.error("missing [%s] filename", "outfile");
    return file;
}

bool translate(const Options& options, Report& report) {
    OutputFile output = openOutput(options.output, options, report);
    OutputFile listing = openOutput(options.listing, options, report);
    DsvfWriter writer(std::move(output), std::move(listing), report);
    Translator translator(options, writer, report);
    try {
        for (const std::string& input : options.inputs) {
            SvfTokenizer tokens(input, report);
            translator.translate(tokens);
        }
        translator.finish();
    } catch (const std::bad_alloc&) {
        report.error("Not enough memory for this scan");
    }
    return translator.knewAllStatements();
}

}  // namespace
}  // namespace translator

int svf2DsvfInterface(int argc, const char* const* argv) {
    using namespace translator;
    Report report;
    const Options options = readOptions({argv + (argc > 0), argv + std::max(argc, 0)}, report);
    askBeforeReplacing(options, report);
    report.start();
    const bool knewAll = translate(options, report);
    report.finish();
    return knewAll ? 1 : 0;
}
