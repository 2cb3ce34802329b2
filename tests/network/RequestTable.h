#pragma once
#include "base/Bzip2.h"
#include "base/JsonValues.h"
#include "core/DataManager.h"
#include "network/AllRequests.h"
#include "network/NetworkManager.h"
#include "protocol/Battles.h"
#include "protocol/GameServer.h"
#include "protocol/Guild.h"
#include "protocol/PlayerState.h"
#include "server/StandInServer.h"
#include "tests/core/Boot.h"

#include <nlohmann/json.hpp>
#include <thread>

// Values as short texts: [1,2] for a list, {1,"a"} for a structure, and of instances their content or just "exist".
inline std::string Shown(const Type& type, const void* value, bool hasContent) {
  std::string text;
  const auto add = [&](const Type& part, const void* from) {
    text += (text.empty() ? "" : ",") + Shown(part, from, hasContent);
  };
  switch (type.kind) {
    case Kind::Instance: {
      const auto* const object = static_cast<const Rpc::Object*>(type.instance->get(value));
      if (!object) return "none";
      return hasContent ? Shown(object->Class().type, object, true) : "exist";
    }
    case Kind::Struct:
      if (type.base) add(*type.base, value);
      for (const Member& member : type.members) add(*member.type, static_cast<const char*>(value) + member.offset);
      return "{" + text + "}";
    case Kind::List:
      for (std::size_t i = 0; i < type.list->count(value); ++i) {
        add(*type.element, type.list->element(const_cast<void*>(value), i));
      }
      return "[" + text + "]";
    default: {
      const Json json = ToJson(type, value);
      return type.kind == Kind::Enum && json.is_string() ? json.get<std::string>() : json.dump();
    }
  }
}

// Turns into any callback, and writes down what that is told: "true", "7, [1,2], exist, false".
class Hear {
 public:
  Hear(Ref<SceneObject> owner, std::vector<std::string>& heard) : owner_(owner), heard_(&heard) {}

  template <class... Arguments>
  operator Callback<Arguments...>() const {
    return {owner_, [heard = heard_](const Arguments&... arguments) {
              std::string text;
              ((text += (text.empty() ? "" : ", ") + Text(arguments)), ...);
              heard->push_back(text);
            }};
  }

 private:
  template <class T>
  static std::string Text(const T& value) {
    if constexpr (std::same_as<T, std::exception_ptr>) {
      return value ? "failure" : "no failure";
    } else if constexpr (requires { TypeFor<T>::type; }) {
      return Shown(TypeFor<T>::type, &value, false);
    } else {
      return "...";  // a structure of the client's own: the wrapper's test looks into it
    }
  }

  Ref<SceneObject> owner_;
  std::vector<std::string>* heard_;
};

// One request, and what its callbacks are told for each result.
struct RequestCase {
  std::function<void(AllRequests&, const Hear&)> ask;
  std::string sent;     // "CompanionSummon 7": operation and own parameters
  std::string success;  // "true"
  std::string failure;
  std::vector<std::pair<GameSlice::eErrorCode, std::string>> others = {};
};

// Asks the stand-in server for everything in a table. It answers each value with its place in the list of results: the
// second one is 2, "2", [2] or an instance. Changes of the player's state must have come before a callback hears.
class RequestTableTest : public BootTest {
 protected:
  static constexpr int lui = 1001, mb_lui = 1002, e_lui = 1003, uid = 1004, g_lui = 1005;

  RequestTableTest() {
    Global::ManagerMakers = AllManagers();
    root = SceneObject::Create("Global");
    root->Add<NetworkManagerSetting>()->InvocationTimeout = 2000;  // a busy machine answers within it
    Boot(root);
    network = Global::NetworkManager();
    requests = &Requests<AllRequests>();
    network->NetworkHostSetting("127.0.0.1", server.port());
    server.OnOther([this](const ::Operation& operation, const void*) { return Answer(operation); });
  }

