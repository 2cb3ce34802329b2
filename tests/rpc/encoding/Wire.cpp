/*
 * Gives the encoding tests their two classes and the tools to write and compare wire bytes. Bytes
 * turns hexadecimal pairs and quoted texts into bytes, and Hex prints bytes in one uniform form,
 * so that differently spaced messages compare equal.
 */
#include "tests/rpc/encoding/Wire.h"

namespace Test {

static constexpr Member itemMembers[] = {MEMBER(Item, count)};
static constexpr Type itemType = StructType<Item>(itemMembers);
constinit const Rpc::ObjectClass Item::classInfo{"::Test::Item", 11906, itemType, Rpc::MakeObject<Item>};

static constexpr Member nodeMembers[] = {MEMBER(Node, value), MEMBER(Node, next)};
static constexpr Type nodeType = StructType<Node>(nodeMembers);
constinit const Rpc::ObjectClass Node::classInfo{"::Test::Node", -1, nodeType, Rpc::MakeObject<Node>};

std::vector<std::uint8_t> Bytes(std::string_view message) {
  std::vector<std::uint8_t> bytes;
  while (!message.empty()) {
    if (message[0] == ' ') {
      message.remove_prefix(1);
    } else if (message[0] == '\'') {
      // A text needs its closing quote and can't contain one; the 2 added below covers the pair of
      // quotes.
      const std::string_view text = message.substr(1, message.find('\'', 1) - 1);
      bytes.insert(bytes.end(), text.begin(), text.end());
      message.remove_prefix(text.size() + 2);
    } else {
      bytes.push_back(static_cast<std::uint8_t>(std::stoi(std::string(message.substr(0, 2)), nullptr, 16)));
      message.remove_prefix(2);
    }
  }
  return bytes;
}

std::string Hex(ByteSpan bytes) {
  std::string text;
  for (const std::uint8_t byte : bytes) text += fmt::format("{:02X} ", byte);
  return text;
}

RpcInternal::StreamContext& Context() {
  static constexpr const Rpc::ObjectClass* all[] = {&Item::classInfo, &Node::classInfo};
  static const RpcInternal::ClassRegistry classes(all);
  // One context serves the whole run, so what a test changes in it stays changed for later ones.
  static RpcInternal::StreamContext context = [] {
    RpcInternal::StreamContext context(classes);
    context.overrideXorString = false;
    return context;
  }();
  return context;
}

// Catches only what derives from std::exception; anything else passes through to the caller.
std::string Raised(const std::function<void()>& action) {
  try {
    action();
    return "nothing";
  } catch (const std::exception& exception) {
    return exception.what();
  }
}

}  // namespace Test
