#include "app/FetchContent.h"

#include "core/AssetBundleManager.h"
#include "core/ContentPass.h"
#include "core/DataManager.h"
#include "core/Global.h"
#include "engine/World.h"
#include "network/ServerList.h"

Task FetchContent(std::string versionUrl) {
  AssetBundleManager& bundles = *Global::AssetBundleManager();
  DataManager& data = *Global::DataManager();

  HttpQuery query;
  query.url = versionUrl;
  const auto document = std::make_shared<HttpRequest>(query);
  co_await document;
  const auto version = FindClientVersion(document->Body(), data.GetAppVersion());
  if (!version) {
    LogError(fmt::format("{} tells nothing about this version of the client. {}", versionUrl, document->Error()));
    co_return;
  }

  bundles.SetUrl(version->bundle_url);
  bundles.Update_Slider_Counting = {
      &bundles, [](float present, float all) { LogMessage(fmt::format("Content: {} of {} bundles", present, all)); }};
  co_await DownloadContent(
      {&bundles, [](float kilobytes) { LogMessage(fmt::format("Content: {:.1f} KB to download", kilobytes)); }});
  if (bundles.AssetBundleDownloadFail()) {
    LogError("The content isn't complete. The client goes on with what it has.");
    co_return;
  }

  const bool areRead = data.ReadTables(false);
  const std::string before = data.GetAppVersion();
  bundles.InitHotfix();
  LogMessage(fmt::format("The tables are {}read. Version {}, after the hot fixes {}.", areRead ? "" : "not ", before,
                         data.GetAppVersion()));
}
