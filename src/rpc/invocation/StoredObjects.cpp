/*
 * Sets up streams for class instances on the context of a communicator.
 */
#include "rpc/invocation/StoredObjects.h"

#include "rpc/invocation/Communicator.h"
#include "rpc/invocation/Instance.h"

namespace Rpc {

OutputStreamI::OutputStreamI(const Communicator& communicator) : stream_(communicator.getInstance().context) {}

// bytes_ is declared before stream_, so it is already filled when the stream is made over it.
InputStreamI::InputStreamI(const Communicator& communicator, std::vector<std::uint8_t> bytes)
    : bytes_(std::move(bytes)),
      stream_(communicator.getInstance().context, communicator.getInstance().context.defaultEncoding, bytes_) {}

}  // namespace Rpc
