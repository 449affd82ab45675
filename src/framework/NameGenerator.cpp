/*
 * Builds names letter by letter from chains that map each run of `order` characters in the samples
 * to the characters that followed it. The constructor fills the chains in capitals; NextName()
 * then asks MakeUp() for candidates, puts them in name case and keeps the first that is long
 * enough and not used yet.
 */
#include "framework/NameGenerator.h"

#include <algorithm>

#include "base/Text.h"

namespace {

/// Small letters but for the first of each word. What isn't a letter stands there as it is.
std::string InNameCase(const std::u16string& name) {
    std::vector<std::string> words;
    for (const std::string& word : Split(FromUtf16(name), ' ')) {
        if (word.empty()) continue;
        // NextCharacter moves `second` past the first character, which may take several bytes in
        // UTF-8.
        size_t second = 0;
        NextCharacter(word, second);
        words.push_back(word.substr(0, second) + ToLower(word.substr(second)));
    }
    return Join(words, " ");
}

}  // namespace

MarkovNameGenerator::MarkovNameGenerator(std::span<const std::string_view> sampleNames, int order,
                                         int minLength)
    : m_rnd(ClockSeed()),
      m_order(static_cast<size_t>(std::max(order, 1))),
      m_minLength(static_cast<size_t>(std::max(minLength, 1))) {
    for (const std::string_view names : sampleNames) {
        for (const std::string& name : Split(names, ',')) {
            const std::u16string sample = ToUtf16(ToUpper(Trim(name)));
            // MakeUp() needs at least one character after the token, so shorter samples are left
            // out.
            if (sample.size() <= m_order) continue;
            // With order 2, ANNA gives AN -> N and NN -> A. Followers that repeat are stored
            // again, which makes GetLetter() draw them more often.
            for (size_t i = 0; i + m_order < sample.size(); ++i)
                m_chains[sample.substr(i, m_order)] += sample[i + m_order];
            m_samples.push_back(sample);
        }
    }
}

std::string MarkovNameGenerator::NextName() {
    constexpr int kMostRounds = 1000;
    std::string name;
    for (int i = 0; i < kMostRounds && !m_samples.empty(); ++i) {
        name = InNameCase(MakeUp());
        if (static_cast<size_t>(Utf16Length(name)) >= m_minLength && m_used.insert(name).second) break;
    }
    return name;
}

std::u16string MarkovNameGenerator::MakeUp() {
    const auto below = [this](size_t end) {
        return static_cast<size_t>(m_rnd.Range(0, static_cast<int32_t>(end)));
    };
    const std::u16string& sample = m_samples[below(m_samples.size())];
    // The start is drawn so that a follower exists for the first token. The sample also sets the
    // greatest length of the name.
    std::u16string name = sample.substr(below(sample.size() - m_order), m_order);
    while (name.size() < sample.size()) {
        const std::u16string token = name.substr(name.size() - m_order);
        if (!m_chains.contains(token)) break;
        name += GetLetter(token);
    }
    return name;
}

char16_t MarkovNameGenerator::GetLetter(const std::u16string& token) {
    const auto letters = m_chains.find(token);
    if (letters == m_chains.end()) return u'?';
    return letters->second[static_cast<size_t>(m_rnd.Range(0, static_cast<int32_t>(letters->second.size())))];
}
