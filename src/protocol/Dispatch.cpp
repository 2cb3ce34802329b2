/*
 * Turns one request into its reply: it reads whom the request is for, finds the object and
 * operation, decodes the parameters, lets the served object run the call and encodes the results.
 * Whatever is thrown once the request's head is read becomes a failure status in the reply in
 * place of the results. An observer, if there is one, and the failed callback are told along the
 * way.
 */
#include "protocol/Dispatch.h"

#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"
#include "rpc/invocation/Retry.h"
#include "rpc/transport/Instrumentation.h"

using Rpc::Instrumentation::DispatchObserver;
using RpcInternal::BasicStream;
using RpcInternal::Protocol::ReplyStatus;

// The status byte follows the reply header and the four-byte request number. Failures cut the
// reply back to this length, and observers are given the size from here on.
static constexpr std::int32_t statusOffset = 18;

// The reads follow the order on the wire and can't be rearranged. Encoding and connection are
// filled in by Dispatch.
static Rpc::Current ReadCurrent(BasicStream& request, std::int32_t requestId) {
  Rpc::Current current;
  current.requestId = requestId;
  request.Read(current.id);
  const auto facets = request.Read<std::vector<std::string>>();
  // The facet travels as a list of none or one; an empty list means the default facet, an empty
  // name.
  if (facets.size() > 1) throw Rpc::MarshalException("A request names more than one facet.");
  if (!facets.empty()) current.facet = facets[0];
  current.operation = request.readOperation();
  // Any byte is taken over here; CheckMode refuses the unknown ones for declared operations.
  current.mode = static_cast<Rpc::OperationMode>(request.readByte());
  current.ctx = request.Read<Dictionary<std::string, std::string>>().Items();
  return current;
}

static void CheckMode(Rpc::OperationMode expected, Rpc::OperationMode received) {
  using enum Rpc::OperationMode;
  // A caller may still say Nonmutating for an operation that is declared Idempotent, but not the
  // other way round.
  if (received == expected || (expected == Idempotent && received == Nonmutating)) return;
  constexpr std::string_view names[] = {"::Rpc::Normal", "::Rpc::Nonmutating", "::Rpc::Idempotent"};
  const auto name = [&](Rpc::OperationMode mode) {
    const auto index = static_cast<std::size_t>(mode);
    // The received mode can be any byte, so the index is checked before the name is looked up.
    return index < std::size(names) ? names[index] : "???";
  };
  throw Rpc::MarshalException(
      fmt::format("unexpected operation mode. expected = {} received = {}", name(expected), name(received)));
}

static void WriteStatus(BasicStream& reply, ReplyStatus status) { reply.writeByte(static_cast<std::uint8_t>(status)); }

template <class Write>
static void WriteResults(BasicStream& reply, Rpc::EncodingVersion encoding, ReplyStatus status, Write write,
                         Rpc::FormatType format = Rpc::FormatType::DefaultFormat) {
  WriteStatus(reply, status);
  reply.startWriteEncaps(encoding, format);
  write();
  reply.endWriteEncaps();
}

// What every object answers.
static bool AnswerBuiltIn(const Rpc::Current& current, std::string_view interfaceId, BasicStream& request,
                          BasicStream& reply) {
  std::string_view ids[] = {interfaceId, "::Rpc::Object"};
  // The ids are sent in sorted order, whichever of the two comes first.
  std::ranges::sort(ids);
  const auto answer = [&](auto write) {
    // Ends the reading of parameters, so an operation that has any must read them before it calls
    // this, as rpc_isA does.
    request.endReadEncaps();
    WriteResults(reply, current.encoding, ReplyStatus::Ok, write);
    return true;
  };
  if (current.operation == "rpc_ping") return answer([] {});
  if (current.operation == "rpc_id") return answer([&] { reply.writeTypeId(interfaceId); });
  if (current.operation == "rpc_ids") {
    return answer([&] {
      reply.writeSize(std::size(ids));
      for (const std::string_view id : ids) reply.writeTypeId(id);
    });
  }
  if (current.operation != "rpc_isA") return false;
  const bool isA = std::ranges::count(ids, request.readTypeId()) > 0;
  return answer([&] { reply.writeBool(isA); });
}

static void Answer(const Rpc::Current& current, BasicStream& request, BasicStream& reply,
                   const ServedObjects& objects) {
  const bool hasFacets = static_cast<bool>(objects.facetOf);
  // With facetOf set, a missing facet is that function's to report. Otherwise an object has only
  // the default facet, and the check for it comes after the one for the object.
  const std::string_view interfaceId =
      hasFacets ? objects.facetOf(current.id, current.facet) : objects.interfaceOf(current.id);
  if (interfaceId.empty()) throw Rpc::ObjectNotExistException();
  if (!hasFacets && !current.facet.empty()) throw Rpc::FacetNotExistException();
  // Comes before the lookup, so objects answer these operations without declaring them.
  if (AnswerBuiltIn(current, interfaceId, request, reply)) return;
  const Operation* const operation = FindOperation(interfaceId, current.operation);
  if (!operation) throw Rpc::OperationNotExistException();
  CheckMode(operation->mode, current.mode);

  std::shared_ptr<void> in = operation->in.create();
  operation->in.Read(request, in.get());
  // The parameters are read to the end before the call, so a request that can't be decoded never
  // reaches the object.
  request.endReadEncaps();
  const std::shared_ptr<const void> out = objects.call(current, *operation, std::move(in));
  WriteResults(
      reply, current.encoding, ReplyStatus::Ok, [&] { operation->out.Write(reply, out.get()); }, operation->format);
}

