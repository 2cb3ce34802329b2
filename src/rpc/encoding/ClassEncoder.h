#pragma once
#include "rpc/encoding/BasicStream.h"

namespace RpcInternal {

// The numbers that instances got in a message.
class InstanceIds {
 public:
  // The instance's number; a new one gets `next`.
  std::int32_t FindOrAdd(const Rpc::Object* object, std::int32_t next);

 private:
  struct Entry {
    const Rpc::Object* object = nullptr;
    std::int32_t id = 0;
  };
  Entry& Place(const Rpc::Object* object);

  std::vector<Entry> entries_ = std::vector<Entry>(16);  // a power of two, at most half full
  std::size_t count_ = 0;
};

// Writes the instances and exceptions of one encapsulation.
class ClassEncoder {
 public:
  static std::unique_ptr<ClassEncoder> Make(BasicStream& stream, Rpc::EncodingVersion encoding, Rpc::FormatType format);
  virtual ~ClassEncoder() = default;

  // An instance that can't come again needs no number of its own.
  virtual void writeObject(const Rpc::Object* object, bool mayRepeat) = 0;
  virtual void writeUserException(const Rpc::UserException& exception) = 0;
  virtual void startSlice(std::string_view typeId, std::int32_t compactId, bool last) = 0;
  virtual void endSlice() = 0;
  virtual void writePendingObjects() {}
  // Slices kept from reading.
  virtual void writeSlices(std::span<const Rpc::SliceInfo> slices) = 0;

 protected:
  explicit ClassEncoder(BasicStream& stream) : stream_(stream) {}
  void WriteExceptionSlice(const Rpc::UserException& exception);
  // The number that a type id got before in this encapsulation; none the first time.
  std::optional<std::int32_t> RegisterTypeId(std::string_view typeId);

  BasicStream& stream_;
  InstanceIds ids_;

 private:
  std::unordered_map<std::string, std::int32_t> typeIds_;
};

}  // namespace RpcInternal
