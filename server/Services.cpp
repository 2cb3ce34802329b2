#include "server/Services.h"

#include "protocol/ResultCodes.h"
#include "rpc/encoding/Exceptions.h"
#include "rpc/encoding/Protocol.h"

using RpcInternal::BasicStream;

static constexpr std::int32_t statusOffset = 18;

// The objects that clients can call, each with its interface.
static constexpr std::pair<std::string_view, std::string_view> objects[] = {{"G", "::GameSlice::GameServer"}};

static Rpc::Current ReadCurrent(BasicStream& request) {
  Rpc::Current current;
  current.requestId = request.readInt();
  request.Read(current.id);
  const auto facets = request.Read<std::vector<std::string>>();
  if (facets.size() > 1) throw Rpc::MarshalException("A request names more than one facet.");
  if (!facets.empty()) current.facet = facets[0];
  current.operation = request.readString();
  current.mode = static_cast<Rpc::OperationMode>(request.readByte());
  current.ctx = request.Read<Dictionary<std::string, std::string>>().Items();
  return current;
}

static std::string_view InterfaceOf(const Rpc::Current& current) {
  const auto object = std::ranges::find(objects, current.id.name, [](const auto& entry) { return entry.first; });
  if (object == std::end(objects) || !current.id.category.empty()) {
    throw Rpc::ObjectNotExistException(current.id, current.facet, current.operation);
  }
  if (!current.facet.empty()) throw Rpc::FacetNotExistException(current.id, current.facet, current.operation);
  return object->second;
}

static void WriteStatus(BasicStream& reply, ReplyStatus status) { reply.writeByte(static_cast<std::uint8_t>(status)); }

template <class Write>
static void WriteResults(BasicStream& reply, Rpc::EncodingVersion encoding, ReplyStatus status, Write write) {
  WriteStatus(reply, status);
  reply.startWriteEncaps(encoding, Rpc::FormatType::DefaultFormat);
  write();
  reply.endWriteEncaps();
}

// What every object answers.
static bool AnswerBuiltIn(const Rpc::Current& current, std::string_view interfaceId, BasicStream& request,
                          BasicStream& reply) {
  const std::vector<std::string> ids{std::string(interfaceId), "::Rpc::Object"};
  const auto answer = [&](auto write) {
    request.endReadEncaps();
    WriteResults(reply, current.encoding, ReplyStatus::Ok, write);
    return true;
  };
  if (current.operation == "rpc_ping") return answer([] {});
  if (current.operation == "rpc_id") return answer([&] { reply.writeString(ids[0]); });
  if (current.operation == "rpc_ids") return answer([&] { reply.Write(ids); });
  if (current.operation != "rpc_isA") return false;
  const bool isA = std::ranges::count(ids, request.readString()) > 0;
  return answer([&] { reply.writeBool(isA); });
}

// Writes why a request failed. A handler raises what the client shall hear; a user exception is sent as if the
// operation declared it.
static void WriteFailure(const Rpc::Current& current, BasicStream& reply, std::exception_ptr failure) {
  const auto writeText = [&](ReplyStatus status, std::string_view text) {
    WriteStatus(reply, status);
    reply.writeString(text);
  };
  const auto writeRequest = [&](ReplyStatus status, const Rpc::RequestFailedException& exception) {
    WriteStatus(reply, status);
    reply.Write(exception.id.name.empty() ? current.id : exception.id);
    const std::string& facet = exception.facet.empty() ? current.facet : exception.facet;
    reply.Write(facet.empty() ? std::vector<std::string>() : std::vector{facet});
    reply.writeString(exception.operation.empty() ? current.operation : exception.operation);
  };
  try {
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
    writeText(ReplyStatus::UnknownLocalException, fmt::format("{}\n{}", exception.rpc_name(), exception.what()));
  } catch (const std::exception& exception) {
    writeText(ReplyStatus::UnknownException, exception.what());
  }
}

void Services::Set(const Operation& operation, Handler handler) {
  const std::lock_guard lock(mutex_);
  handlers_[&operation] = std::move(handler);
}

Services::Handler Services::Find(const Operation& operation) const {
  const std::lock_guard lock(mutex_);
  const auto found = handlers_.find(&operation);
  return found == handlers_.end() ? nullptr : found->second;
}

std::optional<BasicStream> Services::Serve(BasicStream& request,
                                           const std::function<void(ReceivedCall)>& received) const {
  Rpc::Current current = ReadCurrent(request);
  BasicStream reply(context_, Rpc::Util::Encoding_1_0);
  reply.writeBlob(RpcInternal::Protocol::replyHdr);
  reply.writeInt(current.requestId);
  try {
    current.encoding = request.startReadEncaps();
    Answer(current, request, reply, received);
  } catch (...) {
    reply.clear();
    reply.resize(statusOffset, false);
    WriteFailure(current, reply, std::current_exception());
  }
  if (current.requestId == 0) return {};
  return reply;
}

void Services::Answer(const Rpc::Current& current, BasicStream& request, BasicStream& reply,
                      const std::function<void(ReceivedCall)>& received) const {
  const std::string_view interfaceId = InterfaceOf(current);
  if (AnswerBuiltIn(current, interfaceId, request, reply)) return;
  const Operation* const operation = FindOperation(interfaceId, current.operation);
  if (!operation) throw Rpc::OperationNotExistException(current.id, current.facet, current.operation);

  const std::shared_ptr<void> in = operation->in.create();
  operation->in.Read(request, in.get());
  request.endReadEncaps();
  received({0, current, operation, in});

  const Handler handler = Find(*operation);
  const std::shared_ptr<const void> out = handler ? handler(in.get()) : EmptySuccess(*operation);
  WriteResults(reply, current.encoding, ReplyStatus::Ok, [&] { operation->out.Write(reply, out.get()); });
}

std::shared_ptr<void> Services::EmptySuccess(const Operation& operation) {
  std::shared_ptr<void> out = operation.out.create();
  for (const Member& member : operation.out.type.members) {
    void* const value = static_cast<char*>(out.get()) + member.offset;
    if (member.type->kind == Kind::Instance) {
      const auto& reference = static_cast<const Rpc::ReferenceType&>(*member.type->instance);
      reference.set(value, reference.expected()->create());
    } else if (member.type == &TypeFor<GameSlice::eErrorCode>::type) {
      *static_cast<GameSlice::eErrorCode*>(value) = GameSlice::eErrorCode::SUCCESS;
    } else if (member.name == "ret" && member.type->kind == Kind::Bool) {
      *static_cast<bool*>(value) = true;
    }
  }
  return out;
}
