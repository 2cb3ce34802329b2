/*
 * Holds the game's tables against its content: each template, scene or clip that a battle would
 * load is read, and the tests check that it has the components the battle code looks for. The
 * fixture supplies the models, textures, mixers and sounds that templates refer to and owns them
 * for the length of a test. Messages name the row or the path, so that a failure leads straight to
 * the broken content.
 */
#include "battle/actions/CharacterBattle.h"
#include "battle/camera/CameraShake.h"
#include "battle/hits/AttackCollider.h"
#include "battle/level/LevelSetting.h"
#include "battle/level/SpawnPoint.h"
#include "engine/Template.h"
#include "engine/assets/Model.h"
#include "tables/AttackInfoTable.h"
#include "tables/CharacterTable.h"
#include "tables/HuntTable.h"
#include "tables/ItemTable.h"
#include "tables/MonsterTable.h"
#include "tables/PathInfoTable.h"
#include "tables/SkillInfoTable.h"
#include "tests/battle/BattleTest.h"

#include <filesystem>
#include <fstream>
#include <regex>

namespace {

// Whatever the sample game's tables name for a battle is there, and is what they take it for.
class BattleContentTest : public BattleTest {
 protected:
  Ref<SceneObject> Template(const std::string& path) {
    const auto text = world.files.ReadContent("resources/" + path + ".json");
    if (!text) {
      // Records the failure and returns null instead of stopping, so callers must check the result
      // before they use it.
      ADD_FAILURE() << path << " is missing";
      return nullptr;
    }
    return ReadTemplate(*text, path);
  }
  // Templates name their models.
  void SetUp() override {
    // A path has no file extension, so the kinds are tried one after the other. What is neither a
    // model, a texture, a mixer nor a sound is taken for a template, and Template() reports it if
    // that is missing too.
    SetContentSource([this](std::string_view path) -> Ref<Object> {
      const auto model = world.files.ReadContent(fmt::format("resources/{}.glb", path));
      if (model) return ReadModel(path, *model, models_);
      if (world.files.ReadContent(fmt::format("resources/{}.png", path))) {
        // The vector owns the asset, and what is returned merely points to it. It must therefore
        // outlive the trees that were read.
        models_.push_back(std::make_unique<Texture>(std::string(path)));  // nobody looks at it
        return Ref<Asset>(models_.back().get());
      }
      if (const auto mixer = world.files.ReadContent(fmt::format("resources/{}.mixer", path))) {
        models_.push_back(std::make_unique<AudioMixer>(std::string(path), *mixer));
        return Ref<Asset>(models_.back().get());
      }
      const auto sound = world.files.ReadContent(fmt::format("resources/{}.ogg", path));
      if (!sound) return Template(std::string(path));
      models_.push_back(std::make_unique<AudioClip>(std::string(path), *sound));
      return Ref<Asset>(models_.back().get());
    });
  }
  // Expects the id to be in the table; there is no check for one that isn't.
  static std::string PathOf(int id) { return TBL::PathInfoTable::PathInfo::Find(id)->Path; }

