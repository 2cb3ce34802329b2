/*
 * Renders protocol messages and exceptions as text for traces. PrintMessage reads the header and
 * picks a printer for the body by the message type. The printers share one stream and append to
 * one string, so each has to read its fields in the order in which they are laid out, including
 * those that it doesn't show. A body that can't be read leaves the text up to that point, marked
 * as damaged.
 */
#include "rpc/transport/TraceUtil.h"

#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/Exception.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/encoding/StringUtil.h"

#include <fmt/format.h>

namespace RpcInternal::TraceUtil {

using Protocol::MessageType;
using RpcUtilInternal::StringUtil::escapeString;

namespace {

// The array's length is deduced from the table, so a value beyond its end gives the fallback: mode
// 7 is "(unknown)", as kModes has three entries.
template <std::size_t Count>
std::string_view Name(const std::string_view (&names)[Count], std::uint8_t value, std::string_view unknown) {
  return value < Count ? names[value] : unknown;
}

// In this table and those below, the position is the number in the message, so entries can't be
// reordered. The limits in PrintReply also rest on the positions in kStatuses.
constexpr std::string_view kTypes[] = {"request", "batch request", "reply", "validate connection", "close connection"};
constexpr std::string_view kCompressions[] = {"(not compressed; do not compress response, if any)",
                                              "(not compressed; compress response, if any)",
                                              "(compressed; compress response, if any)"};
constexpr std::string_view kModes[] = {"(normal)", "(nonmutating)", "(idempotent)"};
constexpr std::string_view kStatuses[] = {"(ok)",
                                          "(user exception)",
                                          "(object not exist)",
                                          "(facet not exist)",
                                          "(operation not exist)",
                                          "(unknown local exception)",
                                          "(unknown user exception)",
                                          "(unknown exception)"};

void PrintTarget(std::string& text, BasicStream& stream) {
  const auto identity = stream.Read<Rpc::Identity>();
  text += "\nidentity = ";
  // The slash separates category and name, so escapeString is told to treat it as special within
  // either of them.
  if (!identity.category.empty()) text += escapeString(identity.category, "/") + "/";
  text += escapeString(identity.name, "/") + "\nfacet = ";
  for (std::int32_t count = stream.readAndCheckSeqSize(1); count > 0; --count) {
    text += escapeString(stream.readString());
  }
  text += "\noperation = " + escapeString(stream.readOperation());
}

void PrintEncoding(std::string& text, BasicStream& stream) {
  // The contents are skipped, not printed. Only their encoding is of interest, and 1.0 is left out
  // as the ordinary case: 1.1 adds "encoding = 1.1".
  const Rpc::EncodingVersion encoding = stream.skipEncaps();
  if (encoding != Rpc::Util::Encoding_1_0) text += fmt::format("\nencoding = {}.{}", encoding.major, encoding.minor);
}

void PrintRequestHeader(std::string& text, BasicStream& stream) {
  PrintTarget(text, stream);
  const std::uint8_t mode = stream.readByte();
  text += fmt::format("\nmode = {} {}\ncontext = ", mode, Name(kModes, mode, "(unknown)"));
  std::string_view separator;
  for (std::int32_t count = stream.readAndCheckSeqSize(2); count > 0; --count) {
    text += fmt::format("{}{}/*", std::exchange(separator, ", "), escapeString(stream.readString()));
    // The value is read only to bring the stream to the next entry.
    stream.readString();
  }
  PrintEncoding(text, stream);
}

void PrintRequest(std::string& text, BasicStream& stream) {
  const std::int32_t id = stream.readInt();
  text += fmt::format("\nrequest id = {}{}", id, id == 0 ? " (oneway)" : "");
  PrintRequestHeader(text, stream);
}

void PrintBatch(std::string& text, BasicStream& stream) {
  const std::int32_t count = stream.readInt();
  text += fmt::format("\nnumber of requests = {}", count);
  // Requests in a batch have no id of their own, so just their headers are printed. If the count
  // promises more than the message holds, the exception from reading ends the loop.
  for (std::int32_t i = 0; i < count; ++i) {
    text += fmt::format("\nrequest #{}:", i);
    PrintRequestHeader(text, stream);
  }
}

void PrintReply(std::string& text, BasicStream& stream) {
  const std::int32_t id = stream.readInt();
  const std::uint8_t status = stream.readByte();
  text += fmt::format("\nrequest id = {}\nreply status = {} {}", id, status, Name(kStatuses, status, "(unknown)"));
  // The status decides what follows it: for 0 and 1 encoded results, for 2 to 4 the target that
  // wasn't found, for 5 to 7 a text. Status 3, for example, prints "(facet not exist)" and then
  // the target. For higher ones nothing more is read.
  if (status < 2) return PrintEncoding(text, stream);
  if (status < 5) return PrintTarget(text, stream);
  if (status < 8) text += "\nunknown = " + escapeString(stream.readString());
}

}  // namespace

std::string_view getMessageTypeAsString(std::uint8_t type) { return Name(kTypes, type, "unknown"); }

std::string PrintMessage(const BasicStream& message) {
  // Reading from a copy leaves the position in the caller's stream as it was.
  std::vector<std::uint8_t> bytes(message.Bytes().begin(), message.Bytes().end());
  BasicStream stream(message.context(), Rpc::Util::Encoding_1_0, bytes);
  stream.pos(Protocol::typeOffset);
  // Both bytes are read ahead of the formatting because the order in which a call's arguments are
  // evaluated isn't fixed. Only the size is read within that call.
  const std::uint8_t type = stream.readByte(), compression = stream.readByte();
  std::string text = fmt::format("\nmessage type = {} ({})\ncompression status = {} {}\nmessage size = {}", type,
                                 getMessageTypeAsString(type), compression,
                                 Name(kCompressions, compression, "(unknown)"), stream.readInt());
  try {
    if (type == static_cast<std::uint8_t>(MessageType::Request)) PrintRequest(text, stream);
    if (type == static_cast<std::uint8_t>(MessageType::RequestBatch)) PrintBatch(text, stream);
    if (type == static_cast<std::uint8_t>(MessageType::Reply)) PrintReply(text, stream);
    if (type >= std::size(kTypes)) text += "(unknown)";
  } catch (const Rpc::Exception&) {
    text += "\n(damaged)";
  }
  return text;
}

std::string NameOf(const std::exception_ptr& exception) {
  // Throwing the exception again is how its type is found out. The pointer must not be null, here
  // and in ToText.
  try {
    std::rethrow_exception(exception);
  } catch (const Rpc::Exception& known) {
    return std::string(known.rpc_name());
  } catch (...) {
    return "unknown";
  }
}

std::string ToText(const std::exception_ptr& exception) {
  try {
    // Rpc::Exception is tried before std::exception, so that ToString is preferred to what().
    std::rethrow_exception(exception);
  } catch (const Rpc::Exception& known) {
    return known.ToString();
  } catch (const std::exception& other) {
    return other.what();
  } catch (...) {
    return "an unknown exception";
  }
}

}  // namespace RpcInternal::TraceUtil
