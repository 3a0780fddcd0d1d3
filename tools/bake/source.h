#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/errors.h"

namespace qor::bake {

// Each tile and each tower has one of these bits. A tower can only be built on tiles with the same bit.
constexpr int GROUND_BIT = 1, INCOME_BIT = 2;

// A mistake in a file of assets/. The message begins with the file and the line.
struct SourceError : Error {
    using Error::Error;
};

struct SourceLocation {
    std::string file;
    int line = 0;
    [[noreturn]] void fail(const std::string& reason) const;
};

// The text after a key, up to a comment or the end of the line.
class Value {
public:
    Value(std::string text, SourceLocation location);

    const std::string& text() const { return m_text; }
    const std::vector<std::string>& words() const { return m_words; }
    const SourceLocation& location() const { return m_location; }

    // Returns the first or the given word as a number. Fails if it isn't between `lowest` and `highest`.
    int number(int lowest, int highest) const { return number(0, lowest, highest); }
    int number(size_t word, int lowest, int highest) const;
    double real(double lowest, double highest) const;
    // Returns the given word as a range. A value such as "8-10 11-14" has two of them.
    std::pair<int, int> range(size_t word, int lowest, int highest) const;
    bool isYes() const;
    // Returns whether `wanted` is one of the words. Fails if there are other words than these two.
    bool hasWord(const std::string& wanted, const std::string& alternative) const;
    const std::string& word(size_t index) const;  // fails if there are fewer words

private:
    std::string m_text;
    std::vector<std::string> m_words;
    SourceLocation m_location;
};

// A section of a file. It begins with "[kind name]". Each line below has a key of one or more words, at least
// two blanks, and a value.
class Section {
public:
    std::string kind;
    std::string name;
    SourceLocation location;

    const Value& at(const std::string& key) const;  // fails if the key is missing
    const Value* find(const std::string& key) const;
    void set(const std::string& key, Value value) { m_values.insert_or_assign(key, std::move(value)); }
    void mergeOver(const Section& changes);
    // Fails if a key has never been read, because it must be misspelt.
    void failOnUnknownKeys() const;

private:
    std::map<std::string, Value> m_values;
    mutable std::set<std::string> m_usedKeys;

    friend std::vector<Section> readSections(const std::string& file);
};

std::vector<Section> readSections(const std::string& file);

}  // namespace qor::bake
