#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "base/errors.h"

namespace qor::bake {

// Where a tower may stand: a tile has one of these, and a tower asks for it.
constexpr int GROUND_BIT = 1, INCOME_BIT = 2;

// Something in assets/ is off. The text begins with file and line.
struct SourceError : Error {
    using Error::Error;
};

struct Place {
    std::string file;
    int line = 0;
    [[noreturn]] void refuse(const std::string& reason) const;
};

// What follows a key, up to the end of its line or a comment.
class Value {
public:
    Value(std::string text, Place place);

    const std::string& text() const { return m_text; }
    const std::vector<std::string>& words() const { return m_words; }
    const Place& place() const { return m_place; }

    int number(int lowest, int highest) const { return number(0, lowest, highest); }
    int number(size_t word, int lowest, int highest) const;  // one of several
    double real(double lowest, double highest) const;
    // "8-10 11-14" and so on.
    std::pair<int, int> range(size_t word, int lowest, int highest) const;
    bool yes() const;
    bool names(const std::string& one,
               const std::string& other) const;   // the one; all words are of these two
    const std::string& word(size_t index) const;  // must be there

private:
    std::string m_text;
    std::vector<std::string> m_words;
    Place m_place;
};

// "[kind name]" and the lines below it, each a key of one or more words and, after at least two blanks, a
// value.
class Section {
public:
    std::string kind;
    std::string name;
    Place place;

    const Value& at(const std::string& key) const;  // must be there
    const Value* find(const std::string& key) const;
    void set(const std::string& key, Value value) { m_values.insert_or_assign(key, std::move(value)); }
    void mergeOver(const Section& changes);
    // Keys that nobody has asked for are misspelt.
    void refuseUnknownKeys() const;

private:
    std::map<std::string, Value> m_values;
    mutable std::set<std::string> m_asked;

    friend std::vector<Section> readSections(const std::string& file);
};

std::vector<Section> readSections(const std::string& file);

}  // namespace qor::bake
