/*
 * Compares the speed and size of two wire formats on the same made-up characters. MakeRecords
 * builds them as Record objects, and each side turns them into its own kind of message: Ours takes
 * them as they are, Protobuf has Fill copy them by name. The benchmarks are templates over a side
 * and rely on its Message, Make, Write, Bytes and Read. Making the messages stays outside the
 * timed loops, and so does the writing that ReadCharacters needs first.
 */
#include "base/Random.h"
#include "protocol/Characters.h"
#include "protocol/Classes.h"
#include "protocol/Items.h"
#include "protocol/Skills.h"
#include "rpc/encoding/BasicStream.h"

#include <benchmark/benchmark.h>

#include "WireBench.pb.h"

// 10,000 characters with their skills and what they wear. The rival is Protocol Buffers with messages of the same
// members and values. Both write into memory that they keep, and read into fresh objects.
namespace {

using namespace Database::game;
using InternalBase::eDirtyFlag;
using RpcInternal::BasicStream;

struct Record : Rpc::Object {
  std::shared_ptr<t_account_character> account;
  std::shared_ptr<t_character> character;
  List<std::shared_ptr<t_inventory>> items;

  static const Rpc::ObjectClass classInfo;
  const Rpc::ObjectClass& Class() const override { return classInfo; }
};
// Fill goes by this table too, so the name of a member here must also be the name of a field in
// WireBench.proto.
constexpr Member members[] = {MEMBER(Record, account), MEMBER(Record, character), MEMBER(Record, items)};
constexpr Type recordType = StructType<Record>(members);
// constinit makes the compiler set this up, so it is ready before any code runs that registers the
// class.
constinit const Rpc::ObjectClass Record::classInfo{"::Bench::Record", 1, recordType, Rpc::MakeObject<Record>};

template <class T, class Fill>
List<std::shared_ptr<T>> MakeList(int count, Fill fill) {
  std::vector<std::shared_ptr<T>> items;
  for (int i = 0; i < count; ++i) fill(*items.emplace_back(std::make_shared<T>()));
  return items;
}

// The order of the draws is part of the data: a draw added or moved changes the values that come
// after it.
std::shared_ptr<t_character> MakeCharacter(Random& random) {
  auto character = std::make_shared<t_character>();
  character->item_use = MakeList<t_item_use>(1, [&](t_item_use& item) {
    item.item_id = random.Between(1000, 300'000);
    item.count = random.Between(1, 99);
  });
  for (int i = 0; i < 4; ++i) character->customize_data.Items().push_back(random.Between(0, 1'000'000));
  character->skill_list = MakeList<t_character_skill>(5, [&](t_character_skill& skill) {
    // Braces fix the order of the two draws, left to right. As arguments of an ordinary function
    // call, their order would be up to the compiler.
    skill.sub_skill_ids = {random.Between(1000, 90'000), random.Between(1000, 90'000)};
    skill.skill_id = random.Between(1000, 90'000);
    skill.level = random.Between(1, 20);
  });
  character->character_id = random.Between(1, 20);
  character->exp = random.Between(0, 1'000'000'000);
  character->level = static_cast<std::int16_t>(random.Between(1, 80));
  character->selected_skill_group_uid = random.Between(0, 4);
  character->regist_date = DateTime(2020, 1, random.Between(1, 31));
  return character;
}

// Each record makes 21 objects here: itself, the account, the character with one used item and
// five skills, and four worn items with a gem and a skill each.
List<std::shared_ptr<Record>> MakeRecords(int count, Random& random) {
  return MakeList<Record>(count, [&](Record& record) {
    record.account = std::make_shared<t_account_character>();
    record.account->uid = random.Between(1'000'000, 1'000'000'000);
    record.account->character_id = random.Between(1, 20);
    record.account->nick_name = fmt::format("영웅 Hero {}", random.Between(0, 100'000));
    record.character = MakeCharacter(random);
    record.items = MakeList<t_inventory>(4, [&](t_inventory& item) {
      item.gem_sockets = MakeList<t_gem>(1, [&](t_gem& gem) { gem.equip_item_id = random.Between(1000, 300'000); });
      item.skill_list = MakeList<t_skill>(1, [&](t_skill& skill) {
        skill.skill_id = random.Between(1000, 90'000);
        skill.level = random.Between(1, 20);
      });
      item.eflag = eDirtyFlag::CHANGE;
      item.item_uid = random.Between(1'000'000, 1'000'000'000);
      item.item_id = random.Between(1000, 300'000);
      item.count = 1;
      item.enchant_grade = random.Between(0, 15);
    });
  });
}

// The rival's message gets the same values, member by member. It fails where one has no such member.
void Fill(google::protobuf::Message& message, const Type& type, const void* object) {
  using google::protobuf::FieldDescriptor;
  const google::protobuf::Reflection& fields = *message.GetReflection();
  const auto set = [&](const FieldDescriptor* field, const Type& type, const void* value) {
    if (type.kind == Kind::Instance) {
      // The member holds a pointer of some class, and get turns it into a plain object. It must
      // not be null, since its own class says which type Fill goes on with.
      const auto* instance = static_cast<const Rpc::Object*>(type.instance->get(value));
      return Fill(field->is_repeated() ? *fields.AddMessage(&message, field) : *fields.MutableMessage(&message, field),
                  instance->Class().type, instance);
    }
    if (type.kind == Kind::Text) return fields.SetString(&message, field, *static_cast<const std::string*>(value));
    std::int64_t number = 0;
    // Numbers of any width pass through one variable. On a little-endian machine the bytes land at
    // its low end and the rest stays zero, so a two-byte 80 reads as 80.
    std::memcpy(&number, value, type.size);
    switch (field->cpp_type()) {
      case FieldDescriptor::CPPTYPE_INT32:
        if (!field->is_repeated()) return fields.SetInt32(&message, field, static_cast<std::int32_t>(number));
        return fields.AddInt32(&message, field, static_cast<std::int32_t>(number));
      case FieldDescriptor::CPPTYPE_INT64:
        if (!field->is_repeated()) return fields.SetInt64(&message, field, number);
        return fields.AddInt64(&message, field, number);
      default:
        return fields.SetEnumValue(&message, field, static_cast<int>(number));
    }
  };
  for (const Member& member : type.members) {
    const FieldDescriptor* const field = message.GetDescriptor()->FindFieldByName(std::string(member.name));
    if (!field) throw std::logic_error(fmt::format("WireBench.proto lacks {}.", member.name));
    const char* const value = static_cast<const char*>(object) + member.offset;
    if (member.type->kind != Kind::List) {
      set(field, *member.type, value);
      continue;
    }
    // A list becomes a repeated field, to which set adds one element at a time, so an empty list
    // leaves it empty. The cast is there because element takes a pointer that isn't const; nothing
    // is written through it.
    const ListAccess& list = *member.type->list;
    for (std::size_t i = 0; i < list.count(value); ++i) {
      set(field, *member.type->element, list.element(const_cast<char*>(value), i));
    }
  }
}

RpcInternal::StreamContext& Context() {
  static const RpcInternal::ClassRegistry classes([] {
    // The span that the registry gets points into this vector, so it is static and outlives the
    // call. Record joins the protocol's classes because a reader finds classes through the
    // registry.
    static std::vector<const Rpc::ObjectClass*> all(ProtocolClasses().begin(), ProtocolClasses().end());
    all.push_back(&Record::classInfo);
    return std::span<const Rpc::ObjectClass* const>(all);
  }());
  static RpcInternal::StreamContext context(classes);
  return context;
}

// Both sides write and read each message by itself.
struct Ours {
  using Message = List<std::shared_ptr<Record>>;

  static Message Make(List<std::shared_ptr<Record>> records) { return records; }
  void Write(const Message& message) {
    // The stream is used again for each message, so it must be reset first. The pending objects
    // belong inside the encapsulation and have to be written before it ends; Read goes through the
    // same steps in the same order.
    stream.reset();
    stream.startWriteEncaps();
    stream.Write(message);
    stream.writePendingObjects();
    stream.endWriteEncaps();
  }
  ByteSpan Bytes() const { return stream.Bytes(); }
  // The message is local, so the time of a read includes freeing its objects. The same holds for
  // the other side.
  static void Read(std::span<std::uint8_t> bytes) {
    BasicStream stream(Context(), Rpc::Util::currentEncoding, bytes);
    Message message;
    stream.startReadEncaps();
    stream.Read(message);
    stream.readPendingObjects();
    stream.endReadEncaps();
  }

  BasicStream stream{Context()};
};

struct Protobuf {
  using Message = rival::Records;

  static Message Make(const List<std::shared_ptr<Record>>& records) {
    Message message;
    for (const auto& record : records) Fill(*message.add_records(), recordType, record.get());
    return message;
  }
  void Write(const Message& message) { message.SerializeToString(&bytes); }
  ByteSpan Bytes() const { return {reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size()}; }
  static void Read(std::span<std::uint8_t> bytes) {
    Message message;
    if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) {
      throw std::logic_error("The message can't be read.");
    }
  }

  std::string bytes;
};

constexpr int kRecords = 10'000;

template <class Side>
std::vector<typename Side::Message> MakeMessages(int recordsInEach) {
  // Both sides start from the same seed and so draw the same values.
  Random random(1);
  std::vector<typename Side::Message> messages;
  // recordsInEach must divide 10,000: 1 gives 10,000 messages and 1,000 gives 10. With 3 there
  // would be 3,334 messages with 10,002 records, and bytes/record, which divides by kRecords,
  // would be too high.
  for (int i = 0; i < kRecords; i += recordsInEach) messages.push_back(Side::Make(MakeRecords(recordsInEach, random)));
  return messages;
}

template <class Side>
void WriteCharacters(benchmark::State& state) {
  const auto messages = MakeMessages<Side>(static_cast<int>(state.range(0)));
  Side side;
  for (auto _ : state) {
    for (const auto& message : messages) side.Write(message);
  }
}

template <class Side>
void ReadCharacters(benchmark::State& state) {
  std::vector<std::vector<std::uint8_t>> messages;
  Side side;
  double size = 0;
  for (const auto& message : MakeMessages<Side>(static_cast<int>(state.range(0)))) {
    side.Write(message);
    // The bytes are copied out because the next Write uses the same memory again.
    messages.emplace_back(side.Bytes().begin(), side.Bytes().end());
    size += static_cast<double>(side.Bytes().size());
  }
  for (auto _ : state) {
    for (auto& message : messages) Side::Read(message);
  }
  state.counters["bytes/record"] = size / kRecords;
}

// The argument is the number of records in each message.
BENCHMARK(WriteCharacters<Ours>)->Arg(1)->Arg(1'000)->Unit(benchmark::kMillisecond);
BENCHMARK(WriteCharacters<Protobuf>)->Arg(1)->Arg(1'000)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadCharacters<Ours>)->Arg(1)->Arg(1'000)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadCharacters<Protobuf>)->Arg(1)->Arg(1'000)->Unit(benchmark::kMillisecond);

}  // namespace
