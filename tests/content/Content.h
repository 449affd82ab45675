#pragma once

#include "common/GameManager.h"
#include "common/Settings.h"
#include "data/Config.h"
#include "data/DataObject.h"
#include "data/FileVersions.h"
#include "support/Framework.h"
#include "support/LogReader.h"

/// With the game's files and settings on the running framework. Tests can read what is logged.
template <class Base>
class Installed : public Base {
  protected:
    void SetUp() override {
        Base::SetUp();
        StartFiles();
    }

    void TearDown() override {
        Brindlemark::GameManager::Shutdown();
        Base::TearDown();
        Corbeline::Settings::Shutdown();
        StopFiles();
        FreeUnusedAssets();
    }

    void StartFiles() {
        Corbeline::Config::Initialize();
        Corbeline::FileVersions::Initialize();
    }
    void StopFiles() {
        Corbeline::FileVersions::Shutdown();
        Corbeline::Settings::Shutdown();
        Corbeline::Config::Shutdown();
    }

    static std::string Downloads(const std::string& file) {
        return Corbeline::DataFilePath("Downloads/" + file);
    }
    /// How many lines of the log have the text.
    int Logged(std::string_view text) const {
        return static_cast<int>(std::ranges::count_if(
            m_log.Lines(), [text](const std::string& line) { return line.find(text) != line.npos; }));
    }

    LogReader m_log;
};

using ContentTest = Installed<FrameworkTest>;
