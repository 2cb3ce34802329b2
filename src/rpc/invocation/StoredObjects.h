#pragma once
#include "rpc/encoding/BasicStream.h"

#include <memory>
#include <vector>

// Class instances outside of any message, to be kept on the device: with the encoding of a communicator, which must
// outlive these.
namespace Rpc {

class Communicator;

class OutputStreamI {
 public:
  explicit OutputStreamI(const Communicator& communicator);

  void writeObject(const Object* object) { stream_.writeObject(object); }
  void writePendingObjects() { stream_.writePendingObjects(); }  // behind the last one
  std::vector<std::uint8_t> finished() const { return {stream_.Bytes().begin(), stream_.Bytes().end()}; }

 private:
  RpcInternal::BasicStream stream_;
};

// Throws Rpc::MarshalException, or a class derived from it, where the bytes hold something else.
class InputStreamI {
 public:
  InputStreamI(const Communicator& communicator, std::vector<std::uint8_t> bytes);

  // `place` is set at the latest by `readPendingObjects`, and must stay where it is until then.
  template <class T>
  void readObject(std::shared_ptr<T>& place) {
    stream_.readObject(place);
  }
  void readPendingObjects() { stream_.readPendingObjects(); }

 private:
  std::vector<std::uint8_t> bytes_;
  RpcInternal::BasicStream stream_;
};

}  // namespace Rpc
