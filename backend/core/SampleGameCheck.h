#pragma once

#include <string>
#include <vector>

#include "base/Document.h"

namespace Backend {

class SampleGame;

/// A file of the sample game as it was written.
struct SampleFile {
    std::string name;
    std::string text;
    Document content;
};

// Each adds a line "FILE:LINE: what is wrong" for each fault.

/// "FILE:LINE: "
std::string PlaceInFile(const SampleFile& file, size_t position);

/// Finds members that no record has, and values that members can't take.
void CheckMembers(const SampleFile& file, std::vector<std::string>& faults);

/// Finds names of things that don't exist.
void CheckNames(const std::vector<SampleFile>& files, std::vector<std::string>& faults);

/// Finds what games can't do without.
void CheckRules(const SampleGame& game, std::vector<std::string>& faults);

}  // namespace Backend
