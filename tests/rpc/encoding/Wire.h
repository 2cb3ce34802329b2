#pragma once
#include "rpc/encoding/BasicStream.h"

#include <gtest/gtest.h>

// Classes and streams for tests of what is on the wire. Messages are written as in "06 00 'abc'": bytes in hexadecimal,
// and texts without their sizes.
namespace Test {

struct Item : Rpc::Object {
  std::int32_t count = 0;

  static const Rpc::ObjectClass classInfo;
  const Rpc::ObjectClass& Class() const override { return classInfo; }
};

struct Node : Rpc::Object {
  std::int32_t value = 0;
  std::shared_ptr<Node> next;

  static const Rpc::ObjectClass classInfo;
  const Rpc::ObjectClass& Class() const override { return classInfo; }
};

std::vector<std::uint8_t> Bytes(std::string_view message);
std::string Hex(ByteSpan bytes);
inline std::string Hex(std::string_view message) { return Hex(Bytes(message)); }

// Knows both classes. Texts aren't scrambled.
RpcInternal::StreamContext& Context();

struct WireStream : RpcInternal::BasicStream {
  explicit WireStream(Rpc::EncodingVersion encoding = Rpc::Util::Encoding_1_1) : BasicStream(Context(), encoding) {}
  explicit WireStream(std::string_view message, Rpc::EncodingVersion encoding = Rpc::Util::Encoding_1_1,
                      RpcInternal::StreamContext& context = Context())
      : WireStream(std::make_shared<std::vector<std::uint8_t>>(Test::Bytes(message)), encoding, context) {}

 private:
  WireStream(std::shared_ptr<std::vector<std::uint8_t>> bytes, Rpc::EncodingVersion encoding,
             RpcInternal::StreamContext& context)
      : BasicStream(context, encoding, *bytes), bytes_(std::move(bytes)) {}

  std::shared_ptr<std::vector<std::uint8_t>> bytes_;
};

// What `action` raises: the class and the members, or "nothing".
std::string Raised(const std::function<void()>& action);

}  // namespace Test
