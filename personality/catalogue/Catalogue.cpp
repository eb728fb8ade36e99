#include "personality/catalogue/Catalogue.h"

#include <algorithm>
#include <bitset>
#include <charconv>
#include <istream>
#include <map>
#include <set>
#include <sstream>
#include <stdexcept>

namespace {

using Words = std::vector<std::string>;

constexpr unsigned kLastFamily = 127, kLastChip = 511,
                   kLastMaker = 0xFFF;  // what an identification code has room for
constexpr unsigned kLastInstruction = 0x3F, kLongestRegister = 32;

void expect(bool holds, const std::string& otherwise) {
    if (!holds) throw std::runtime_error(otherwise);
}

Words split(const std::string& text, char separator) {
    Words words;
    std::istringstream in(text);
    for (std::string word; std::getline(in, word, separator);) words.push_back(word);
    return words;
}

unsigned number(const std::string& word, unsigned largest, int base = 10) {
    unsigned value = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), value, base);
    expect(error == std::errc() && end == word.data() + word.size() && value <= largest,
           "'" + word + "' is no number up to " + std::to_string(largest));
    return value;
}

// Two numbers with a character between them.
std::pair<unsigned, unsigned> numbers(const std::string& word, char separator, unsigned largest) {
    const Words parts = split(word, separator);
    expect(parts.size() == 2, "'" + word + "' should be two numbers");
    return {number(parts[0], largest), number(parts[1], largest)};
}

const std::string& name(const std::string& word) {
    expect(!word.empty() && word.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789") == word.npos,
           "'" + word + "' should be small letters and digits");
    return word;
}

Words names(const std::string& word) {
    Words names = split(word, ',');
    std::ranges::for_each(names, name);
    return names;
}

class TableReader {
public:
    explicit TableReader(unsigned maker) : maker_(maker) {}

    void readLine(const std::string& line) {
        std::istringstream in(line.substr(0, line.find('#')));
        Words words;
        for (std::string word; in >> word;) words.push_back(word);
        if (words.empty()) return;
        if (words[0] == "instructions") return readInstructions(words);
        if (words[0] == "family") return readFamily(words);
        if (words[0] == "chips") return readChips(words);
        readDevice(words);
    }

    Catalogue catalogue;

private:
    void readInstructions(const Words& words) {
        expect(words.size() > 2, "instructions need a name and codes");
        Catalogue::Instructions& set = instructions_[words[1]];
        for (std::size_t i = 2; i < words.size(); ++i) {
            const std::size_t equals = words[i].find('=');
            if (equals == std::string::npos) {
                const Catalogue::Instructions others = instructionsNamed(words[i]);
                set.insert(set.end(), others.begin(), others.end());
            } else {
                set.emplace_back(words[i].substr(0, equals),
                                 number(words[i].substr(equals + 1), kLastInstruction, 16));
            }
        }
    }
    const Catalogue::Instructions& instructionsNamed(const std::string& name) const {
        const auto found = instructions_.find(name);
        expect(found != instructions_.end(), "there are no instructions '" + name + "'");
        return found->second;
    }

    void readFamily(const Words& words) {
        expect(words.size() > 4, "a family needs a module, a kind of bitstream, a voltage and a name");
        std::string title = words[4];
        for (std::size_t i = 5; i < words.size(); ++i) title += ' ' + words[i];
        catalogue.families.push_back({name(words[1]), words[2], words[3], title, {}});
    }

    void readChips(const Words& words) {
        expect(!catalogue.families.empty(), "chips need a family above them");
        expect(words.size() == 4, "chips need a family and variant, a register length and instructions");
        const auto [family, variant] = numbers(words[1], '.', kLastFamily);
        const unsigned registerLength = number(words[2], kLongestRegister);
        expect(registerLength >= 2, "an instruction register has two bits at least");
        catalogue.families.back().chips.push_back(
            {maker_, family, variant, registerLength, instructionsNamed(words[3]), {}});
        above_.clear();
    }

    void readDevice(Words words) {
        expect(!catalogue.families.empty() && !catalogue.families.back().chips.empty(),
               "'" + words[0] + "' has no chips above it");
        expect(words.size() == 5, "a device needs a name, a chip, frames, packages and speed grades");
        const bool isNewChip = words[1] != "=";
        for (std::size_t i = 1; i < words.size(); ++i) {
            if (words[i] != "=") continue;
            expect(!above_.empty(), "there is no device above this one");
            words[i] = above_[i];
        }
        above_ = words;

        Catalogue::Chips& chips = catalogue.families.back().chips.back();
        const unsigned chip = number(words[1], kLastChip);
        const auto [frameBits, frames] = numbers(words[2], 'x', 1'000'000);
        const std::string& device = name(words[0]);
        expect(device.starts_with('d') && device.find_first_of("0123456789") != device.npos,
               "'" + device + "' should begin with a 'd' and have a number");
        expect(devices_.insert(device).second, "there is a '" + device + "' already");
        expect(!isNewChip || chips_.emplace(chips.family, chip).second,
               "chip " + words[1] + " of this family is another device");
        chips.devices.push_back(
            {device, isNewChip, chip, frameBits, frames, names(words[3]), names(words[4])});
    }

    unsigned maker_;
    std::map<std::string, Catalogue::Instructions> instructions_;
    Words above_;  // of the device in front, if it has the same kind of chip
    std::set<std::string> devices_;
    std::set<std::pair<unsigned, unsigned>> chips_;
};

}  // namespace

std::string Catalogue::Device::shortName() const { return name.substr(name.starts_with("dq") ? 2 : 1); }

std::string Catalogue::Chips::idcodeOf(const Device& device, const std::string& between) const {
    return "XXXX" + between + std::bitset<7>(family).to_string() + between +
           std::bitset<9>(device.chip).to_string() + between + std::bitset<12>(maker).to_string();
}

Catalogue Catalogue::read(std::istream& table, const std::string& maker) {
    TableReader reader(::number(maker, kLastMaker, 16));
    int number = 1;
    for (std::string line; std::getline(table, line); ++number) {
        try {
            reader.readLine(line);
        } catch (const std::runtime_error& error) {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    return std::move(reader.catalogue);
}
