#pragma once
#include "base/DateTime.h"
#include "base/List.h"
#include "rpc/encoding/ByteBuffer.h"
#include "rpc/encoding/StreamContext.h"

#include <array>
#include <optional>
#include <variant>

namespace RpcInternal {

class ClassEncoder;
class ClassDecoder;

// A message, written or read value by value. What a member table describes goes through `Write` and `Read`; the other
// operations are what those consist of. Whatever reads throws an Rpc::MarshalException, or a class derived from it,
// where the message doesn't hold what it should. One thread at a time uses a stream.
class BasicStream {
 public:
  explicit BasicStream(StreamContext& context) : BasicStream(context, context.defaultEncoding) {}
  BasicStream(StreamContext& context, Rpc::EncodingVersion encoding);
  // Reads a given message, which must outlive the stream.
  BasicStream(StreamContext& context, Rpc::EncodingVersion encoding, std::span<std::uint8_t> message);
  BasicStream(BasicStream&& other) noexcept;  // takes the message; open encapsulations are forgotten
  ~BasicStream();

  StreamContext& context() const { return context_; }
  Buffer& getBuffer() { return buffer_; }
  std::int32_t pos() const { return buffer_.b.position(); }
  void pos(std::int32_t position) { buffer_.b.position(position); }
  std::int32_t size() const { return buffer_.size(); }
  bool isEmpty() const { return buffer_.empty(); }
  ByteSpan Bytes() const { return {buffer_.b.rawBytes(), static_cast<std::size_t>(buffer_.size())}; }

  void resize(std::int32_t size, bool reading);  // the position is then behind the last byte
  void reset();                                  // for the next message
  void clear();                                  // forgets open encapsulations, and keeps the bytes
  void swap(BasicStream& other);                 // exchanges the messages
  Buffer& prepareWrite();                        // for sending what was written

  // Values of any described type.
  template <class T>
  void Write(const T& value) {
    WriteValue(TypeFor<T>::type, &value);
  }
  template <class T>
  void Read(T& value) {
    ReadValue(TypeFor<T>::type, &value);
  }
  template <class T>
  T Read() {
    T value{};
    Read(value);
    return value;
  }
  void WriteValue(const Type& type, const void* value);
  void ReadValue(const Type& type, void* value);
  void WriteMembers(const Type& type, const void* object);
  void ReadMembers(const Type& type, void* object);

  void writeBool(bool value) { Put<std::uint8_t>(value); }
  void writeByte(std::uint8_t value) { Put(value); }
  void writeShort(std::int16_t value) { Put(value); }
  void writeInt(std::int32_t value) { Put(value); }
  void writeLong(std::int64_t value) { Put(value); }
  void writeFloat(float value) { Put(value); }
  void writeDouble(double value) { Put(value); }
  bool readBool() { return Get<std::uint8_t>() == 1; }
  std::uint8_t readByte() { return Get<std::uint8_t>(); }
  std::int16_t readShort() { return Get<std::int16_t>(); }
  std::int32_t readInt() { return Get<std::int32_t>(); }
  std::int64_t readLong() { return Get<std::int64_t>(); }
  float readFloat() { return Get<float>(); }
  double readDouble() { return Get<double>(); }

  // Writes over what stands there.
  void rewriteByte(std::uint8_t value, std::int32_t position) { Rewrite(&value, 1, position); }
  void rewriteInt(std::int32_t value, std::int32_t position) { Rewrite(&value, 4, position); }

  // Counts and lengths: one byte below 255, five from there.
  void writeSize(std::int32_t size) {
    if (size < 255) return Put(static_cast<std::uint8_t>(size));
    WriteLongSize(size);
  }
  std::int32_t readSize() {
    const std::uint8_t size = Get<std::uint8_t>();
    return size < 255 ? size : ReadLongSize();
  }
  void skipSize() { readSize(); }
  // A count of elements of at least `minSize` bytes. Counts that the message can't hold, those of enclosing lists
  // included, are refused before anybody takes memory for them.
  std::int32_t readAndCheckSeqSize(std::int32_t minSize);

  void writeBlob(ByteSpan bytes);
  ByteSpan readBlob(std::int64_t size);  // points into the message
  void skip(std::int64_t size) { readBlob(size); }

  void writeString(std::string_view text);  // throws Rpc::MarshalException for malformed UTF-8
  std::string readString();

  // As an enumeration with that greatest value travels. Values read are not checked against the enumeration.
  void writeEnum(std::int32_t value, std::int32_t largest);
  std::int32_t readEnum(std::int32_t largest);

  // Values with a mark of their kind in front, or none. Members have only times among them.
  using Colour = std::array<float, 4>;
  using Vector = std::array<float, 3>;
  using Serializable = std::variant<std::monostate, DateTime, TimeSpan, Colour, Vector>;
  void writeSerializable(const Serializable& value);
  Serializable readSerializable();
  void writeSerializable(std::optional<DateTime> time);
  void writeSerializable(DateTime time) { writeSerializable(std::optional(time)); }
  void writeSerializable(TimeSpan span);
  std::optional<DateTime> readDateTime();
  std::optional<TimeSpan> readTimeSpan();

