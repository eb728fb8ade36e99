#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>

// For tests: the bytes of a netlist file, put down value by value without the library's writer. Places can be
// labelled, so that a test can damage one.
class HandMadeNetlist {
public:
    HandMadeNetlist(int minorVersion, std::uint8_t type) {
        u32(0xF0E0D0C0).text("2").text(std::to_string(minorVersion)).at("type").u8(type);
    }

    HandMadeNetlist& u8(std::uint32_t value) {
        bytes_ += static_cast<char>(value);
        return *this;
    }
    HandMadeNetlist& u16(std::uint32_t value) { return u8(value >> 8).u8(value); }
    HandMadeNetlist& u32(std::uint32_t value) { return u16(value >> 16).u16(value); }
    HandMadeNetlist& text(std::string_view characters) {
        bytes_ += characters;
        return u8(0);
    }
    // A section of names by their numbers, each said to be used once.
    HandMadeNetlist& names(const std::map<std::uint32_t, std::string>& section) {
        u32(static_cast<std::uint32_t>(section.size()));
        for (const auto& [number, name] : section) u32(number).u32(1).at(name).text(name);
        return *this;
    }
    // An object without properties.
    HandMadeNetlist& object(std::uint32_t name) { return u32(name).u16(0); }

    HandMadeNetlist& at(const std::string& label) {
        places_[label] = bytes_.size();
        return *this;
    }

    const std::string& bytes() const { return bytes_; }
    // With other bytes at a labelled place.
    std::string with(const std::string& label, std::string_view others) const {
        return std::string(bytes_).replace(places_.at(label), others.size(), others);
    }

private:
    std::string bytes_;
    std::map<std::string, std::size_t> places_;
};

// The design "abc" of the present version. Its root TOP holds the buffer "abc", whose input the root's signal
// "abc" reaches and whose output the global signal TOP. The buffer is mapped onto a physical root.
inline HandMadeNetlist presentDesignFile() {
    enum : std::uint32_t { None, Abc, Top, Root, Chip, Local, LocalNet, Buffer, Global, Mapping, GlobalNet };
    HandMadeNetlist file(16, 0);
    file.names({{Abc, "abc"}}).object(Abc).at("name count").names({{Top, "TOP"}}).u32(0xFDA89545);
    file.at("logical root")
        .u32(Root)
        .at("physical root")
        .u32(Chip)
        .u32(2)
        .u32(1)
        .u32(2)
        .at("block count")
        .u32(3);

    file.at("block type").u8(0).at("block name").u32(Top).u16(1).at("property type").u8(1).u32(Abc).u32(42);
    file.u32(0).u32(Root).at("root's parent").u32(None);
    file.at("signal count").u32(1).object(Abc).u32(Local).at("network").u32(LocalNet);
    file.u32(None).u8(1).u16(0);

    file.u8(2).object(Abc).u32(1).at("own number").u32(Buffer).at("parent").u32(Root).u32(0);
    file.at("physical parent").u32(Chip).u8(0).at("primitive type").u8(0).at("pin count").u16(2);
    file.object(Abc).at("outer").u32(Local).at("inner").u32(None).at("map signal").u32(Mapping).u8(1).u8(1);
    file.at("kind").u8(0).u8(1);
    file.object(Top).u32(Global).at("other inner").u32(None).u32(None).u8(2).u8(0).u8(1).u8(0);

    file.u8(1).object(Top).u32(0).u32(Chip).u32(None).u32(0).u16(1).object(None).u32(Mapping);
    file.u16(1)
        .object(Abc)
        .at("root's outer")
        .u32(None)
        .u32(None)
        .at("own map signal")
        .u32(Mapping)
        .u8(1)
        .u8(0);

    file.u32(2).u16(0).u32(0).u32(LocalNet).u16(0).u32(1).u32(GlobalNet);
    file.at("global count").u32(1).object(Top).u32(Global).u32(GlobalNet);
    return file;
}

// A design of an old version, up to 14, with addresses for numbers. Its root has a delay, a reserved property
// and the family code 2. It holds a latch whose output the signal "q" reaches, a RAM and, before version 12,
// a primitive of the retired type.
inline HandMadeNetlist oldDesignFile(int version) {
    enum : std::uint32_t {
        None,
        Old = 0x7F001000,
        Q = Old + 8,
        Delay = Q + 8,
        Reserved = Delay + 8,
        Root = Reserved + 8,
        Signal = Root + 8,
        Net = Signal + 8,
        Blocks = Net + 8
    };
    HandMadeNetlist file(version, 0);
    file.names({{Old, "old"}, {Q, "q"}, {Delay, "delay_fall"}, {Reserved, "RESERVED_2"}}).object(Old);
    if (version >= 11) file.names({});
    file.u32(Root).u32(None).u32(4).u32(0).u32(1).u32(version < 12 ? 4 : 3);

    const auto logicalPart = [&](std::uint8_t family) {
        file.u32(None);
        if (version < 10) file.u8(family);
        file.u8(0);
    };
    file.u8(0).u32(Old).u16(2).u8(5).u32(Delay);
    version < 2 ? file.u16(3).u16(4) : file.u32(300).u32(400);
    if (version >= 7) file.u8(3);
    file.u8(3).u32(Reserved).u32(Q).u32(0).u32(Root).u32(None).u32(1).object(Q).u32(Signal).u32(Net);
    file.at("root's logical part");
    logicalPart(2);
    file.u16(0);

    std::uint32_t tag = 0;
    const auto primitive = [&](std::uint8_t type, std::string_view kinds, std::uint32_t lastSignal) {
        ++tag;
        file.u8(2).object(Old).u32(tag).u32(Blocks + 8 * tag).u32(Root).u32(0);
        logicalPart(0);
        file.u8(type).u16(static_cast<std::uint32_t>(kinds.size()));
        for (const char& kind : kinds) {
            file.object(Q).u32(&kind == &kinds.back() ? lastSignal : None);
            if (version < 13) file.u32(None).u32(None);
            file.u8(1);
            if (version >= 5) file.u8(0);
            file.u8(static_cast<std::uint32_t>(kind - '0')).u8(0);
        }
    };
    primitive(7, version < 14 ? "03561" : "035641", Signal);
    primitive(version < 12 ? 14 : 13, version < 7 ? "22041" : version < 12 ? "22031" : "88031", None);
    if (version < 12) primitive(13, "0", Signal);
    file.u32(1).u16(0).u32(0).u32(Net).u32(0);
    return file;
}
