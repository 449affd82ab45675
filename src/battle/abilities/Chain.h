#pragma once

namespace Brindlemark {

/// Counts how far data has run in a circle: buffs that give buffs, abilities that use abilities. Each round
/// of it is a ChainLink.
struct Chain {
    int depth = 0, count = 0;
};

class ChainLink {
  public:
    explicit ChainLink(Chain& chain) : m_chain(chain) {
        m_chain.count = m_chain.depth == 0 ? 0 : m_chain.count + 1;
        ++m_chain.depth;
    }
    ~ChainLink() { --m_chain.depth; }
    ChainLink(const ChainLink&) = delete;
    ChainLink& operator=(const ChainLink&) = delete;

    /// It would never end: too many are under way, or too many came of the first one.
    bool IsTooLong() const { return m_chain.depth > 50 || m_chain.count >= 5000; }

  private:
    Chain& m_chain;
};

}  // namespace Brindlemark
