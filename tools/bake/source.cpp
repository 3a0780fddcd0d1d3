/*
 * Splits text files into sections with keys and values, and converts the values when they are
 * asked for. Each Value keeps the place it was read from, so a wrong number is reported with its
 * file and line even long after reading. Section notes which keys were looked up, and
 * failOnUnknownKeys reports the rest, so it has to run after all lookups.
 */
#include "tools/bake/source.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <sstream>

#include "base/files.h"

namespace qor::bake {
namespace {

// Also removes the '\r' that Windows line ends leave behind. Text with nothing but blanks becomes
// empty.
std::string trimmed(const std::string& text) {
    const size_t first = text.find_first_not_of(" \t\r");
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\r") - first + 1);
}

// A '#' starts a comment only at the start of the line or after a space, so "a#b" stays whole.
std::string withoutComment(const std::string& line) {
    for (size_t i = 0; i < line.size(); ++i)
        if (line[i] == '#' && (i == 0 || line[i - 1] == ' ')) return line.substr(0, i);
    return line;
}

template <class Number>
Number parse(const std::string& word, Number lowest, Number highest, const SourceLocation& location) {
    Number number{};
    // The whole word has to be a number: "12px" and "+5" fail, and so does a number too large for
    // the type.
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    if (error != std::errc() || end != word.data() + word.size())
        location.fail("'" + word + "' isn't a number");
    if (!(number >= lowest && number <= highest))  // also fails for "nan"
        location.fail(fmt::format("{} is not between {} and {}", number, lowest, highest));
    return number;
}

}  // namespace

// Always throws, so the code after a call can rely on the condition that was checked.
void SourceLocation::fail(const std::string& reason) const {
    throw SourceError(fmt::format("{}:{}: {}", file, line, reason));
}

Value::Value(std::string text, SourceLocation location)
    : m_text(std::move(text)), m_location(std::move(location)) {
    // Reads the member, because the parameter has been moved from.
    std::istringstream words(m_text);
    for (std::string word; words >> word;) m_words.push_back(word);
}

const std::string& Value::word(size_t index) const {
    // Messages count from 1: a missing index 2 is reported as "value 3".
    if (index >= m_words.size()) m_location.fail(fmt::format("value {} is missing", index + 1));
    return m_words[index];
}

int Value::number(size_t index, int lowest, int highest) const {
    return parse(word(index), lowest, highest, m_location);
}

double Value::real(double lowest, double highest) const {
    return parse(word(0), lowest, highest, m_location);
}

std::pair<int, int> Value::range(size_t index, int lowest, int highest) const {
    const std::string& both = word(index);
    const size_t dash = both.find('-');
    if (dash == std::string::npos) m_location.fail("'" + both + "' isn't a range such as 8-10");
    const int from = parse(both.substr(0, dash), lowest, highest, m_location);
    // The first number is the lower limit of the second, so "8-10" gives 8 and 10 but "10-8"
    // fails. Since the first dash splits the text, a negative start fails too.
    return {from, parse(both.substr(dash + 1), from, highest, m_location)};
}

// Checks all words before it answers, so a misspelled word is an error and not a "no". An empty
// value gives false.
bool Value::hasWord(const std::string& wanted, const std::string& alternative) const {
    for (const std::string& word : m_words)
        if (word != wanted && word != alternative)
            m_location.fail("only " + wanted + " and " + alternative + " are allowed here");
    return std::ranges::count(m_words, wanted) > 0;
}

bool Value::isYes() const {
    // Compares the whole text, so further words after "yes" are refused.
    if (m_text != "yes" && m_text != "no") m_location.fail("expected yes or no");
    return m_text == "yes";
}

const Value* Section::find(const std::string& key) const {
    // Noted even if the key is missing, which does no harm, as failOnUnknownKeys only goes through
    // existing keys.
    m_usedKeys.insert(key);
    const auto found = m_values.find(key);
    return found == m_values.end() ? nullptr : &found->second;
}

const Value& Section::at(const std::string& key) const {
    const Value* value = find(key);
    if (!value) location.fail("[" + kind + " " + name + "] has no '" + key + "'");
    return *value;
}

void Section::mergeOver(const Section& changes) {
    // Keys that `changes` lacks keep their values. Replaced ones bring their own location, so
    // errors point to the file with the change.
    for (const auto& [key, value] : changes.m_values) set(key, value);
}

void Section::failOnUnknownKeys() const {
    for (const auto& [key, value] : m_values)
        if (!m_usedKeys.contains(key)) value.location().fail("unknown key '" + key + "'");
}

std::vector<Section> readSections(const std::string& file) {
    std::vector<Section> sections;
    std::istringstream lines(readTextFile(file));
    SourceLocation location{file, 0};
    for (std::string line; std::getline(lines, line);) {
        ++location.line;
        line = trimmed(withoutComment(line));
        if (line.empty()) continue;
        if (line.front() == '[') {
            // Also catches a lone "[", so the text has at least two characters when the brackets
            // are cut off.
            if (line.back() != ']') location.fail("the ']' is missing");
            const std::string head = line.substr(1, line.size() - 2);
            const size_t blank = head.find(' ');
            sections.emplace_back();
            // "[tower Big Gun]" has the kind "tower" and the name "Big Gun". Without a blank, the
            // whole text is the kind and the name is empty.
            sections.back().kind = head.substr(0, blank);
            sections.back().name = blank == std::string::npos ? "" : head.substr(blank + 1);
            sections.back().location = location;
            continue;
        }
        if (sections.empty()) location.fail("this line is outside of all sections");
        // Two blanks separate, so a key can contain single ones: "max range  8-10" has the key
        // "max range". A key without a value fails here, because its trailing blanks are already
        // gone.
        const size_t gap = line.find("  ");
        if (gap == std::string::npos) location.fail("expected a key, two blanks and a value");
        const std::string key = line.substr(0, gap);
        // Applies within one section only; two sections with the same heading are both kept.
        if (sections.back().m_values.contains(key)) location.fail("'" + key + "' is defined twice");
        sections.back().set(key, Value(trimmed(line.substr(gap)), location));
    }
    return sections;
}

}  // namespace qor::bake