  void Check(const std::vector<RequestCase>& cases) {
    for (const RequestCase& test : cases) {
      auto answers = test.others;
      answers.insert(answers.begin(),
                     {{GameSlice::eErrorCode::SUCCESS, test.success}, {GameSlice::eErrorCode::FAILURE, test.failure}});
      for (const auto& [code, expected] : answers) {
        ResetState();
        result = code;
        heard.clear();
        test.ask(*requests, {root, heard});
        Wait();
        const auto calls = server.TakeCalls();
        EXPECT_EQ(calls.empty() ? "" : Sent(calls.back()), test.sent);
        EXPECT_EQ(heard, std::vector{expected}) << test.sent << ", result " << static_cast<int>(code);
      }
    }
  }

  // Runs frames until the request has ended. Longer ones make the client's time pass faster than that of its
  // connections.
  void Wait(double frameLength = 0.001) {
    for (int frame = 0; frame < 10'000 && network->IsNotworkProcessing(); ++frame) {
      world.RunFrame(frameLength);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  }

  // Begins a game of some kind in the player's state.
  using GameTables = DataManager::GameTables;
  template <class Record>
  static void OpenGame(std::shared_ptr<Record> GameTables::* record, std::string id) {
    auto& game = Global::DataManager()->GameDataTable().get()->*record;
    game = std::make_shared<Record>();
    game->game_aoid = std::move(id);
  }

  StandInServer server;
  Ref<SceneObject> root;
  NetworkManager* network = nullptr;
  AllRequests* requests = nullptr;
  std::atomic<GameSlice::eErrorCode> result = GameSlice::eErrorCode::SUCCESS;
  std::vector<std::string> heard;

 private:
  static void ResetState() {
    DataManager& data = *Global::DataManager();
    data.InitGameDataTables();
    auto& state = *data.GameDataTable();
    state.last_update_increment = lui;
    state.mail_box_last_update_increment = mb_lui;
    state.etc_last_update_increment = e_lui;
    state.uid = uid;
    data.Init(data.GameGuildTable);
    data.GameGuildTable.table->guild_last_update_increment = g_lui;
  }

  std::shared_ptr<const void> Answer(const ::Operation& operation) const {
    const auto out = Services::EmptySuccess(operation);
    std::int64_t place = 0;
    for (const Member& member : operation.out.type.members) {
      void* value = static_cast<char*>(out.get()) + member.offset;
      ++place;
      const Type* type = member.type;
      if (type == &TypeFor<GameSlice::eErrorCode>::type) {
        *static_cast<GameSlice::eErrorCode*>(value) = result;
        continue;
      }
      if (type->kind == Kind::List) {
        type->list->resize(value, 1);
        value = type->list->element(value, 0);
        type = type->element;
      }
      if (type->kind == Kind::Instance) {
        const auto& reference = static_cast<const Rpc::ReferenceType&>(*type->instance);
        const auto object = reference.expected()->create();
        if (auto* const ai = dynamic_cast<GameSlice::waveMonsterAi*>(object.get())) ai->data = Bzip2::Compress({});
        reference.set(value, object);
      } else if (type->kind == Kind::Text) {
        *static_cast<std::string*>(value) = std::to_string(place);
      } else if (type->kind == Kind::Double) {
        *static_cast<double*>(value) = static_cast<double>(place);
      } else if (type->kind != Kind::Struct) {
        std::memcpy(value, &place, type->size);
      }
    }
    return out;
  }

  // Without token, counters and uid, which must be those of the player's state, and without the device's clock.
  static std::string Sent(const ReceivedCall& call) {
    std::string text(call.operation->name);
    const auto add = [&](const Type& type) {
      for (const Member& member : type.members) {
        if (member.type == &TypeFor<std::shared_ptr<GameSlice::AccelerateCheckInfo>>::type) continue;
        const std::string value = Shown(*member.type, static_cast<const char*>(call.in.get()) + member.offset, true);
        const std::pair<std::string_view, int> common[] = {{"access_token", -1}, {"lui", lui}, {"mb_lui", mb_lui},
                                                           {"e_lui", e_lui},     {"uid", uid}, {"g_lui", g_lui}};
        if (std::ranges::count(common, std::pair(member.name, std::atoi(value.c_str())))) continue;
        text += ' ' + value;
      }
    };
    if (call.operation->in.type.base) add(*call.operation->in.type.base);
    add(call.operation->in.type);
    return text;
  }
};
