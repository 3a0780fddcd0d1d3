#include "tools/bake/source.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <sstream>

#include "base/files.h"

namespace qor::bake {
namespace {

std::string trimmed(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

std::string withoutComment(const std::string& line) {
    for (size_t i = 0; i < line.size(); ++i)
        if (line[i] == '#' && (i == 0 || line[i - 1] == ' ')) return line.substr(0, i);
    return line;
}

template <class Number>
Number parse(const std::string& word, Number lowest, Number highest, const Place& place) {
    Number number{};
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size()) place.refuse("'" + word + "' is no number");
    if (!(number >= lowest && number <= highest))  // nor is "nan"
        place.refuse(fmt::format("{} is not between {} and {}", number, lowest, highest));
    return number;
}

}  // namespace

void Place::refuse(const std::string& reason) const {
    throw SourceError(fmt::format("{}:{}: {}", file, line, reason));
}

Value::Value(std::string text, Place place) : m_text(std::move(text)), m_place(std::move(place)) {
    std::istringstream words(m_text);
    for (std::string word; words >> word;) m_words.push_back(word);
}

const std::string& Value::word(size_t index) const {
    if (index >= m_words.size()) m_place.refuse(fmt::format("value {} is missing", index + 1));
    return m_words[index];
}

int Value::number(size_t index, int lowest, int highest) const {
    return parse(word(index), lowest, highest, m_place);
}

double Value::real(double lowest, double highest) const { return parse(word(0), lowest, highest, m_place); }

std::pair<int, int> Value::range(size_t index, int lowest, int highest) const {
    const std::string& both = word(index);
    const size_t dash = both.find('-');
    if (dash == std::string::npos) m_place.refuse("'" + both + "' is no range such as 8-10");
    const int from = parse(both.substr(0, dash), lowest, highest, m_place);
    return {from, parse(both.substr(dash + 1), from, highest, m_place)};
}

bool Value::names(const std::string& one, const std::string& other) const {
    for (const std::string& word : m_words)
        if (word != one && word != other) m_place.refuse("only " + one + " and " + other + " can stand here");
    return std::ranges::count(m_words, one) > 0;
}

bool Value::yes() const {
    if (m_text != "yes" && m_text != "no") m_place.refuse("yes or no is wanted here");
    return m_text == "yes";
}

const Value* Section::find(const std::string& key) const {
    m_asked.insert(key);
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : &found->second;
}

const Value& Section::at(const std::string& key) const {
    const Value* value = find(key);
    if (!value) place.refuse("[" + kind + " " + name + "] has no '" + key + "'");
    return *value;
}

void Section::mergeOver(const Section& changes) {
    for (const auto& [key, value] : changes.m_values) set(key, value);
}

void Section::refuseUnknownKeys() const {
    for (const auto& [key, value] : m_values)
        if (!m_asked.contains(key)) value.place().refuse("nothing uses '" + key + "'");
}

std::vector<Section> readSections(const std::string& file) {
    std::vector<Section> sections;
    std::istringstream lines(readTextFile(file));
    Place place{file, 0};
    for (std::string line; std::getline(lines, line);) {
        ++place.line;
        line = trimmed(withoutComment(line));
        if (line.empty()) continue;
        if (line.front() == '[') {
            if (line.back() != ']') place.refuse("the section's name has no end");
            const std::string head = line.substr(1, line.size() - 2);
            const size_t blank = head.find(' ');
            sections.emplace_back();
            sections.back().kind = head.substr(0, blank);
            sections.back().name = blank == std::string::npos ? "" : head.substr(blank + 1);
            sections.back().place = place;
            continue;
        }
        if (sections.empty()) place.refuse("this stands in no section");
        const size_t gap = line.find("  ");
        if (gap == std::string::npos) place.refuse("a key, two blanks and a value are wanted here");
        const std::string key = line.substr(0, gap);
        if (sections.back().m_values.contains(key)) place.refuse("'" + key + "' stands here twice");
        sections.back().set(key, Value(trimmed(line.substr(gap)), place));
    }
    return sections;
}

}  // namespace qor::bake
