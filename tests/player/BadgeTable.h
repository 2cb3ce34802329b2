#pragma once
#include "base/JsonValues.h"
#include "core/DataManager.h"
#include "network/NetworkManager.h"
#include "player/NotificationManager.h"
#include "protocol/PlayerState.h"
#include "tables/TableText.h"
#include "tests/core/Boot.h"

#include <nlohmann/json.hpp>

// What a server's answer changes, and whether the badge is lit then; after that the player looks at something.
struct BadgeStep {
  std::string_view delta;  // {"m_t_mail_box_List": [{"uid": 1}]}
  bool isLit;
  int looksAt = 0;
};
struct BadgeCase {
  ContentsConditionsAttrib badge;
  std::vector<BadgeStep> steps;
};

// Asks for the badges of a player of level 20 with character 1, on Monday, 1 March 2027, 12:00.
class BadgeTableTest : public BootTest {
 protected:
  BadgeTableTest() {
    Global::ManagerMakers = AllManagers();
    root = Boot();
    world.thisDevice.uptime = [] { return 0.0; };
    Global::NetworkManager()->SetNow(DateTime(2027, 3, 1, 12).Ticks());
  }

  static void ReadTables(const std::vector<std::pair<std::string_view, std::string_view>>& tables) {
    for (const auto& [name, text] : tables) {
      ReadTableFile(*FindTableFile(name), PackTableText(*FindTableFile(name), text, "eng"));
    }
  }

  // Another character is signed in, of whom the client knows nothing yet.
  static void SignIn(
      std::string_view who = R"({"nick_name": "Mina", "m_t_character": {"character_id": 1, "level": 20}})") {
    Global::DataManager()->InitGameDataTables();
    Change(who);
  }

  // Merges what a server may answer, and tells which badges differ then.
  static Lines Change(std::string_view delta) {
    const auto tables = std::make_shared<DataManager::GameTables>();
    tables->nick_name = Global::DataManager()->GameDataTable()->nick_name;  // comes with every answer
    Fill(tables->Class().type, tables.get(), Json::parse(delta));
    SetDirtyFlag(*tables, InternalBase::eDirtyFlag::CHANGE);
    const BadgeSet before = Badges().Lit();
    Global::DataManager()->MergeGameDataTable(tables);
    return BadgeChanges(before, Badges().Lit());
  }

  static void Check(const std::vector<BadgeCase>& cases) {
    for (const BadgeCase& test : cases) {
      SignIn();
      for (const BadgeStep& step : test.steps) {
        Change(step.delta);
        EXPECT_EQ(Badges().GetContentsNotify(test.badge), step.isLit)
            << TypeFor<ContentsConditionsAttrib>::type.enumerators[static_cast<std::size_t>(test.badge)].name << ": "
            << step.delta;
        if (step.looksAt) Badges().SaveNewContentsCondition(test.badge, step.looksAt);
      }
    }
  }

  static NotificationManager& Badges() { return *Global::NotificationManager(); }

  Ref<SceneObject> root;

 private:
  static void Fill(const Type& type, void* to, const Json& json) {
    if (type.kind == Kind::Instance) {
      const auto& reference = static_cast<const Rpc::ReferenceType&>(*type.instance);
      const std::shared_ptr<Rpc::Object> object = reference.expected()->create();
      Fill(object->Class().type, object.get(), json);
      reference.set(to, object);
    } else if (type.kind == Kind::List) {
      type.list->resize(to, json.size());
      for (std::size_t i = 0; i < json.size(); ++i) Fill(*type.element, type.list->element(to, i), json[i]);
    } else if (type.kind == Kind::Struct) {
      for (const auto& [name, value] : json.items()) {
        const Member& member = *FindMember(type, name);
        Fill(*member.type, static_cast<char*>(to) + member.offset, value);
      }
    } else {
      FromJson(type, to, json);
    }
  }
};
