#pragma once
#include "rpc/encoding/BasicStream.h"

#include <deque>

namespace RpcInternal {

// Where a reference to an instance belongs.
struct Place {
  const Type* reference = nullptr;  // none: the instance is dropped
  void* target = nullptr;

  const Rpc::ObjectClass* Expected() const;  // none for any
  // Throws Rpc::UnexpectedObjectException for an instance of another class than the place is for.
  void Set(const std::shared_ptr<Rpc::Object>& object) const;
};

// Reads the instances and exceptions of one encapsulation.
class ClassDecoder {
 public:
  static std::unique_ptr<ClassDecoder> Make(BasicStream& stream, Rpc::EncodingVersion encoding);
  virtual ~ClassDecoder() = default;

  virtual void readObject(Place place) = 0;
  [[noreturn]] virtual void throwException() = 0;
  virtual void startSlice() = 0;
  virtual void endSlice() = 0;
  virtual void readPendingObjects() = 0;

 protected:
  explicit ClassDecoder(BasicStream& stream) : stream_(stream) {}

  // The members of an instance whose first header was read.
  virtual void ReadSlices(Rpc::Object& object) { object.readImpl(stream_); }

  // A type id, or the number that it got earlier in this encapsulation.
  std::string ReadTypeId(bool isIndex);
  // Now, or as soon as that instance is there.
  void Patch(std::int32_t id, Place place);
  const std::shared_ptr<Rpc::Object>& Unmarshal(std::int32_t id, std::shared_ptr<Rpc::Object>&& object);
  // Throws where a reference leads to an instance that never came.
  void CheckAllPatched() const;
  // Throws for what can't name a class. Only those that this program doesn't know need it.
  static void CheckTypeId(const std::string& typeId, bool isObject);
  // Reads the exception of that type id; null when this program has no such exception.
  std::unique_ptr<Rpc::UserException> ReadIfKnown(const std::string& typeId);

  BasicStream& stream_;

 private:
  std::deque<std::shared_ptr<Rpc::Object>> instances_;  // by their number; they stay where they are as it grows
  std::unordered_map<std::int32_t, std::vector<Place>> waiting_;
  std::vector<std::string> typeIds_;
};

}  // namespace RpcInternal
