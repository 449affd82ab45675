#pragma once

#include "data/ClientConfig.h"
#include "data/Metagame.h"
#include "net/LoginState.h"

namespace Brindlemark {

/// A phase of the start. It says in the log when it is done.
class StartUpPhase : public State {
  public:
    TYPE_NAME(StartUpPhase)
    /// The share of the loading bar that the phase fills.
    void Construct(float maxProgress) {
        State::Construct();
        m_maxProgress = maxProgress;
    }
    void Execute() override;

  protected:
    virtual void Run() = 0;
    /// Fills a part of the share, from 0 to 1.
    void Report(const char* progressKey, float part);
    /// Fills the share and has the start go on.
    void Finish(const char* progressKey, const char* doneAction, const Any& result = {});

  private:
    float m_maxProgress = 0;
    bool m_isRunning = false;
};

/// Asks the server whether this version of the game may still play.
class CheckClientVersionState final : public StartUpPhase {
  public:
    TYPE_NAME(CheckClientVersionState)

  private:
    void Run() override;
    void OnAnswer(HttpC* c);
};

/// Fetches the server's files that are new or have changed, and has those that can wait fetched meanwhile.
class PreloaderState final : public StartUpPhase {
  public:
    TYPE_NAME(PreloaderState)
    void Construct(float maxProgress, const Corbeline::ClientConfigData& config);

  private:
    void Run() override;
    void OnFile(Corbeline::FileMetaModel* file);
    void Complete();

    std::vector<Ref<Corbeline::FileMetaModel>> m_preDownloads, m_bgDownloads;
    size_t m_succeedCount = 0;
};

/// Logs the player in. New ones get a name, which they can change later.
class AuthenticatePlayerState final : public StartUpPhase {
  public:
    TYPE_NAME(AuthenticatePlayerState)

  private:
    void Run() override;
    void OnAnswer(HttpC* c);
};

/// Fetches what the game is made of, unless the device has what the server plays by.
class SyncMetagameState final : public StartUpPhase {
  public:
    TYPE_NAME(SyncMetagameState)
    /// The hash is the one of the player's record.
    void Construct(float maxProgress, std::string configHash);

    /// In use since the last start or return.
    static inline Ref<Data::MetaDataObject> m_meta;

  private:
    void Run() override;
    void OnEvents(HttpC* c);
    void OnMetagame(Data::MetaDataObject* meta);
    void FinishWhenComplete();

    std::string m_configHash;
    Handle<HttpC> m_request;
    bool m_metadataLoaded = false;
    bool m_eventOk = false;
};

}  // namespace Brindlemark
