/*
 * Writes bytes as Base64 in lines of 76 characters, and reads such text back while skipping
 * whatever isn't a Base64 character.
 */
#include "rpc/encoding/Base64.h"

#include "base/Encoding.h"

namespace RpcUtilInternal::Base64 {

static constexpr std::string_view digits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/=";

bool isBase64(char c) { return digits.find(c) != digits.npos; }

std::string encode(ByteSpan bytes) {
  constexpr std::size_t lineLength = 76;
  const std::string text = ToBase64(bytes);
  std::string lines = text.substr(0, lineLength);
  for (std::size_t at = lineLength; at < text.size(); at += lineLength) {
    // The break stands only between lines: 100 characters become 76, the break and 24.
    lines.append("\r\n").append(text, at, lineLength);
  }
  return lines;
}

std::optional<std::vector<std::uint8_t>> decode(std::string_view text) {
  std::string kept;
  std::ranges::copy_if(text, std::back_inserter(kept), isBase64);
  if (kept.empty()) return {};
  // "TWE" becomes "TWEA", which gives three bytes, the last of them 0.
  kept.resize((kept.size() + 3) / 4 * 4, 'A');  // peers may leave out the end; it reads as zeros

  std::vector<std::uint8_t> bytes;
  for (std::size_t at = 0; at < kept.size(); at += 4) {
    std::uint32_t group = 0;
    for (const char c : kept.substr(at, 4))
      group = group << 6 | static_cast<std::uint32_t>(std::min<std::size_t>(digits.find(c), 63));
    bytes.push_back(static_cast<std::uint8_t>(group >> 16));
    // "TQ==" gives one byte, "TWE=" two.
    if (kept[at + 2] != '=') bytes.push_back(static_cast<std::uint8_t>(group >> 8));
    if (kept[at + 3] != '=') bytes.push_back(static_cast<std::uint8_t>(group));
  }
  return bytes;
}

}  // namespace RpcUtilInternal::Base64
