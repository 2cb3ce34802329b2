/*
 * Keeps protocol objects in packed local files, tries out built-in tables and registers this
 * device with a development web server. The two file functions mirror each other around one shared
 * encoding context: encode and compress, then decompress and decode. Registration stores the
 * number that the web server answers with, and signing off sends it back, so BeginDeviceInfoAsync
 * has to finish before EndDeviceInfoAsync starts.
 */
#include "network/NetworkTest.h"

#include "base/Bzip2.h"
#include "base/Numbers.h"
#include "engine/Storage.h"
#include "engine/assets/Asset.h"
#include "engine/assets/Bundle.h"
#include "engine/device/Device.h"
#include "protocol/Classes.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/StreamContext.h"

static RpcInternal::StreamContext& Context() {
  // Declared before the context that is built from it, so it is also destroyed after it.
  static const RpcInternal::ClassRegistry classes(ProtocolClasses());
  static RpcInternal::StreamContext context(classes);
  return context;
}

void NetworkTest::WriteFile(std::string_view filePath, const Rpc::Object& object) {
  RpcInternal::BasicStream stream(Context());
  stream.writeObject(&object);
  stream.writePendingObjects();
  const auto packed = Bzip2::Compress(stream.Bytes(), 2);
  Files().WriteData(filePath, {reinterpret_cast<const char*>(packed.data()), packed.size()});
}

std::shared_ptr<Rpc::Object> NetworkTest::ReadFile(std::string_view filePath) {
  const auto packed = Files().ReadData(filePath);
  if (!packed) return nullptr;
  // Bounds the unpacked size, not the file's: 67,108,864 bytes.
  constexpr std::size_t largest = 64 * 1024 * 1024;
  auto bytes = Bzip2::Decompress(ToBytes(*packed), largest);
  RpcInternal::BasicStream stream(Context(), Context().defaultEncoding, bytes);
  std::shared_ptr<Rpc::Object> object;
  stream.readObject(object);
  // Completes what readObject began, as writePendingObjects does when writing; use the object only
  // after this.
  stream.readPendingObjects();
  return object;
}

bool NetworkTest::ReadTable(const TableFile& file, std::string_view language) {
  const auto asset = AssetAs<TextAsset>(FindBuiltIn(fmt::format("ScriptTable/{}/{}", language, file.name)));
  if (!asset) return false;
  try {
    ReadTableFile(file, ToBytes(asset->text));
    return true;
  } catch (const std::exception& failure) {
    msg = failure.what();
    return false;
  }
}

std::shared_ptr<HttpRequest> NetworkTest::Post(const char* path,
                                               std::vector<std::pair<std::string, std::string>> form) const {
  form.emplace_back("deviceUniqueIdentifier", ThisDevice().uniqueId);
  return std::make_shared<HttpRequest>(
      HttpQuery{.url = fmt::format("http://{}:{}/Device/{}", hostname, port, path), .form = std::move(form)});
}

Task NetworkTest::BeginDeviceInfoAsync() {
  const auto request = Post("Begin", {{"deviceModel", ThisDevice().model}, {"operatingModel", ThisDevice().system}});
  co_await request;
  msg = request->Error();
  // A body that is no number leaves the earlier registration in place, or 0 if there was none.
  seq_ = Numbers::Read<std::int64_t>(request->Body()).value_or(seq_);
}

Task NetworkTest::EndDeviceInfoAsync() {
  const auto request = Post("End", {{"seq", std::to_string(seq_)}});
  co_await request;
  msg = request->Error();
}
