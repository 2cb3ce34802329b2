/*
 * Turns described values into the bytes of a message and back, over one buffer whose position both
 * directions share. WriteValue and ReadValue pick the operation by the kind in a type table, and
 * recurse through structures, lists and dictionaries down to numbers and texts. Two stacks hold
 * the open encapsulations; the innermost decides the encoding and owns the encoder or decoder for
 * class instances, made when first needed. Starts and ends must pair, and a reader has to make the
 * calls of the writer in the same order, since plain numbers carry no mark of their type.
 */
#include "rpc/encoding/BasicStream.h"

#include "base/Bzip2.h"
#include "base/Utf8.h"
#include "rpc/encoding/ClassDecoder.h"
#include "rpc/encoding/ClassEncoder.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/encoding/SlicedObject.h"

namespace RpcInternal {

using Rpc::EncodingVersion;
using Rpc::MarshalException;
using Rpc::UnmarshalOutOfBoundsException;
using Rpc::Util::Encoding_1_0;

BasicStream::BasicStream(StreamContext& context, EncodingVersion encoding) : context_(context), encoding_(encoding) {}

BasicStream::BasicStream(StreamContext& context, EncodingVersion encoding, std::span<std::uint8_t> message)
    : context_(context), encoding_(encoding), buffer_(message) {}

// The other one is left empty, and can be used for the next message.
BasicStream::BasicStream(BasicStream&& other) noexcept : BasicStream(other.context_, other.encoding_) { swap(other); }
BasicStream::~BasicStream() = default;

void BasicStream::ThrowOutOfBounds() {
  throw UnmarshalOutOfBoundsException("The message ends before this value does.");
}

void BasicStream::resize(std::int32_t size, bool reading) {
  buffer_.resize(size, reading);
  pos(size);
}

void BasicStream::reset() {
  buffer_.reset();
  clear();
}

void BasicStream::clear() {
  write_.clear();
  read_.clear();
  // Lets the next count begin a run of its own. Otherwise it could be added to a list of the
  // message before.
  startSeq_ = -1;
}

void BasicStream::swap(BasicStream& other) {
  std::swap(buffer_, other.buffer_);
  std::swap(startSeq_, other.startSeq_);
  std::swap(minSeqSize_, other.minSeqSize_);
  // Encoders and decoders were made for one particular stream, so they can't move along with the
  // bytes. Both sides drop theirs; context and default encoding stay where they are too.
  for (BasicStream* stream : {this, &other}) {
    stream->write_.clear();
    stream->read_.clear();
  }
}

Buffer& BasicStream::prepareWrite() {
  // What is to be sent, or read again, lies from the start to the last byte written.
  buffer_.b.limit(buffer_.size());
  buffer_.b.position(0);
  return buffer_;
}

// Replaces bytes that were already written and leaves the position alone, so writing goes on where
// it was.
void BasicStream::Rewrite(const void* bytes, std::size_t count, std::int32_t position) {
  // The sum is taken in 64 bits, so that a position near the largest int can't wrap around and
  // pass.
  if (position < 0 || std::int64_t{position} + static_cast<std::int64_t>(count) > buffer_.size()) {
    throw BufferArgumentError("pos", position, "nothing was written there yet");
  }
  std::memcpy(buffer_.b.rawBytes() + position, bytes, count);
}

// Sizes and raw bytes

void BasicStream::WriteLongSize(std::int32_t size) {
  // One byte of 255 as the mark, then the size as four bytes: on a little-endian machine 300
  // travels as 255, 44, 1, 0, 0.
  buffer_.expand(5);
  std::uint8_t* const bytes = buffer_.b.Room(5);
  bytes[0] = 255;
  std::memcpy(bytes + 1, &size, 4);
}

std::int32_t BasicStream::ReadLongSize() {
  const std::int32_t size = readInt();
  // Callers use the result as a count or length without looking at its sign again.
  if (size < 0) ThrowOutOfBounds();
  return size;
}

// Keeps a running total of the bytes that the open lists need at least. Say a list of 3 lists of
// 32-bit numbers begins the message: after its count the position is 1 and 3 bytes are needed. The
// first inner count, 2, adds 8, so the message must have 1 + 3 + 8 = 12 bytes. A count of zero
// leaves the total as it is.
std::int32_t BasicStream::readAndCheckSeqSize(std::int32_t minSize) {
  const std::int32_t count = readSize();
  if (count == 0) return 0;
  // In 64 bits, since a large count times the element size doesn't fit into 32.
  const std::int64_t needed = std::int64_t{count} * minSize;
  // Behind the bytes that the last run needed, this list can't be counted among them, so a new run
  // starts here.
  if (startSeq_ == -1 || pos() > startSeq_ + minSeqSize_) {
    startSeq_ = pos();
    minSeqSize_ = needed;
  } else {  // within the bytes that an enclosing list needs
    minSeqSize_ += needed;
  }
  if (startSeq_ + minSeqSize_ > buffer_.size()) ThrowOutOfBounds();
  return count;
}

void BasicStream::writeBlob(ByteSpan bytes) {
  buffer_.expand(bytes.size());
  buffer_.b.put(bytes);
}

ByteSpan BasicStream::readBlob(std::int64_t size) {
  // Lengths taken from the message come here unchecked, through skip as well, so a negative one
  // has to fail just like one that is too long.
  if (size < 0 || size > buffer_.b.remaining()) ThrowOutOfBounds();
  return buffer_.b.Take(static_cast<std::size_t>(size));
}

// Texts

void BasicStream::writeString(std::string_view text) {
  // Checked before anything is written, so a malformed text leaves the message as it was.
  if (!Utf8::IsValid(text)) throw MarshalException("Invalid UTF8 string");
  writeSize(static_cast<std::int32_t>(text.size()));
  buffer_.expand(text.size());
  std::uint8_t* const bytes = buffer_.b.Room(text.size());
  std::ranges::copy(text, bytes);
  // Changes the copy in the message, not the text of the caller. The length in front stays
  // readable.
  if (context_.overrideXorString) context_.scrambling.Apply(bytes, text.size());
}

std::string BasicStream::readString() {
  const std::int32_t size = readSize();
  // A copy, because readBlob points into the message, and the next line must not change that.
  std::string text(ToText(readBlob(size)));
  if (context_.overrideXorString) context_.scrambling.Apply(reinterpret_cast<std::uint8_t*>(text.data()), text.size());
  // Only now, since scrambled bytes needn't be valid UTF-8. The same Apply serves both directions,
  // so it has to undo itself.
  if (!Utf8::IsValid(text)) throw MarshalException("Invalid UTF8 string");
  return text;
}

// The scope at the head of a type id, "::Rpc::Object" or "::RpcMX::...", as the other side spells it.
static std::string WithScope(std::string_view typeId, std::string_view from, std::string_view to) {
  // With "Rpc" to be replaced by "Abc", "::Rpc::Object" becomes "::Abc::Object" and
  // "::RpcMX::Metrics" becomes "::AbcMX::Metrics".
  if (typeId.starts_with("::") && typeId.substr(2).starts_with(from)) {
    const std::string_view rest = typeId.substr(2 + from.size());
    // The scope has to end here or go on with "MX". "::RpcOther::Thing" merely begins with the
    // same letters and stays as it is.
    if (rest.starts_with("::") || rest.starts_with("MX::")) return fmt::format("::{}{}", to, rest);
  }
  return std::string(typeId);
}

void BasicStream::writeTypeId(std::string_view typeId) { writeString(WithScope(typeId, "Rpc", context_.typeScope)); }
std::string BasicStream::readTypeId() { return WithScope(readString(), context_.typeScope, "Rpc"); }

static constexpr std::string_view kOperationPrefix = "rpc_";

static std::string WithPrefix(std::string_view name, std::string_view from, std::string_view to) {
  return name.starts_with(from) ? fmt::format("{}{}", to, name.substr(from.size())) : std::string(name);
}

void BasicStream::writeOperation(std::string_view name) {
  // Names without the prefix belong to the interfaces of the application and travel unchanged.
  if (!name.starts_with(kOperationPrefix)) return writeString(name);
  writeString(WithPrefix(name, kOperationPrefix, context_.operationPrefix));
}
std::string BasicStream::readOperation() {
  std::string name = readString();
  if (context_.operationPrefix == kOperationPrefix) return name;
  // Callers see "rpc_" whatever the other side uses, so they can compare names with fixed ones.
  return WithPrefix(name, context_.operationPrefix, kOperationPrefix);
}

// Enumerations

void BasicStream::writeEnum(std::int32_t value, std::int32_t largest) {
  // The innermost encapsulation decides. In encoding 1.0 the width follows from the greatest
  // value: with 200 each value takes two bytes, even a 3. Both sides must therefore pass the same
  // `largest`. In other encodings the value travels as a size, and 3 takes one byte.
  if (getWriteEncoding() != Encoding_1_0) return writeSize(value);
  if (largest <= 126) return writeByte(static_cast<std::uint8_t>(value));
  if (largest <= 32766) return writeShort(static_cast<std::int16_t>(value));
  writeInt(value);
}

std::int32_t BasicStream::readEnum(std::int32_t largest) {
  if (getReadEncoding() != Encoding_1_0) return readSize();
  if (largest <= 126) return readByte();
  if (largest <= 32766) return readShort();
  return readInt();
}

// Values with their kind: 1 for "present", the kind, and ticks or numbers.

static constexpr std::uint8_t kDateTime = 1, kTimeSpan = 2, kColour = 3, kVector = 4;

void BasicStream::writeSerializable(const Serializable& value) {
  // Times leave here because WriteTicks writes the mark for "present" itself. Writing it before
  // this would put it there twice.
  if (const auto* time = std::get_if<DateTime>(&value)) return writeSerializable(*time);
  if (const auto* span = std::get_if<TimeSpan>(&value)) return writeSerializable(*span);
  // Index 0 is the empty alternative: it writes a 0, and then none of the cases below apply.
  writeSize(value.index() == 0 ? 0 : 1);
  const auto writeNumbers = [this](std::uint8_t kind, std::span<const float> numbers) {
    writeByte(kind);
    for (const float number : numbers) writeFloat(number);
  };
  if (const auto* colour = std::get_if<Colour>(&value)) writeNumbers(kColour, *colour);
  if (const auto* vector = std::get_if<Vector>(&value)) writeNumbers(kVector, *vector);
}

// Ends with the year 9999.
static DateTime ToDate(std::int64_t ticks) {
  constexpr std::int64_t kLast = 3'155'378'975'999'999'999;
  if (ticks < 0 || ticks > kLast) throw MarshalException("cannot deserialize object:");
  return DateTime(ticks);
}

BasicStream::Serializable BasicStream::readSerializable() {
  if (readAndCheckSeqSize(1) == 0) return {};
  // The place of the kind, behind the mark for "present", to which the times return below.
  const std::int32_t start = pos();
  // 0 is none of the kinds, so a message without another byte ends in the exception below.
  const std::uint8_t kind = buffer_.b.remaining() > 0 ? readByte() : 0;
  const auto readNumbers = [this](auto numbers) {
    for (float& number : numbers) number = readFloat();
    return numbers;
  };
  try {
    if (kind == kColour) return readNumbers(Colour{});
    if (kind == kVector) return readNumbers(Vector{});
    if (kind != kTimeSpan && kind != kDateTime) throw MarshalException(fmt::to_string(kind));
  } catch (const MarshalException&) {
    throw MarshalException("cannot deserialize object:", std::current_exception());
  }
  // ReadTicks reads and checks the kind itself, so the position goes back to it.
  pos(start);
  if (kind == kTimeSpan) return TimeSpan(ReadTicks(kTimeSpan));
  return ToDate(ReadTicks(kDateTime));
}

void BasicStream::writeSerializable(std::optional<DateTime> time) {
  if (!time) return writeSize(0);
  WriteTicks(kDateTime, time->Ticks());
}

void BasicStream::writeSerializable(TimeSpan span) { WriteTicks(kTimeSpan, span.Ticks()); }

void BasicStream::WriteTicks(std::uint8_t kind, std::int64_t ticks) {
  // Ten bytes in one step: the mark for "present", the kind, and eight of ticks.
  buffer_.expand(10);
  std::uint8_t* const bytes = buffer_.b.Room(10);
  bytes[0] = 1;
  bytes[1] = kind;
  std::memcpy(bytes + 2, &ticks, 8);
}

// Starts at the kind: the caller has already read the mark for "present", and stopped if it was 0.
std::int64_t BasicStream::ReadTicks(std::uint8_t kind) {
  try {
    const std::uint8_t received = readByte();
    if (received != kind) throw MarshalException(fmt::to_string(received));
    return readLong();
  } catch (const MarshalException&) {
    throw MarshalException("cannot deserialize object:", std::current_exception());
  }
}

std::optional<DateTime> BasicStream::readDateTime() {
  if (readAndCheckSeqSize(1) == 0) return {};
  return ToDate(ReadTicks(kDateTime));
}

std::optional<TimeSpan> BasicStream::readTimeSpan() {
  if (readAndCheckSeqSize(1) == 0) return {};
  return TimeSpan(ReadTicks(kTimeSpan));
}

// Described values

namespace {

template <class T>
const T& As(const void* value) {
  // Nothing checks the cast. The kind in the type table has to match what really lies at that
  // address.
  return *static_cast<const T*>(value);
}
template <class T>
T& As(void* value) {
  return *static_cast<T*>(value);
}

// Whether values of this kind travel as they lie in memory.
bool IsPlain(const Type& type) { return type.kind <= Kind::Double; }

// The fewest bytes that a value takes.
std::int32_t MinimumSize(const Type& type) {
  // Elsewhere one byte is the least: a text, list or dictionary has at least its size, and an
  // enumeration at least one byte.
  if (IsPlain(type)) return static_cast<std::int32_t>(type.size);
  if (type.kind != Kind::Struct) return 1;
  // Members add up, those of the base included: a structure of a 32-bit number and a text takes at
  // least 4 + 1 = 5 bytes.
  std::int32_t size = type.base ? MinimumSize(*type.base) : 0;
  for (const Member& member : type.members) size += MinimumSize(*member.type);
  // A structure without members counts as one byte, so that the number of them in a list still has
  // a limit.
  return std::max(size, 1);
}

// Numbers that lie next to each other as they travel. A received bool may have any value, so it isn't among them.
struct Run {
  std::size_t members = 0;
  std::uint32_t bytes = 0;
};
// Stops at the first member that isn't a number, or where padding lies in between, which must not
// get into the message. Numbers of 4, 4 and 8 bytes at offsets 8, 12 and 16 give one run of 16
// bytes. One of 2 bytes at 8 and one of 4 at 12 don't join, since 8 + 2 isn't 12.
Run NumbersAtFront(std::span<const Member> members) {
  Run run;
  for (const Member& member : members) {
    if (member.numberSize == 0 || member.offset != members.front().offset + run.bytes) break;
    ++run.members;
    run.bytes += member.numberSize;
  }
  return run;
}

// Most are a single number.
void CopyFew(const void* from, void* to, std::size_t count) {
  // With a constant count, compilers usually turn memcpy into a plain load and store instead of a
  // call.
  if (count == 4) {
    std::memcpy(to, from, 4);
  } else if (count == 8) {
    std::memcpy(to, from, 8);
  } else {
    std::memcpy(to, from, count);
  }
}

template <class T>
T Present(std::optional<T> value) {
  // A time can be absent on the wire, but a described member has no way to hold that.
  if (!value) throw MarshalException("A time is missing.");
  return *value;
}

}  // namespace

void BasicStream::WriteMembers(const Type& type, const void* object) {
  // Members of the base come first. They get the same address, so their offsets must count from
  // the start of the whole object.
  if (type.base) WriteMembers(*type.base, object);
  for (auto rest = type.members; !rest.empty();) {
    const void* const value = rest.front().In(object);
    // Each round takes either a whole run of numbers in one copy, or one other member by its kind.
    if (const Run run = NumbersAtFront(rest); run.members > 0) {
      buffer_.expand(run.bytes);
      CopyFew(value, buffer_.b.Room(run.bytes), run.bytes);
      rest = rest.subspan(run.members);
    } else {
      WriteValue(*rest.front().type, value);
      rest = rest.subspan(1);
    }
  }
}

// Goes through the table exactly as WriteMembers does. When the message ends too early, the
// members read so far keep their new values.
void BasicStream::ReadMembers(const Type& type, void* object) {
  if (type.base) ReadMembers(*type.base, object);
  for (auto rest = type.members; !rest.empty();) {
    void* const value = rest.front().In(object);
    if (const Run run = NumbersAtFront(rest); run.members > 0) {
      CopyFew(readBlob(run.bytes).data(), value, run.bytes);
      rest = rest.subspan(run.members);
    } else {
      ReadValue(*rest.front().type, value);
      rest = rest.subspan(1);
    }
  }
}

void BasicStream::WriteValue(const Type& type, const void* value) {
  switch (type.kind) {
    // Only the width counts for a number. Unsigned and floating ones travel as the bits of the
    // integer of the same size.
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Float:
      return Put(As<std::int32_t>(value));
    case Kind::Int64:
    case Kind::UInt64:
    case Kind::Double:
      return Put(As<std::int64_t>(value));
    case Kind::Int16:
    case Kind::UInt16:
      return Put(As<std::int16_t>(value));
    case Kind::Bool:
    case Kind::Int8:
    case Kind::UInt8:
      return Put(As<std::uint8_t>(value));
    case Kind::Text:
      return writeString(As<std::string>(value));
    case Kind::DateTime:
      return writeSerializable(As<DateTime>(value));
    case Kind::TimeSpan:
      return writeSerializable(As<TimeSpan>(value));
    case Kind::Enum:
      return writeEnum(As<std::int32_t>(value), type.largest);
    case Kind::Struct:
      return WriteMembers(type, value);
    case Kind::List:
      return WriteList(type, value);
    case Kind::Dictionary:
      return WriteDictionary(type, value);
    case Kind::Instance:
      // Proxies are instances by kind as well, but the context writes them, so they have to be
      // sorted out before the cast to Rpc::Object.
      if (IsProxy(type)) return context_.writeProxy(*this, value);
      return writeObject(static_cast<const Rpc::Object*>(type.instance->get(value)));
    case Kind::Reference:
      // The fault lies with the type table and not with the message, hence no MarshalException.
      throw std::logic_error("References to engine objects can't travel.");
  }
}

void BasicStream::ReadValue(const Type& type, void* value) {
  switch (type.kind) {
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Float:
      As<std::int32_t>(value) = readInt();
      return;
    case Kind::Int64:
    case Kind::UInt64:
    case Kind::Double:
      As<std::int64_t>(value) = readLong();
      return;
    case Kind::Int16:
    case Kind::UInt16:
      As<std::int16_t>(value) = readShort();
      return;
    case Kind::Bool:
      // Goes through readBool, which takes 1 as true and any other byte as false, so that no
      // invalid bool gets into memory.
      As<bool>(value) = readBool();
      return;
    case Kind::Int8:
    case Kind::UInt8:
      As<std::uint8_t>(value) = readByte();
      return;
    case Kind::Text:
      As<std::string>(value) = readString();
      return;
    case Kind::DateTime:
      As<DateTime>(value) = Present(readDateTime());
      return;
    case Kind::TimeSpan:
      As<TimeSpan>(value) = Present(readTimeSpan());
      return;
    case Kind::Enum:
      As<std::int32_t>(value) = readEnum(type.largest);
      return;
    case Kind::Struct:
      return ReadMembers(type, value);
    case Kind::List:
      return ReadList(type, value);
    case Kind::Dictionary:
      return ReadDictionary(type, value);
    case Kind::Instance:
      if (IsProxy(type)) return context_.readProxy(*this, value);
      return readObject(type, value);
    case Kind::Reference:
      throw std::logic_error("References to engine objects can't travel.");
  }
}

void BasicStream::WriteList(const Type& type, const void* list) {
  const std::size_t count = type.list->count(list);
  writeSize(static_cast<std::int32_t>(count));
  // An empty list has no element 0 to ask for.
  if (count == 0) return;
  // The table takes only a mutable list here; nothing is changed through the pointer. Elements
  // must lie next to each other, as the code below steps from one to the next by their size.
  const auto* element = static_cast<const std::uint8_t*>(type.list->element(const_cast<void*>(list), 0));
  if (IsPlain(*type.element)) return writeBlob({element, count * type.element->size});
  for (std::size_t i = 0; i < count; ++i, element += type.element->size) WriteValue(*type.element, element);
}

void BasicStream::ReadList(const Type& type, void* list) {
  // Refuses an impossible count before the resize below takes memory for it.
  const auto count = static_cast<std::size_t>(readAndCheckSeqSize(MinimumSize(*type.element)));
  // The list gets its full length before any element is read. Instances in it are filled in later
  // at the address given to readObject, so elements must not move any more.
  type.list->resize(list, count);
  if (count == 0) return;
  auto* element = static_cast<std::uint8_t*>(type.list->element(list, 0));
  if (IsPlain(*type.element)) {
    std::ranges::copy(readBlob(static_cast<std::int64_t>(count * type.element->size)), element);
  } else {
    for (std::size_t i = 0; i < count; ++i, element += type.element->size) ReadValue(*type.element, element);
  }
}

void BasicStream::WriteDictionary(const Type& type, const void* dictionary) {
  writeSize(static_cast<std::int32_t>(type.dictionary->count(dictionary)));
  // The callback is a plain function pointer and can't capture anything, so stream and type reach
  // it through this pair, which lives as long as the call.
  std::pair<BasicStream&, const Type&> context{*this, type};
  type.dictionary->visit(dictionary, &context, [](void* context, const void* key, const void* value) {
    const auto& [stream, type] = *static_cast<std::pair<BasicStream&, const Type&>*>(context);
    stream.WriteValue(*type.key, key);
    stream.WriteValue(*type.element, value);
  });
}

void BasicStream::ReadDictionary(const Type& type, void* dictionary) {
  type.dictionary->clear(dictionary);
  std::pair<BasicStream&, const Type&> context{*this, type};
  for (std::int32_t count = readSize(); count > 0; --count) {
    // The key is read inside `add`, before the place for the value is known. That gives the order
    // in which WriteDictionary wrote them.
    void* const value = type.dictionary->add(dictionary, &context, [](void* context, void* key) {
      const auto& [stream, type] = *static_cast<std::pair<BasicStream&, const Type&>*>(context);
      stream.ReadValue(*type.key, key);
    });
    ReadValue(*type.element, value);
  }
}

// Encapsulations

void BasicStream::startWriteEncaps() {
  if (write_.empty()) return startWriteEncaps(encoding_, Rpc::FormatType::DefaultFormat);
  // Both are passed by value, because the push_back in the other overload may move the entry that
  // they come from.
  startWriteEncaps(write_.back().encoding, write_.back().format);
}

void BasicStream::startWriteEncaps(EncodingVersion encoding, Rpc::FormatType format) {
  // Comes first, so that an encoding that is refused leaves no encapsulation open.
  Protocol::checkSupportedEncoding(encoding);
  write_.push_back({pos(), encoding, format, nullptr});
  writeInt(0);  // its size, which isn't known yet
  Write(encoding);
}

void BasicStream::endWriteEncaps() {
  // The size counts itself and the encoding. With the start at 10 and 5 bytes of values, the
  // message ends at 21 and 11 is written at 10. It takes the end of the message and not the
  // position.
  rewriteInt(size() - write_.back().start, write_.back().start);
  write_.pop_back();
}

void BasicStream::writeEmptyEncaps(EncodingVersion encoding) {
  Protocol::checkSupportedEncoding(encoding);
  // Four bytes for the size itself and two for the encoding.
  writeInt(6);
  Write(encoding);
}

EncodingVersion BasicStream::getWriteEncoding() const { return write_.empty() ? encoding_ : write_.back().encoding; }
EncodingVersion BasicStream::getReadEncoding() const { return read_.empty() ? encoding_ : read_.back().encoding; }

EncodingVersion BasicStream::startReadEncaps() {
  const std::int32_t start = pos();
  const std::int32_t size = readInt();
  // The size includes its own four bytes, which are already read, so only size - 4 must be left.
  // Less than 6 couldn't even hold size and encoding.
  if (size < 6 || size - 4 > buffer_.b.remaining()) ThrowOutOfBounds();
  const auto encoding = Read<EncodingVersion>();
  Protocol::checkSupportedEncoding(encoding);
  read_.push_back({start, size, encoding, nullptr});
  return encoding;
}

void BasicStream::endReadEncaps() {
  const std::int32_t end = read_.back().start + read_.back().size;
  // Optional members that nobody asked for may be left, except in encoding 1.0.
  if (read_.back().encoding != Encoding_1_0) {
    skipOpts();
  } else if (pos() + 1 == end) {
    skip(1);  // some peers leave one byte
  }
  // Catches readers that took too little as well as those that went on into what follows. The
  // encapsulation then stays open until the stream is cleared.
  if (pos() != end) throw Rpc::EncapsulationException("The values don't fill their encapsulation.");
  read_.pop_back();
}

EncodingVersion BasicStream::skipEmptyEncaps() {
  if (readInt() != 6) throw Rpc::EncapsulationException("An encapsulation should be empty.");
  // The encoding is returned without a check, here and in skipEncaps, as no value is read by it.
  return Read<EncodingVersion>();
}

EncodingVersion BasicStream::skipEncaps() {
  const std::int32_t size = readInt();
  if (size < 6) ThrowOutOfBounds();
  const auto encoding = Read<EncodingVersion>();
  skip(size - 6);
  return encoding;
}

// Class instances and exceptions. Without an encapsulation, one without header or end holds them.

ClassEncoder& BasicStream::Encoder() {
  // This one has no size in the message, so endWriteEncaps must not be called for it. It stays
  // until the stream is cleared or swapped.
  if (write_.empty()) write_.push_back({0, encoding_, Rpc::FormatType::DefaultFormat, nullptr});
  WriteEncaps& encaps = write_.back();
  // The default is looked up only when the first instance or exception is written. Encapsulations
  // nested in this one take over the result from then on.
  if (encaps.format == Rpc::FormatType::DefaultFormat) encaps.format = context_.defaultFormat;
  // Each encapsulation has an encoder of its own, so instances are not shared between them.
  if (!encaps.encoder) encaps.encoder = ClassEncoder::Make(*this, encaps.encoding, encaps.format);
  return *encaps.encoder;
}

ClassDecoder& BasicStream::Decoder() {
  // Reaches over the whole message, so that code that works out the end from start and size finds
  // its limit.
  if (read_.empty()) read_.push_back({0, buffer_.b.limit(), encoding_, nullptr});
  ReadEncaps& encaps = read_.back();
  if (!encaps.decoder) encaps.decoder = ClassDecoder::Make(*this, encaps.encoding);
  return *encaps.decoder;
}

void BasicStream::writeObject(const Rpc::Object* object) { Encoder().writeObject(object); }
void BasicStream::readObject(const Type& reference, void* place) { Decoder().readObject({&reference, place}); }

void BasicStream::writePendingObjects() {
  if (!write_.empty() && write_.back().encoder) return write_.back().encoder->writePendingObjects();
  // No instance was written, but encoding 1.0 still expects a count at this point. The reader
  // skips it in readPendingObjects.
  if (getWriteEncoding() == Encoding_1_0) writeSize(0);
}

void BasicStream::readPendingObjects() {
  if (!read_.empty() && read_.back().decoder) return read_.back().decoder->readPendingObjects();
  if (getReadEncoding() == Encoding_1_0) skipSize();
}

void BasicStream::writeUserException(const Rpc::UserException& exception) { Encoder().writeUserException(exception); }
void BasicStream::throwException() { Decoder().throwException(); }

void BasicStream::startWriteSlice(std::string_view typeId, std::int32_t compactId, bool last) {
  Encoder().startSlice(typeId, compactId, last);
}
void BasicStream::endWriteSlice() { Encoder().endSlice(); }
void BasicStream::startReadSlice() { Decoder().startSlice(); }
void BasicStream::endReadSlice() { Decoder().endSlice(); }
void BasicStream::writeSlices(std::span<const Rpc::SliceInfo> slices) { Encoder().writeSlices(slices); }

// Optional members

void BasicStream::skipOpt(Rpc::OptionalFormat format) {
  switch (format) {
    case Rpc::OptionalFormat::F1:
    case Rpc::OptionalFormat::F2:
    case Rpc::OptionalFormat::F4:
    case Rpc::OptionalFormat::F8:
      // The number of the format is the exponent: 3 skips 1 << 3 = 8 bytes.
      return skip(1 << static_cast<int>(format));
    case Rpc::OptionalFormat::Size:
      // Here the size is the value itself; for the next format it is the length of what follows.
      return skipSize();
    case Rpc::OptionalFormat::VSize:
      return skip(readSize());
    case Rpc::OptionalFormat::FSize:
      // Always four bytes of length. A negative one fails in readBlob.
      return skip(readInt());
    case Rpc::OptionalFormat::Class:
      // The decoder has to read an instance even when it is unwanted; the empty argument gives it
      // no place to store one.
      return Decoder().readObject({});
  }
}

bool BasicStream::skipOpts() {
  // Needs an open encapsulation, as that alone tells where the members end.
  const std::int32_t end = read_.back().start + read_.back().size;
  while (pos() < end) {
    const std::uint8_t tag = readByte();
    // The end mark has to be recognised first, since its lower bits would otherwise be taken for a
    // format.
    if (tag == 255) return true;
    // The upper five bits hold the number of the member and the lower three its format: 27 is
    // member 3 with format 3. The number 30 says that the real one follows as a size.
    if ((tag & 0xF8) == 0xF0) skipSize();  // the number of the member didn't fit in
    skipOpt(static_cast<Rpc::OptionalFormat>(tag & 7));
  }
  return false;
}

// Compression

std::optional<BasicStream> BasicStream::compress(std::int32_t headerSize, int level) const {
  const auto header = static_cast<std::size_t>(headerSize);
  const std::vector<std::uint8_t> body = Bzip2::Compress(Bytes().subspan(header), level);
  if (body.size() + header >= Bytes().size()) return {};
  BasicStream compressed(context_, encoding_);
  compressed.writeBlob(Bytes().first(header));
  // The size of the whole frame before compression, its header included. uncompress reads it from
  // just behind the header.
  compressed.writeInt(size());
  compressed.writeBlob(body);
  return compressed;
}

BasicStream BasicStream::uncompress(std::int32_t headerSize, std::int32_t messageSizeMax) {
  pos(headerSize);
  const std::int32_t total = readInt();
  if (total <= headerSize) throw Rpc::IllegalMessageSizeException("compressed size <= header size");
  // Checked before decompression, which may need that much memory.
  if (total > messageSizeMax) Ex::throwMemoryLimitException(total, messageSizeMax);
  // The total includes the header, which was never compressed: 100 with a header of 14 leaves 86
  // bytes to expect.
  const auto expected = static_cast<std::size_t>(total - headerSize);
  std::vector<std::uint8_t> body;
  try {
    body = Bzip2::Decompress(readBlob(buffer_.b.remaining()), expected);
  } catch (const DataError&) {
    throw Rpc::CompressionException("A compressed message is damaged.", std::current_exception());
  }
  if (body.size() != expected) throw Rpc::CompressionException("A compressed message is shorter than it says.");
  BasicStream message(context_, encoding_);
  message.writeBlob(Bytes().first(static_cast<std::size_t>(headerSize)));
  message.writeBlob(body);
  message.prepareWrite();  // nothing behind it can be read
  // Has to follow prepareWrite, which puts the position at 0. Reading then starts with the body.
  message.pos(headerSize);
  return message;
}

}  // namespace RpcInternal

