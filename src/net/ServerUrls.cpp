#include "net/ServerUrls.h"

#include "data/Config.h"

#define ENDPOINT(key, path) AddUrl(key, path);

Corbeline::ServerUrls::ServerUrls() {
#include "net/FrameworkEndpoints.inc"
    AddUrl(LEVEL_S3, Config::m_config->LEVEL_S3);
}

void Corbeline::ServerUrls::AddUrl(std::string_view key, std::string_view path) {
    m_serverUrls.Set(std::string(key), std::string(path));
}

std::string Corbeline::ServerUrls::Get(std::string_view key) const {
    const std::string* path = m_serverUrls.Find(key);
    return path ? *path : std::string();
}

Brindlemark::ServerUrls::ServerUrls() {
#include "net/GameEndpoints.inc"
    AddUrl(PLAYER_LOGIN, "/v2/auth/login");
    AddUrl(CLIENT_AUTH, "/v3/auth/check");
}
