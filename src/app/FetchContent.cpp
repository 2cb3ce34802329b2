/*
 * Prepares the game's content as one coroutine in a fixed order. The version document gives the
 * address of the bundles, these are downloaded, the tables are read, and then the hot fixes run. A
 * step that fails ends the task with an exception, so the later ones don't work on incomplete
 * content.
 */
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
    throw std::runtime_error(
        fmt::format("{} tells nothing about this version of the client. {}", versionUrl, document->Error()));
  }

  bundles.SetUrl(version->bundle_url);
  bundles.Update_Slider_Counting = {
      &bundles, [](float present, float all) { LogMessage(fmt::format("Content: {} of {} bundles", present, all)); }};
  co_await DownloadContent(
      {&bundles, [](float kilobytes) { LogMessage(fmt::format("Content: {:.1f} KB to download", kilobytes)); }});
  if (bundles.AssetBundleDownloadFail()) throw std::runtime_error("The content isn't complete.");
  if (!data.ReadTables(false)) throw std::runtime_error("The game can't be played without its tables.");
  // Copied before InitHotfix, since the data manager may report another version afterwards; the
  // log line shows both.
  const std::string before = data.GetAppVersion();
  bundles.InitHotfix();
  LogMessage(fmt::format("The tables are read. Version {}, after the hot fixes {}.", before, data.GetAppVersion()));
}
