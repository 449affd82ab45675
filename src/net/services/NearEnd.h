#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Delegate.h"
#include "base/Document.h"

namespace Engine {
class WebRequest;
}

namespace Corbeline {

/// Asks the game's server, which answers in the place of outside services. What fails there is no failure of
/// the game: nobody is asked to try again, and no other request waits.
class NearEnd {
  public:
    /// Gets none when no answer came, and {"error": CODE} when the server refused.
    using Answered = Delegate<void(const Document* answer)>;
    using Arguments = std::vector<std::pair<std::string_view, std::string>>;
    void Get(const std::string& path, const Arguments& arguments, Answered answered);
    void Post(const std::string& path, const Document& question, Answered answered);

    /// Once per frame. Answers come within it.
    void Update();

  private:
    struct Question {
        Ref<Engine::WebRequest> request;
        Answered answered;
    };
    void Send(const std::string& method, const std::string& path, const Arguments& arguments,
              const std::string& body, Answered answered);

    std::vector<Question> m_questions;
};

}  // namespace Corbeline