// Writes why a request failed. A user exception is sent as if the operation declared it.
static void WriteFailure(const Rpc::Current& current, BasicStream& reply, const std::exception_ptr& failure) {
  const auto writeText = [&](ReplyStatus status, std::string_view text) {
    WriteStatus(reply, status);
    reply.writeString(text);
  };
  const auto writeRequest = [&](ReplyStatus status, const Rpc::RequestFailedException& exception) {
    WriteStatus(reply, status);
    // What the exception leaves empty is filled in from the request, so code below can throw it
    // without details.
    reply.Write(exception.id.name.empty() ? current.id : exception.id);
    const std::string& facet = exception.facet.empty() ? current.facet : exception.facet;
    reply.Write(facet.empty() ? std::vector<std::string>() : std::vector{facet});
    reply.writeOperation(exception.operation.empty() ? current.operation : exception.operation);
  };
  try {
    // Rethrowing lets the catch clauses sort the failure by type. The special ones have to stay
    // above Rpc::UserException, Rpc::Exception and std::exception, or the general ones would take
    // them.
    std::rethrow_exception(failure);
  } catch (const Rpc::ObjectNotExistException& exception) {
    writeRequest(ReplyStatus::ObjectNotExist, exception);
  } catch (const Rpc::FacetNotExistException& exception) {
    writeRequest(ReplyStatus::FacetNotExist, exception);
  } catch (const Rpc::OperationNotExistException& exception) {
    writeRequest(ReplyStatus::OperationNotExist, exception);
  } catch (const Rpc::UnknownLocalException& exception) {
    writeText(ReplyStatus::UnknownLocalException, exception.unknown);
  } catch (const Rpc::UnknownUserException& exception) {
    writeText(ReplyStatus::UnknownUserException, exception.unknown);
  } catch (const Rpc::UnknownException& exception) {
    writeText(ReplyStatus::UnknownException, exception.unknown);
  } catch (const Rpc::UserException& exception) {
    WriteResults(reply, current.encoding, ReplyStatus::UserException, [&] { reply.writeUserException(exception); });
  } catch (const Rpc::Exception& exception) {
    // Other exceptions of the runtime have no status of their own, so the name and text go to the
    // caller as a string.
    writeText(ReplyStatus::UnknownLocalException, fmt::format("{}\n{}", exception.rpc_name(), exception.what()));
  } catch (const std::exception& exception) {
    writeText(ReplyStatus::UnknownException, exception.what());
  }
}

static std::shared_ptr<DispatchObserver> Observe(const BasicStream& request, const Rpc::Current& current,
                                                 std::int32_t size) {
  const auto& observers = request.context().observer;
  // Null both where no observers are set up and where they don't care for this request; Dispatch
  // checks for it before each use.
  const auto observer = observers ? observers->getDispatchObserver(current, size) : nullptr;
  if (observer) observer->attach();
  return observer;
}

// Exceptions that belong to an interface are counted apart from real failures, which are reported
// by name.
static void Tell(DispatchObserver& observer, const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const Rpc::UserException&) {
    observer.userException();
  } catch (...) {
    observer.failed(RpcInternal::NameOf(failure));
  }
}

std::optional<BasicStream> Dispatch(BasicStream& request, std::int32_t requestId, const ServedObjects& objects,
                                    std::shared_ptr<RpcInternal::Connection> connection) {
  // Taken before anything is read, so that it covers the request's head too.
  const std::int32_t size = request.size() - request.pos();
  // Stands outside the try block: if this fails, it isn't known whom to answer for, and the
  // exception goes to the caller.
  Rpc::Current current = ReadCurrent(request, requestId);
  current.con = std::move(connection);
  const std::shared_ptr<DispatchObserver> observer = Observe(request, current, size);
  BasicStream reply(request.context(), Rpc::Util::Encoding_1_0);
  reply.writeBlob(RpcInternal::Protocol::replyHdr);
  reply.writeInt(requestId);
  try {
    current.encoding = request.startReadEncaps();
    Answer(current, request, reply, objects);
  } catch (...) {
    const std::exception_ptr failure = std::current_exception();
    if (observer) Tell(*observer, failure);
    if (objects.failed) objects.failed(current, failure);
    // Results may be partly written by now. Only the header and number are kept, and the failure's
    // status takes the place of the old one.
    reply.clear();
    reply.resize(statusOffset, false);
    WriteFailure(current, reply, failure);
  }
  if (observer) {
    if (requestId != 0) observer->reply(reply.size() - statusOffset);
    observer->detach();
  }
  // For the number 0 the call has run and failures were reported; only the reply is dropped.
  if (requestId == 0) return {};
  return reply;
}
