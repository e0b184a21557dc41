// A hash map that keeps its entries in the order in which they were added.
#pragma once

#include "base/common.h"

namespace base {

// Lookup and insertion take constant time, removal takes time in proportion to the size.
// Entries lie in one block of memory; small maps have no index and are searched linearly.
template <class Key, class Value, class Hash = std::hash<Key>>
class OrderedMap {
public:
    struct Entry {
        Key first;
        Value second;
    };
    using value_type = Entry;
    using iterator = typename std::vector<Entry>::iterator;
    using const_iterator = typename std::vector<Entry>::const_iterator;

    OrderedMap() = default;
    OrderedMap(std::initializer_list<Entry> entries) {
        for (auto& entry : entries) Add(entry.first, entry.second);
    }

    // Adds an entry; false, and no change, when the key is already there.
    bool Add(Key key, Value value) {
        if (Find(key)) return false;
        entries_.push_back({std::move(key), std::move(value)});
        IndexLast();
        return true;
    }

    Value& operator[](const Key& key) {
        if (Value* found = Find(key)) return *found;
        entries_.push_back({key, Value()});
        IndexLast();
        return entries_.back().second;
    }

    // For code that fills many entries in place. It has to call Index before anything is looked up.
    void resize(size_t size) { entries_.resize(size); }
    // Builds the index; false if a key occurs twice.
    bool Index() {
        slots_.clear();
        if (entries_.size() > SMALL) return Reindex(entries_.size());
        for (size_t i = 1; i < entries_.size(); ++i)
            for (size_t j = 0; j < i; ++j)
                if (entries_[i].first == entries_[j].first) return false;
        return true;
    }

    Value* Find(const Key& key) {
        size_t at = Position(key);
        return at == NONE ? nullptr : &entries_[at].second;
    }
    const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const Key& key) const { return Position(key) != NONE; }

    bool Remove(const Key& key) {
        size_t at = Position(key);
        if (at != NONE) RemoveAt(at);
        return at != NONE;
    }
    void RemoveAt(size_t position) {
        entries_.erase(entries_.begin() + position);
        Reindex();
    }

    void Clear() {
        entries_.clear();
        slots_.clear();
    }

    // The position of the key's entry, or NONE.
    static constexpr size_t NONE = ~size_t(0);
    size_t Position(const Key& key) const {
        if (slots_.empty()) {
            for (size_t i = 0; i < entries_.size(); ++i)
                if (entries_[i].first == key) return i;
            return NONE;
        }
        for (size_t slot = Slot(key); slots_[slot] != FREE; slot = (slot + 1) & (slots_.size() - 1))
            if (entries_[slots_[slot]].first == key) return slots_[slot];
        return NONE;
    }

    size_t size() const { return entries_.size(); }
    bool empty() const { return entries_.empty(); }
    iterator begin() { return entries_.begin(); }
    iterator end() { return entries_.end(); }
    const_iterator begin() const { return entries_.begin(); }
    const_iterator end() const { return entries_.end(); }

private:
    static constexpr size_t SMALL = 8;
    static constexpr uint32_t FREE = ~uint32_t(0);

    // The hash of an integer is the integer itself, so a multiplication spreads it over the high bits.
    size_t Slot(const Key& key) const {
        return (uint64_t(Hash()(key)) * 0x9E3779B97F4A7C15ull >> 32) & (slots_.size() - 1);
    }

    // Returns false if an equal key is in the index already.
    bool Place(size_t at) {
        const Key& key = entries_[at].first;
        size_t slot = Slot(key);
        for (; slots_[slot] != FREE; slot = (slot + 1) & (slots_.size() - 1))
            if (entries_[slots_[slot]].first == key) return false;
        slots_[slot] = uint32_t(at);
        return true;
    }

    void IndexLast() {
        if (entries_.size() <= SMALL && slots_.empty()) return;
        if (slots_.size() < entries_.size() * 2)
            Reindex(entries_.size() * 2);
        else
            Place(entries_.size() - 1);
    }

    bool Reindex(size_t expected = 0) {
        expected = std::max(expected, entries_.size());
        slots_.clear();
        if (expected <= SMALL) return true;
        size_t size = 32;
        while (size < expected * 2) size *= 2;
        slots_.assign(size, FREE);
        bool unique = true;
        for (size_t i = 0; i < entries_.size(); ++i) unique &= Place(i);
        return unique;
    }

    std::vector<Entry> entries_;
    std::vector<uint32_t> slots_;
};

}  // namespace base
