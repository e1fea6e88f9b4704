// Describes a part of a save once for both directions. A description is a template over the direction:
//     template <class Fields, class State> void Exchange(Fields& fields, State& state) {
//         fields(0, state.a, state.b);   // in every save
//         fields(105, state.c);          // only in saves from version 105 on
// Each field has the width of its type; places and other real numbers are kept as whole ones.
#pragma once

#include "library/core/Math.h"
#include "runtime/data/SaveStream.h"

#include <array>
#include <bit>

namespace Tarnel {

class WrittenFields {
public:
    explicit WrittenFields(SaveWriter& writer) : writer(writer) {}

    template <class... Field>
    void operator()(int, const Field&... fields) {
        (Put(fields), ...);
    }
    void OldBytes(int, int) {}

    template <class Item, class Each>
    void List(int, const std::vector<Item>& items, size_t, Each&& each) {
        writer.I32(int32_t(items.size()));
        for (const Item& item : items) each(item);
    }
    void Text32(int, const std::string& text) { writer.Text32(text); }

private:
    void Put(uint8_t value) { writer.U8(value); }
    void Put(int16_t value) { writer.I16(value); }
    void Put(int32_t value) { writer.I32(value); }
    void Put(float value) { writer.I32(std::bit_cast<int32_t>(value)); }
    void Put(double value) { writer.I32(ReRuv::TruncateToInt(value)); }
    void Put(const std::string& text) { writer.Text16(text); }
    template <class Value, size_t Count>
    void Put(const std::array<Value, Count>& values) {
        for (const Value& value : values) Put(value);
    }

    SaveWriter& writer;
};

class ReadFields {
public:
    explicit ReadFields(SaveReader& reader) : reader(reader) {}

    // Fields that the save is too old for keep their values.
    template <class... Field>
    void operator()(int since, Field&&... fields) {
        if (reader.version >= since) (Get(fields), ...);
    }
    void OldBytes(int untilVersion, int count) {
        while (reader.version <= untilVersion && count-- > 0) reader.U8();
    }

    // `size`: the fewest bytes that an item takes. The list never becomes shorter.
    template <class Item, class Each>
    void List(int since, std::vector<Item>& items, size_t size, Each&& each) {
        if (reader.version < since) return;
        size_t count = size_t(reader.Count(size));
        if (items.size() < count) items.resize(count);
        for (size_t i = 0; i < count; ++i) each(items[i]);
    }
    void Text32(int since, std::string& text) {
        if (reader.version >= since) text = reader.Text32();
    }

private:
    void Get(uint8_t& value) { value = reader.U8(); }
    void Get(int16_t& value) { value = reader.I16(); }
    void Get(int32_t& value) { value = reader.I32(); }
    void Get(float& value) { value = std::bit_cast<float>(reader.I32()); }
    void Get(double& value) { value = reader.I32(); }
    void Get(std::string& text) { text = reader.Text16(); }
    template <class Value, size_t Count>
    void Get(std::array<Value, Count>& values) {
        for (Value& value : values) Get(value);
    }

    SaveReader& reader;
};

} // namespace Tarnel
