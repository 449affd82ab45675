#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// A few numbers and texts that outlive the program, such as whether the sound is off. Each change is on the
/// disk when its call returns. The game's settings have a store of their own.
namespace Engine::Preferences {

int32_t GetInt(std::string_view key, int32_t fallback = 0);
std::string GetText(std::string_view key, std::string_view fallback = {});
bool Contains(std::string_view key);

void SetInt(std::string_view key, int32_t value);
void SetText(std::string_view key, std::string_view value);
void Remove(std::string_view key);

}  // namespace Engine::Preferences
