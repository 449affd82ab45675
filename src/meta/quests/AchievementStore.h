#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Document.h"
#include "base/Memory.h"
#include "base/Object.h"

/// An achievement that is known by how much of it is done, in percent. Below 0 it is hidden.
class Achievement : public Object {
  public:
    TYPE_NAME(Achievement)
    Achievement(std::string identifier, std::string name, std::string description, int target, int baseValue);
    explicit Achievement(const Document& dictionary) { FromDictionary(dictionary); }

    /// Missing keys change nothing.
    void FromDictionary(const Document& dictionary);
    Document ToDict() const;
    std::string ToJson() const { return WriteJson(ToDict()); }

    const std::string& Id() const { return m_identifier; }
    bool IsCompleted() const { return m_percentCompleted == 100; }
    bool IsHidden() const { return m_percentCompleted < 0; }
    int PercentCompleted() const { return m_percentCompleted; }
    int CurrentValue() const { return m_value; }
    int TargetValue() const { return m_target; }

    /// Works out the percentage, which may be more than 100.
    virtual void Refresh();
    virtual void IncrementProgress(int value);
    virtual void Complete();
    /// Completes nothing.
    void UpdateProgress(int value);

  private:
    std::string m_identifier, m_name, m_description;
    int m_percentCompleted = 0, m_value = 0, m_target = 0;
};

/// All achievements of whoever sets them. Without any, questions are answered with nothing.
class AchievementManager {
  public:
    using Achievements = std::vector<Ref<Achievement>>;
    static void Initialize(Achievements achievements);
    static void Shutdown();

    static const Achievements& All() { return s_achievements; }
    static Achievements Completed() { return Those(true); }
    static Achievements Locked() { return Those(false); }
    static std::string ListToJson(const Achievements& achievements);

    static Achievement* GetByIdentifier(std::string_view identifier);
    static bool IsCompleted(std::string_view identifier);

    // They answer the ids of those that were changed so.
    static std::vector<std::string> IncrementProgress(std::string_view identifier, int value);
    static std::vector<std::string> Complete(std::string_view identifier);
    static void UpdateProgress(std::string_view identifier, int value);
    /// From an array of achievements; other texts are ignored.
    static void UpdateFromJson(std::string_view json);

  private:
    static Achievements Those(bool areCompleted);
    static inline PlayerMemory::Value<Achievements> s_achievements;
};
