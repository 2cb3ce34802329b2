/*
 * Checks bundles of assets and the way they come to the device: packing and loading, downloads
 * that go on after a cut, the cache and its limit, and the rules for HTTP requests. A server
 * inside the process serves the bytes and can be told to fail in a certain way for a number of
 * requests. Fetch sends a request through the cache and returns its error, so an empty text means
 * success; the list of requests shows what really went over the connection.
 */
#include "engine/assets/Bundle.h"

#include "engine/World.h"
#include "server/ContentServer.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

// The order of the members matters: the cache and the server are made from folder_, and hash_ from
// bytes_. The process id in the name keeps test runs at the same time out of each other's folders.
class BundleTest : public testing::Test {
 protected:
  BundleTest() { fs::create_directories(folder_); }
  ~BundleTest() override { fs::remove_all(folder_); }

  static void Wait(const WaitObject& request) {
    while (request.keepWaiting()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  // What went wrong with it, or nothing.
  std::string Fetch(const std::string& hash) {
    BundleRequest request(cache_, server_.Url() + "/b", hash);
    Wait(request);
    const auto bundle = request.Take();
    // A request ends with either a bundle or an error, never with both or neither.
    EXPECT_EQ(bundle == nullptr, !request.Error().empty());
    if (bundle) EXPECT_EQ(AssetAs<TextAsset>(bundle->Load("notes"))->text, std::string(5000, 'x'));
    return request.Error();
  }
  using Lines = std::vector<std::string>;

  const fs::path folder_ = fs::temp_directory_path() / ("bundle-test-" + std::to_string(getpid()));
  const BundleCache cache_{.folder = (folder_ / "cache").string()};
  const std::string bytes_ = Bundle::Pack({{"Notes", Bundle::Text, std::string(5000, 'x')}});
  const std::string hash_ = BundleHash(bytes_);
  World world_;
  ContentServer server_{folder_.string()};
};

TEST_F(BundleTest, AssetsAreLoadedByNameAndOutliveTheirBundle) {
  auto bundle = std::make_unique<Bundle>(Bundle::Pack({{"Pages/Lamp", Bundle::Template, R"({"name": "Lamp"})"},
                                                       {"a", Bundle::Text, "A"},
                                                       {"Broken", Bundle::Template, "{"}}));
  EXPECT_EQ(bundle->Names(), (Lines{"Pages/Lamp", "a", "Broken"}));
  const Ref<SceneObject> lamp = AssetAs<SceneObject>(bundle->Load("pages/lamp"));
  EXPECT_EQ(lamp->Name(), "Lamp");
  // A second Load gives the same object, whatever the case of the name.
  EXPECT_EQ(bundle->Load("Pages/Lamp"), lamp);
  // A wrong type gives null and an unknown name gives null, but content that can't be read throws.
  EXPECT_FALSE(AssetAs<TextAsset>(bundle->Load("Pages/Lamp")));
  EXPECT_FALSE(bundle->Load("none"));
  EXPECT_THROW(bundle->Load("Broken"), std::runtime_error);
  const Ref<TextAsset> text = AssetAs<TextAsset>(bundle->Load("A"));
  const std::string bytes = Bundle::Pack({{"a", Bundle::Text, "A"}});
  // The first bundle ends here. What was loaded from it stays, and loading the same name from the
  // new one makes another asset.
  bundle = std::make_unique<Bundle>(bytes);
  EXPECT_TRUE(lamp);
  EXPECT_EQ(text->text, "A");
  const Ref<TextAsset> second = AssetAs<TextAsset>(bundle->Load("a"));
  EXPECT_NE(second, text);
  DestroyAssets(bundle->loaded);
  EXPECT_FALSE(second);
  EXPECT_TRUE(text);

  // Wherever the bytes are cut, the bundle is refused instead of being read in part.
  for (std::size_t size = 0; size < bytes.size(); ++size) EXPECT_THROW(Bundle(bytes.substr(0, size)), DataError);
  EXPECT_THROW(Bundle(bytes + "x"), DataError);
  // Names are compared without case, so these two would be the same.
  EXPECT_THROW(Bundle::Pack({{"a", Bundle::Text, ""}, {"A", Bundle::Text, ""}}), std::invalid_argument);
}

TEST_F(BundleTest, ACutDownloadGoesOnWhereItStopped) {
  server_.Serve("/b", bytes_);
  // The first answer ends after 1000 bytes. They are kept, but don't count as cached, and the next
  // request asks for the rest only.
  server_.Fail("/b", {.cutAfter = 1000});
  EXPECT_NE(Fetch(hash_), "");
  EXPECT_FALSE(cache_.Has(server_.Url() + "/b", hash_));
  EXPECT_EQ(Fetch(hash_), "");
  EXPECT_EQ(server_.TakeRequests(), (Lines{"/b", "/b from 1000"}));
  EXPECT_EQ(Fetch(hash_), "");
  // The third fetch came from the cache without asking the server.
  EXPECT_EQ(server_.TakeRequests(), Lines{});
  EXPECT_TRUE(cache_.Has("http://elsewhere/b", hash_));  // as when the server moves

  // Damage on the device isn't used either.
  std::ofstream(cache_.FileOf(server_.Url() + "/b", hash_), std::ios::app) << "x";
  EXPECT_EQ(Fetch(hash_), "");
  // The damaged file is dropped and fetched from its beginning, not continued.
  EXPECT_EQ(server_.TakeRequests(), Lines{"/b"});
}

TEST_F(BundleTest, WhatIsLeftOfACutDownloadIsNeverTrusted) {
  server_.Serve("/b", bytes_);
  // An unfinished download lies beside the final file under this name.
  const std::string part = cache_.FileOf(server_.Url() + "/b", hash_) + ".part";
  const auto leave = [&](const std::string& bytes) {
    fs::remove_all(cache_.folder);
    fs::create_directories(cache_.folder);
    std::ofstream(part, std::ios::binary) << bytes;
  };
  leave(bytes_);  // all came, and then the client ended
  EXPECT_EQ(Fetch(hash_), "");
  leave(bytes_.substr(0, 100));  // the server only sends whole files
  // The answer is the whole file, so it must replace the 100 bytes; appended to them it would have
  // the wrong hash.
  server_.Fail("/b", {.hasNoRanges = true});
  EXPECT_EQ(Fetch(hash_), "");
  for (const std::string& wrong : {std::string(100, 'y'), bytes_ + "more"}) {
    leave(wrong);
    // The wrong part shows only when the hash is compared at the end. It is thrown away then, so
    // the next fetch starts from nothing and succeeds.
    EXPECT_NE(Fetch(hash_), "");
    EXPECT_EQ(Fetch(hash_), "");
  }
}

TEST_F(BundleTest, AWrongAnswerIsAnError) {
  EXPECT_NE(Fetch(hash_), "");  // no such file
  // This is a valid bundle, but not the one that the hash names.
  server_.Serve("/b", Bundle::Pack({}));
  BundleRequest another(cache_, server_.Url() + "/b", hash_);
  Wait(another);
  EXPECT_NE(another.Error(), "");
  EXPECT_EQ(another.Progress(), 0);
  server_.Serve("/b", "text");
  EXPECT_NE(Fetch(""), "");
  // The right hash isn't enough: the content has to be a bundle too.
  EXPECT_NE(Fetch(BundleHash("text")), "");
  server_.Serve("/b", bytes_);
  // Without a hash any bundle is accepted. It doesn't serve the later fetches that name one, or
  // the failures below wouldn't be seen.
  EXPECT_EQ(Fetch(""), "");
  for (const int status : {404, 500, 301}) {
    // One failure is for Fetch and one for the plain request, so neither tries again by itself,
    // and a redirect isn't followed.
    server_.Fail("/b", {.status = status, .times = 2});
    EXPECT_NE(Fetch(hash_), "") << status;
    const HttpRequest request({.url = server_.Url() + "/b"});
    Wait(request);
    EXPECT_EQ(request.Progress(), 0) << status;  // of the file, nothing came
  }
  EXPECT_EQ(Fetch(hash_), "");
}

// The connection that was kept open for the next request has ended then.
TEST_F(BundleTest, AServerThatStartsAnewIsReached) {
  auto server = std::make_unique<ContentServer>(folder_.string());
  const std::string url = server->Url();
  const auto fetch = [&] {
    server->Serve("/b", bytes_);
    BundleRequest request(cache_, url + "/b", "");
    Wait(request);
    return request.Error();
  };
  EXPECT_EQ(fetch(), "");
  // The old server must be gone before the new one can take its port. The new one knows no files,
  // so fetch serves the bundle each time.
  server.reset();
  server = std::make_unique<ContentServer>(folder_.string(), std::stoi(url.substr(url.rfind(':') + 1)));
  EXPECT_EQ(fetch(), "");
}

TEST_F(BundleTest, TheCacheForgetsWhatWasUsedLongestAgo) {
  // Two of these bundles fit, three don't.
  const BundleCache small{.folder = cache_.folder, .largestSize = 12'000};
  server_.Serve("/b", bytes_);
  const auto get = [&](const std::string& path) {
    server_.Serve(path, bytes_);
    BundleRequest request(small, server_.Url() + path, hash_);
    Wait(request);
    EXPECT_TRUE(request.Take()) << request.Error();
    std::this_thread::sleep_for(std::chrono::milliseconds(10));  // as exact as the times of files are
  };
  // The second use of /1 makes /2 the oldest, so /2 has to go when /3 comes. They share one hash,
  // so the path also tells cached files apart.
  for (const char* path : {"/1", "/2", "/1", "/3"}) get(path);
  EXPECT_TRUE(small.Has(server_.Url() + "/1", hash_));
  EXPECT_FALSE(small.Has(server_.Url() + "/2", hash_));
  EXPECT_TRUE(small.Has(server_.Url() + "/3", hash_));
}

TEST_F(BundleTest, RequestsEndInSilenceAndWhenTheyAreDropped) {
  server_.Serve("/b", bytes_);
  // One silent answer is for each request. The first ends by its own limit; the second is
  // destroyed while it still waits, and that must not block.
  server_.Fail("/b", {.isSilent = true, .times = 2});
  const HttpRequest silent({.url = server_.Url() + "/b", .silence = 1});
  {
    const HttpRequest dropped({.url = server_.Url() + "/b"});
  }
  Wait(silent);
  EXPECT_NE(silent.Error(), "");
}

TEST_F(BundleTest, AnAnswerThatIsTooLargeEndsAndLeavesNothing) {
  server_.Serve("/b", std::string(100'000, 'x'));
  // An empty name keeps the answer in memory, the other writes it to a file. Neither may keep half
  // of what is too large.
  for (const std::string& file : {std::string(), cache_.folder + "/part"}) {
    const HttpRequest request({.url = server_.Url() + "/b", .file = file, .largest = 50'000});
    Wait(request);
    EXPECT_NE(request.Error(), "");
    EXPECT_EQ(request.Progress(), 0);
    EXPECT_FALSE(std::filesystem::exists(file));
  }
}

TEST_F(BundleTest, OnlyThisMachineIsReachedWithoutEncryption) {
  // What stands before the @ is a user name, and 127.0.0.1.example.com only begins like an
  // address, so the real host is a foreign one in both. Status 0 shows that no server has
  // answered.
  for (const char* url : {"http://example.com/", "http://127.0.0.1@example.com/", "http://127.0.0.1.example.com/",
                          "file:///etc/passwd", "ftp://localhost/", "example.com", ""}) {
    const HttpRequest request({.url = url});
    Wait(request);
    EXPECT_NE(request.Error(), "") << url;
    EXPECT_EQ(request.Status(), 0) << url;
  }
}

}  // namespace
