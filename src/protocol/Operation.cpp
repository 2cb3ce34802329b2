/*
 * Walks the type descriptions of operations to send, receive, tidy and log their values without
 * knowing their C++ types. `Write` and `Read` move the members first and then the instances among
 * them, both deciding by the type alone. `LeaveOutAbsent` is a separate step for values that have
 * been read in full. The log texts are built member by member, with secrets blanked.
 * `FindOperation` leads from the names in a request to the description that all of this works on.
 */
#include "protocol/Operation.h"

#include "protocol/Containers.h"
#include "rpc/encoding/BasicStream.h"
#include "rpc/encoding/StringUtil.h"
#include "rpc/encoding/ValueWriter.h"

// Set at compile time, so descriptions that are initialized at run time can already refer to it.
constinit const Type Nothing::description = StructType<Nothing>({});

// Whether class instances can be among the values. Those follow behind all values, so who writes or reads them must
// know before the first one.
static bool HoldInstances(const Type& type) {
  // Proxies have the kind `Instance` too, but don't count here. A list of structs with an instance
  // member gives true by way of List, Struct and Instance, even if the list is empty at the time.
  switch (type.kind) {
    case Kind::Instance:
      return !RpcInternal::IsProxy(type);
    case Kind::List:
    case Kind::Dictionary:
      return HoldInstances(*type.element);
    case Kind::Struct:
      return (type.base && HoldInstances(*type.base)) ||
             std::ranges::any_of(type.members, [](const Member& member) { return HoldInstances(*member.type); });
    default:
      return false;
  }
}

std::shared_ptr<void> OperationValues::create() const {
  void* const values = ::operator new(type.size);
  construct(values);
  // A `void*` can't be deleted by itself, so the values are destroyed before their memory is
  // freed. The deleter holds a copy of the function pointer and not `this`, and so doesn't depend
  // on this object's lifetime.
  return {values, [destroy = destroy](void* values) {
            destroy(values);
            ::operator delete(values);
          }};
}

void OperationValues::Write(RpcInternal::BasicStream& stream, const void* values) const {
  stream.WriteMembers(type, values);
  // Decided by the type and not by the values: even when all instances are null, this step takes
  // place. `Read` asks the same question and would lose its place in the stream if the two ever
  // differed.
  if (HoldInstances(type)) stream.writePendingObjects();
}

void OperationValues::Read(RpcInternal::BasicStream& stream, void* values) const {
  stream.ReadMembers(type, values);
  if (HoldInstances(type)) stream.readPendingObjects();
}

// Changes the values in place. Structs are followed through their base and members; nulls are
// removed only from lists, while a null member or dictionary value stays.
void LeaveOutAbsent(const Type& type, void* value) {
  const auto recordAt = [](const Type& reference, const void* place) {
    return static_cast<Rpc::Object*>(const_cast<void*>(reference.instance->get(place)));
  };
  const bool holdsRecords = type.element && type.element->kind == Kind::Instance;
  if (type.kind == Kind::Struct) {
    if (type.base) LeaveOutAbsent(*type.base, value);
    for (const Member& member : type.members) LeaveOutAbsent(*member.type, member.In(value));
  } else if (type.kind == Kind::List && holdsRecords) {
    // The positions are collected first and erased together, since erasing within the loop would
    // shift the elements still to be visited. For {a, null, b, null} `absent` becomes {1, 3} and
    // {a, b} remains; a and b have been through `FillGaps` by then.
    std::vector<std::uint32_t> absent;
    for (std::size_t i = 0; i < type.list->count(value); ++i) {
      if (Rpc::Object* const record = recordAt(*type.element, type.list->element(value, i))) {
        FillGaps(*record);
      } else {
        absent.push_back(static_cast<std::uint32_t>(i));
      }
    }
    if (!absent.empty()) type.list->erase(value, absent);
  } else if (type.kind == Kind::Dictionary && holdsRecords) {
    // The function captures nothing, so the element type travels through the untyped first
    // argument. That is why its const is cast away below and restored here.
    const auto visit = [](void* element, const void*, const void* record) {
      LeaveOutAbsent(*static_cast<const Type*>(element), const_cast<void*>(record));
    };
    type.dictionary->visit(value, const_cast<Type*>(type.element), visit);
  } else if (type.kind == Kind::Instance && !RpcInternal::IsProxy(type)) {
    Rpc::Object* const record = recordAt(type, value);
    // Reached for a null dictionary value or member as well, which is left as it is.
    if (!record) return;
    for (const Member& member : record->Class().type.members) {
      Rpc::Object* const part =
          member.type->kind == Kind::Instance ? recordAt(*member.type, member.In(record)) : nullptr;
      // An instance held directly goes to `FillGaps` and not back into this function. Other
      // members, lists above all, are handled here; a null instance ends at the check above.
      part ? FillGaps(*part) : LeaveOutAbsent(*member.type, member.In(record));
    }
  }
}

// Log texts. They tell how much there is rather than what.

static std::string LogText(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::Text:
      return RpcUtilInternal::StringUtil::escapeControls(*static_cast<const std::string*>(value));
    case Kind::TimeSpan:
      return static_cast<const TimeSpan*>(value)->ToText();
    case Kind::List:
      // Keeps a list that is absent ("null") apart from one that is empty ("0"), for list types
      // that know the difference.
      if (type.list->absent && type.list->absent(value)) return "null";
      return fmt::to_string(type.list->count(value));
    case Kind::Dictionary:
      return fmt::to_string(type.dictionary->count(value));
    case Kind::Instance:
      return type.instance->get(value) ? "exist" : "null";
    case Kind::Struct:
      return std::string(type.name);
    default:
      return RpcInternal::ValueWriter::SingleLine(type, value).value();
  }
}

static std::string LogText(const Operation& operation, const Member& member, const void* values) {
  // The name of a secret stays and its value is never turned into text, as in "session:''".
  const bool isSecret = std::ranges::count(operation.secrets, member.name) > 0;
  return fmt::format("{}:'{}'", member.name, isSecret ? "" : LogText(*member.type, member.In(values)));
}

std::string Operation::BeginText(const void* values) const {
  std::string text;
  // The parameters of the base come first, then the operation's own. Each brings its own leading
  // space, so the text can be appended to a heading as it is.
  for (const Type* type : {in.type.base, &in.type}) {
    if (!type) continue;
    for (const Member& member : type->members) text += ' ' + LogText(*this, member, values);
  }
  return text;
}

std::string Operation::EndText(const void* values) const {
  const std::span members = out.type.members;
  // `back` and `size() - 1` below need at least one member.
  if (members.empty()) return {};
  // The returned value is the last member but is logged first: members {game_tables, ret} give
  // "ret:'SUCCESS' game_tables:'exist'".
  std::string text = LogText(*this, members.back(), values);
  for (const Member& member : members.first(members.size() - 1)) text += ' ' + LogText(*this, member, values);
  return text;
}

const Operation* FindOperation(std::string_view interfaceId, std::string_view name) {
  const auto key = [](const Operation* operation) { return std::pair(operation->interfaceId, operation->name); };
  const auto operations = AllOperations();
  // A binary search, right only while `AllOperations` is sorted by interface and then name. It
  // yields the first entry that isn't smaller, which for an unknown name is a neighbour or the
  // end; hence both checks below, the one for the end first.
  const auto found = std::ranges::lower_bound(operations, std::pair(interfaceId, name), {}, key);
  return found != operations.end() && key(*found) == std::pair(interfaceId, name) ? *found : nullptr;
}
