#pragma once

#include <gtest/gtest.h>

#include "base/Numbers.h"
#include "data/Definitions.h"
#include "data/GameConfig.h"
#include "data/Metagame.h"
#include "framework/Main.h"
#include "framework/ServerTime.h"

namespace Brindlemark {

/// Rules and a time of the server for one test.
class GameRules {
  public:
    ~GameRules() {
        GameConfig::Shutdown();
        Definitions::Shutdown();
        Corbeline::ServerTime::Sync(TruncToInt64(Main::m_EPOCHSeconds * 1000));
    }

    /// A metagame record, as far as the test needs it.
    static Data::MetaDataObject* Set(std::string_view json) {
        auto* meta = Corbeline::DataObject::FromJSON<Data::MetaDataObject>(json);
        if (!meta) {
            ADD_FAILURE() << "damaged rules";
            return nullptr;
        }
        GameConfig::SetConfig(*meta);
        Definitions::AddDefinitions(*meta);
        return meta;
    }

    /// "2024-03-05T07:08:09Z"
    static DateTime Time(std::string_view iso) { return DateTime::ParseIso(iso).value(); }
    static void SetTime(std::string_view iso) { Corbeline::ServerTime::Sync(Time(iso).ToUnixMilliseconds()); }
};

}  // namespace Brindlemark