  // The type ids of the run time's own classes begin differently on the wire.
  void writeTypeId(std::string_view typeId);
  std::string readTypeId();
  // So do the names of the operations that every object has: "rpc_ping".
  void writeOperation(std::string_view name);
  std::string readOperation();

  // Encapsulations: values with their size and encoding in front. They can be nested.
  void startWriteEncaps();  // as the enclosing one
  void startWriteEncaps(Rpc::EncodingVersion encoding, Rpc::FormatType format);
  void endWriteEncaps();
  void writeEmptyEncaps(Rpc::EncodingVersion encoding);
  Rpc::EncodingVersion getWriteEncoding() const;
  Rpc::EncodingVersion startReadEncaps();
  void endReadEncaps();
  Rpc::EncodingVersion skipEmptyEncaps();
  Rpc::EncodingVersion skipEncaps();
  Rpc::EncodingVersion getReadEncoding() const;
  std::int32_t getReadEncapsSize() const { return read_.back().size - 6; }

  // Class instances. A reference that was read is complete only after `readPendingObjects`, and its place must stay
  // where it is until then. Both end a list of parameters that holds any.
  void writeObject(const Rpc::Object* object);
  void readObject(const Type& reference, void* place);
  template <class T>
  void readObject(std::shared_ptr<T>& place) {
    readObject(TypeFor<std::shared_ptr<T>>::type, &place);
  }
  void writePendingObjects();
  void readPendingObjects();

  void writeUserException(const Rpc::UserException& exception);
  [[noreturn]] void throwException();

  // Around the members of one class, in Rpc::Object::writeImpl and readImpl.
  void startWriteSlice(std::string_view typeId, std::int32_t compactId, bool last);
  void endWriteSlice();
  void startReadSlice();
  void endReadSlice();
  void writeSlices(std::span<const Rpc::SliceInfo> slices);  // as they were received

  // Skips a value of that format, or all optional members that are left; true when these had an end mark.
  void skipOpt(Rpc::OptionalFormat format);
  bool skipOpts();

  // A frame with the part behind its header compressed, or none where that doesn't make it smaller.
  std::optional<BasicStream> compress(std::int32_t headerSize, int level) const;
  // The frame that was compressed. Its header is still that of the compressed one.
  BasicStream uncompress(std::int32_t headerSize, std::int32_t messageSizeMax);

 private:
  struct WriteEncaps {
    std::int32_t start;
    Rpc::EncodingVersion encoding;
    Rpc::FormatType format;
    std::unique_ptr<ClassEncoder> encoder;
  };
  struct ReadEncaps {
    std::int32_t start;
    std::int32_t size;
    Rpc::EncodingVersion encoding;
    std::unique_ptr<ClassDecoder> decoder;
  };

  template <class Number>
  void Put(Number number) {
    buffer_.expand(sizeof number);
    std::memcpy(buffer_.b.Room(sizeof number), &number, sizeof number);
  }
  template <class Number>
  Number Get() {
    if (static_cast<std::size_t>(buffer_.b.remaining()) < sizeof(Number)) [[unlikely]]
      ThrowOutOfBounds();
    Number number;
    std::memcpy(&number, buffer_.b.Take(sizeof number).data(), sizeof number);
    return number;
  }
  [[noreturn]] static void ThrowOutOfBounds();

  void WriteLongSize(std::int32_t size);
  std::int32_t ReadLongSize();
  void Rewrite(const void* bytes, std::size_t count, std::int32_t position);
  void WriteList(const Type& type, const void* list);
  void ReadList(const Type& type, void* list);
  void WriteDictionary(const Type& type, const void* dictionary);
  void ReadDictionary(const Type& type, void* dictionary);
  void WriteTicks(std::uint8_t kind, std::int64_t ticks);
  std::int64_t ReadTicks(std::uint8_t kind);
  ClassEncoder& Encoder();
  ClassDecoder& Decoder();

  StreamContext& context_;
  Rpc::EncodingVersion encoding_;  // where no encapsulation is open
  Buffer buffer_;
  std::vector<WriteEncaps> write_;
  std::vector<ReadEncaps> read_;
  std::int64_t startSeq_ = -1;  // where the present run of nested lists began, and what they need at least
  std::int64_t minSeqSize_ = 0;
};

}  // namespace RpcInternal

namespace Rpc {

// The slices of an instance whose class has bases: its own first.
void WriteSlices(RpcInternal::BasicStream& stream, const Object& object, std::span<const ObjectClass* const> classes);
void ReadSlices(RpcInternal::BasicStream& stream, Object& object, std::span<const ObjectClass* const> classes);

}  // namespace Rpc