namespace Rpc {

// A described instance begins with the Object in it, so that its members can be reached from here.
void Object::writeImpl(RpcInternal::BasicStream& stream) const {
  const ObjectClass& own = Class();
  stream.startWriteSlice(own.typeId, own.compactId, true);
  // The type still has its base here, so the members of all bases go into this one slice, which is
  // therefore marked as the last. Classes with a slice for each base use WriteSlices.
  stream.WriteMembers(own.type, this);
  stream.endWriteSlice();
}

void Object::readImpl(RpcInternal::BasicStream& stream) {
  stream.startReadSlice();
  stream.ReadMembers(Class().type, this);
  stream.endReadSlice();
}

// Those of a base are in a slice of their own.
static Type WithOwnMembers(const ObjectClass& entry) {
  // Works on a copy, as the table of the class is shared. Without a base, WriteMembers and
  // ReadMembers stay within the members of this class.
  Type own = entry.type;
  own.base = nullptr;
  return own;
}

void WriteSlices(RpcInternal::BasicStream& stream, const Object& object, std::span<const ObjectClass* const> classes) {
  for (const ObjectClass* entry : classes) {
    // The last slice is found by comparing pointers, so a class may stand in the list only once.
    stream.startWriteSlice(entry->typeId, entry->compactId, entry == classes.back());
    stream.WriteMembers(WithOwnMembers(*entry), &object);
    stream.endWriteSlice();
  }
}

void ReadSlices(RpcInternal::BasicStream& stream, Object& object, std::span<const ObjectClass* const> classes) {
  // The classes must come in the order in which WriteSlices got them. All slices fill the same
  // object, each its own members.
  for (const ObjectClass* entry : classes) {
    stream.startReadSlice();
    stream.ReadMembers(WithOwnMembers(*entry), &object);
    stream.endReadSlice();
  }
}

std::shared_ptr<Object> DeepCopy(const Object& object) {
  // The class of the original creates the copy, so that it fits the member table by which
  // CopyValue goes.
  std::shared_ptr<Object> copy = object.Class().create();
  CopyValue(object.Class().type, &object, copy.get());
  return copy;
}

}  // namespace Rpc