 private:
  std::vector<std::unique_ptr<Asset>> models_;
};

// Attacks without a weapon find what strikes, or from where to shoot.
template <class Row>
void CheckStrikers(const Character& character, const Row& row) {
  for (const int id : row.Attack_Info) {
    const auto attack = TBL::AttackInfoTable::AttackInfo::Find(id);
    // Skips ids without a record and attacks that name no collider.
    if (!attack || attack->bareHandAttackColliderKeyName.empty()) continue;
    const auto striker = character.Battle->FindBareHandAttackCollider(attack->bareHandAttackColliderKeyName);
    // This ends only the helper, not the test that called it, so the remaining rows are still
    // checked.
    ASSERT_TRUE(striker) << row.Name;
    // An attack with a RangeAttack_ID shoots, and so its striker needs at least one point to fire
    // from.
    EXPECT_TRUE(attack->RangeAttack_ID == 0 || !striker->rangeAttackMainFirePoints.empty()) << row.Name;
  }
}

// Only players have mana. Whoever else had to pay with it would never use that skill.
template <class Row>
void CheckCosts(const Row& row) {
  for (const int id : row.Skill_Info) {
    const auto skill = TBL::SkillInfoTable::SkillInfo::Find(id);
    EXPECT_TRUE(!skill || skill->EPCost == 0) << row.Name << ", skill " << id;
  }
}

TEST_F(BattleContentTest, EveryCharacterHasATemplateOfItsKind) {
  for (const auto& row : TBL::CharacterTable::Character::All()) {
    // Several stages may share a template; the set reads each just once per character. 0 stands
    // for no path and is taken out.
    std::set<int> paths{row->Resource_Path_ID};
    for (const int path : row->Evolution_Resource_Path_ID) paths.insert(path);
    paths.erase(0);
    for (const int path : paths) {
      const Ref<SceneObject> tree = Template(PathOf(path));
      ASSERT_TRUE(tree && tree->Get<Character>()) << row->Name;
      // The table and the template must agree: a division of 2 goes with a companion, any other
      // with none.
      EXPECT_EQ(tree->Get<Character>()->IsCompanion(), row->Character_division == 2) << row->Name;
      EXPECT_TRUE(tree->Get<Character>()->Battle->transformForAim) << row->Name;
      CheckStrikers(*tree->Get<Character>(), *row);
      // Characters of the player are left out, since they can pay for their skills.
      if (tree->Get<Character>()->IsCompanion()) CheckCosts(*row);
    }
  }
  for (const auto& row : TBL::MonsterTable::Monster::All()) {
    const Ref<SceneObject> tree = Template(PathOf(row->Resource_Path_ID));
    ASSERT_TRUE(tree && tree->Get<Character>() && tree->Get<Character>()->IsMonster()) << row->Name;
    CheckStrikers(*tree->Get<Character>(), *row);
    CheckCosts(*row);
    // Only parts with hit points can be broken, and each needs its collider. For example, the
    // values 50, 0 and 30 call for exactly two.
    const auto breakable = std::ranges::count_if(row->PartBodyMaxHp, [](float hp) { return hp > 0; });
    EXPECT_EQ(std::ssize(tree->Get<Character>()->Battle->partBodyColliders), breakable) << row->Name;
  }
}

TEST_F(BattleContentTest, EveryWeaponAndBulletCanStrike) {
  std::set<std::string> paths;
  for (const auto& item : TBL::ItemTable::Item::All()) {
    // Items without a weapon name or with an index below 1 have no weapon template.
    if (item->WeaponName.empty() || item->WeaponIndex < 1) continue;
    // The name is used twice and the index is padded to three digits: "Axe" with 7 becomes
    // Weapons/Axe/Axe_007.
    paths.insert(fmt::format("Weapons/{0}/{0}_{1:03}", item->WeaponName, item->WeaponIndex));
  }
  for (const auto& shot : TBL::AttackInfoTable::RangeAttack::All()) paths.insert(shot->bulletResourcePath);
  // Shots without a bullet of their own have left an empty path.
  paths.erase("");
  for (const std::string& path : paths) {
    const Ref<SceneObject> tree = Template(path);
    EXPECT_TRUE(tree && tree->GetBelow<AttackCollider>(Visit::All)) << path;
  }
}

TEST_F(BattleContentTest, EveryShakeOfAClipIsOneThatTheCameraKnows) {
  const Ref<SceneObject> known = ReadTemplate(*world.files.ReadContent("builtin/CameraShaker.json"), "CameraShaker");
  int count = 0;
  // Reads the folder itself instead of going through the tables, so clips that no table names are
  // checked too.
  for (const auto& file : std::filesystem::recursive_directory_iterator(CONTENT_FOLDER "/resources")) {
    if (file.path().extension() != ".animator") continue;
    std::ifstream stream(file.path());
    const std::string text{std::istreambuf_iterator(stream), {}};
    // Clips call a shake by name in an event, and the group catches that name. An unknown name
    // would otherwise show up only when the clip is played.
    static const std::regex shake("CameraShakePosRotTimeDist,([A-Za-z]+)");
    for (std::sregex_iterator found(text.begin(), text.end(), shake); found != std::sregex_iterator(); ++found) {
      EXPECT_TRUE(known->Get<CameraShaker>()->GetShakeOscillator((*found)[1].str())) << file.path();
      ++count;
    }
  }
  // If the event were renamed, the pattern would find nothing and the loop would pass without
  // checking a thing.
  EXPECT_GT(count, 0);
}

TEST_F(BattleContentTest, EveryBattlefieldHasRoomForABattle) {
  for (const auto& field : TBL::HuntTable::FieldInfo::All()) {
    Ref<Level> level;
    Ref<LevelSetting> ground;
    Ref<CharacterSpawnPointManager> points;
    // A scene has several trees, and the three parts may be in different ones, so the first of
    // each kind is taken from wherever it is.
    for (const Ref<SceneObject>& tree : ReadScene(field->Level_Path)) {
      if (!level) level = tree->GetBelow<Level>();
      if (!ground) ground = tree->GetBelow<LevelSetting>();
      if (!points) points = tree->GetBelow<CharacterSpawnPointManager>();
    }
    ASSERT_TRUE(level && ground && points) << field->Level_Path;
    // The least that a field must offer: two anchors, a place for each team and three points for
    // waves.
    EXPECT_GE(ground->levelAnchors.size(), 2u);
    EXPECT_TRUE(points->blueTeam && points->redTeam && points->wavePoint.size() >= 3);
    EXPECT_FALSE(field->Lod) << "nobody makes a scene of less detail";
  }
}

}  // namespace
