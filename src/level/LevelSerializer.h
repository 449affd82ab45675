#pragma once

#include <sstream>
#include <string>

#include "base/Bytes.h"
#include "level/Level.h"

/// Levels, and nodes with all below them, as they are stored: on the disk, on the server, in copies. Reading
/// gives none for what is no level (or node), for damaged bytes and for a missing file, and makes only
/// objects of the classes in LevelClasses.h: levels come from other players, too. It raises the ids that new
/// elements get above all that it finds.
class LevelSerializer {
  public:
    static Bytes SerializeLevelToBytes(Level* level);
    /// The same to read from, for later screens.
    static std::istringstream SerializeLevelToStream(Level* level);
    /// Answers whether the file was written.
    static bool SerializeLevelToFile(const std::string& file, Level* level);
    static Bytes SerializeGraphToBytes(GraphElement* graph);
    static bool SerializeGraph(const std::string& file, GraphNode* graph);

    static Level* DeSerializeLevelFromBytes(ByteView bytes);
    static Level* DeSerializeLevelFromFile(const std::string& path);
    static GraphElement* DeSerializeGraphFromBytes(ByteView bytes);
    static GraphNode* DeSerializeGraph(const std::string& path);

    // From the game's own assets.
    static Level* DeSerializeResourceLevel(const std::string& path);
    static GraphNode* DeSerializeResourceGraph(const std::string& path);
};
