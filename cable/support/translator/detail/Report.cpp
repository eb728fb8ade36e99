#include "cable/support/translator/detail/Report.h"

#include <cstdio>

#include "cable/support/exception/TamborException.h"
#include "foundation/portability/messages/Port_MsgManData.h"
#include "foundation/portability/process/UT_TIME.h"

namespace translator {
namespace {

constexpr char kVersion[] = "5.03";

std::string stampedNow(const char* event) {
    const std::int64_t now = UT_TIME::Time();
    std::string date = UT_TIME::CTime(&now);
    date.pop_back();  // its line feed
    return Port::formatted("%s: %s", event, date);
}

}  // namespace

void Report::start() {
    started_ = std::chrono::steady_clock::now();
    progress(Port::formatted("%s, version %s", kProgram, kVersion));
    progress(stampedNow("Start  "));
}

void Report::finish() {
    if (!started_) return;
    const std::chrono::hh_mm_ss elapsed(std::chrono::steady_clock::now() - *started_);
    progress(stampedNow("Finish "));
    progress(Port::formatted("      Elapsed Time (%02ld:%02ld:%02ld)", elapsed.hours().count(),
                             elapsed.minutes().count(), elapsed.seconds().count()));
}

void Report::progress(std::string_view line) { log(line, echoes_); }

void Report::complain(std::string_view line) { log(line, true); }

void Report::giveUp() {
    finish();
    throw DorCommNS::CardmateRuntimeException(PORT_ORIGIN("Pel"));
}

void Report::tell(Kind kind, const std::string& text) {
    if (kind == Kind::Note) PORT_MESSAGE("Pel").issueStatus("%s", text);
    if (kind == Kind::Warning) PORT_MESSAGE("Pel").issueInfo("Warning: %s", text);
    if (kind == Kind::Error) PORT_MESSAGE("Pel").issueInfo("%s", text);
    std::string logged = kind == Kind::Warning ? "Warning: " + text : text;
    if (place_) {
        constexpr char kPlace[] = "\n[%s: line %ld]:";
        PORT_MESSAGE("Pel").issueStatus(kPlace, place_->file, place_->line);
        logged += Port::formatted(kPlace, place_->file, place_->line);
    }
    std::fputc('\n', stdout);
    progress(logged);
}

void Report::log(std::string_view line, bool echoes) {
    if (echoes) std::fprintf(stderr, "%.*s\n", static_cast<int>(line.size()), line.data());
    if (!log_.isOpen()) return;
    log_.write(line);
    log_.write("\n");
    log_.flush();
}

int readAnswer() {
    const int first = std::getchar();
    for (int rest = first; rest != '\n' && rest != EOF;) rest = std::getchar();
    return first;
}

}  // namespace translator
