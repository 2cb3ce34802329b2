/*
 * Checks how trees of scene objects are read from JSON text, copied, changed by field name and
 * loaded as scenes, and how files and preferences are kept. The types under test describe
 * themselves by tables of their members, and reading, copying and setting fields all work from
 * these tables. Most of the tree tests start from kText, a room with a nested arm and bulb. The
 * fixture registers Lamp first, because the text names that component.
 */
#include "engine/Template.h"

#include "engine/World.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

// The gap between 1 and 4 makes sure that a name is matched with its value and not with its place
// in the table.
enum class Mood : std::uint8_t { Calm = 1, Angry = 4 };
constexpr Enumerator moods[] = {{"Calm", 1}, {"Angry", 4}};

}  // namespace

// A specialization has to stand in a namespace that encloses its template, so the unnamed one is
// closed and opened again around it. It must also come before the first use, which is the member
// table of Lamp.
template <>
struct TypeFor<Mood> {
  static constexpr Type type = EnumType<Mood>(moods);
};

namespace {

struct Light {
  float power = 1;
  Color color;
  static const Type type;
};
constexpr Member lightMembers[] = {MEMBER(Light, power), MEMBER(Light, color)};
// Defined after the class, since its member table needs the finished type. With constinit it is
// ready before any code runs, whatever the order of the files.
constinit const Type Light::type = StructType<Light>(lightMembers);

class Lamp : public Component {
 public:
  std::int16_t watts = 40;
  Mood mood = Mood::Calm;
  std::vector<Light> lights;
  std::string label;
  Ref<SceneObject> bulb;
  Ref<Lamp> other;
  int notKept = 0;  // not registered

  static ComponentParts Parts() {
    static constexpr Member fields[] = {MEMBER(Lamp, watts), MEMBER(Lamp, mood), MEMBER(Lamp, lights),
                                        MEMBER(Lamp, label), MEMBER(Lamp, bulb), MEMBER(Lamp, other)};
    return {.fields = fields};
  }
  // Notes the label at the moment of the hook, so a test can tell whether the fields were filled
  // before it.
  void OnCreated() override { labelWhenCreated = label; }
  std::string labelWhenCreated;
};

// Calls for help when it is switched off, also by its own end.
class Nest : public Component {
 public:
  Ref<SceneObject> helper, called;
  // Also runs while its own host is being destroyed, when a new child would have nowhere to live.
  void OnDisabled() override { called = Instantiate(helper, Host()); }
};

class Helper : public Component {
 public:
  inline static int updates = 0;
  void Update() override { updates++; }
};

struct Named {
  virtual ~Named() = default;
};
struct NamedLast : Component, Named {};
struct NamedFirst : Named, Component {};
// With Named as the first base, the Component part no longer lies at the start of the object, so a
// pointer to one is not a pointer to the other.
static_assert(StartsWithComponent<NamedLast>() && !StartsWithComponent<NamedFirst>());

// Paths count from the top of the tree, not from the object that holds the field: the "." on the
// arm leads to the Lamp of the room, and "Arm/Bulb" passes through the arm.
constexpr const char* kText = R"({
  "name": "Room", "tag": "Place", "layer": 3, "position": [1, 2, 3],
  "components": [{"(anonymous namespace)::Lamp": {
    "watts": 60, "mood": "Angry", "label": "a", "bulb": "Arm/Bulb", "other": "Arm",
    "lights": [{"power": 2.5}, {"color": [1, 0, 0, 1]}]}}],
  "children": [{"name": "Arm", "active": false, "components": [{"(anonymous namespace)::Lamp": {"enabled": false, "other": "."}}],
                "children": [{"name": "Bulb"}]}]
})";

class TemplateTest : public testing::Test {
 protected:
  TemplateTest() { RegisterComponent<Lamp>(); }
  World world;
};

TEST_F(TemplateTest, ATreeIsReadWithItsFieldsAndLinks) {
  const Ref<SceneObject> room = ReadTemplate(kText, "test");
  // What ReadTemplate returns is a pattern and not part of the scene, so a search by name doesn't
  // find it.
  EXPECT_FALSE(FindObject("Room"));
  EXPECT_EQ(room->Layer(), 3);
  EXPECT_TRUE((room->Position() == Vector3{1, 2, 3}));
  const Ref<Lamp> lamp = room->Get<Lamp>();
  EXPECT_EQ(lamp->watts, 60);
  EXPECT_EQ(lamp->mood, Mood::Angry);
  ASSERT_EQ(lamp->lights.size(), 2u);
  EXPECT_EQ(lamp->lights[0].power, 2.5f);
  EXPECT_EQ(lamp->lights[1].color.r, 1);
  EXPECT_EQ(lamp->bulb->Name(), "Bulb");
  EXPECT_FALSE(lamp->other->IsEnabled());
  EXPECT_EQ(lamp->other->other, lamp);
  // The label is "a" by now, but the hook doesn't run for a pattern.
  EXPECT_EQ(lamp->labelWhenCreated, "");
}

TEST_F(TemplateTest, ACopyIsWholeAndPointsIntoItself) {
  const Ref<SceneObject> room = ReadTemplate(kText, "test");
  const Ref<SceneObject> outside = SceneObject::Create("outside");
  room->Get<Lamp>()->notKept = 7;
  // Replaces a link within the tree by one that leads out of it. The copy must keep this one as it
  // is, while links within the tree are turned to the copied objects.
  room->FindPath("Arm")->Get<Lamp>()->bulb = outside;
  const Ref<SceneObject> copy = Instantiate(room, outside);
  EXPECT_EQ(copy->Name(), "Room(Clone)");
  EXPECT_EQ(copy->Tag(), "Place");
  const Ref<Lamp> lamp = copy->Get<Lamp>();
  EXPECT_EQ(lamp->labelWhenCreated, "a");  // the values are there before the first hook
  // The pattern holds 7, but only members in the table are copied, so the copy has the default.
  EXPECT_EQ(lamp->notKept, 0);
  EXPECT_EQ(lamp->lights[0].power, 2.5f);
  EXPECT_EQ(lamp->bulb, copy->FindPath("Arm/Bulb"));
  EXPECT_EQ(lamp->other, copy->FindPath("Arm")->Get<Lamp>());
  EXPECT_EQ(lamp->other->bulb, outside);
  EXPECT_FALSE(copy->FindPath("Arm")->IsActiveSelf());
  outside->SetPosition({10, 0, 0});
  // The position counts in the world: below a parent at 10, 0, 0 the copy still stands at 1, 1, 1.
  const Ref<SceneObject> placed = Instantiate(room, {1, 1, 1}, FromEuler({0, 90, 0}), outside);
  EXPECT_TRUE((placed->Position() == Vector3{1, 1, 1}));
}

TEST_F(TemplateTest, NothingIsMadeBelowWhatIsBeingDestroyed) {
  RegisterComponent<Nest>();
  RegisterComponent<Helper>();
  // Made outside the scene, so the pattern's own Helper doesn't add to the count.
  const Ref<SceneObject> helper = SceneObject::CreateOutside("helper");
  helper->Add<Helper>();
  Helper::updates = 0;
  for (const bool now : {false, true}) {
    const Ref<SceneObject> host = SceneObject::Create("host");
    const Ref<Nest> nest = host->Add<Nest>();
    nest->helper = helper;
    // Both ways of destroying run OnDisabled, which asks for a copy below the dying host. Any copy
    // that came to life would count its updates in the three frames that follow.
    now ? DestroyNow(host) : Destroy(host);
    for (int frame = 0; frame < 3; ++frame) world.RunFrame(0);
    EXPECT_EQ(Helper::updates, 0);
  }
  const Ref<Nest> nest = SceneObject::Create("host")->Add<Nest>();
  nest->helper = helper;
  // The counterpart: switched off without being destroyed, the nest does get its helper, so the
  // hook itself works.
  SetEnabled(nest, false);
  EXPECT_TRUE(nest->called);
}

TEST_F(TemplateTest, AFieldIsSetFromPlainText) {
  const Ref<SceneObject> room = ReadTemplate(kText, "test");
  Lamp& lamp = *room->Get<Lamp>();
  SetField(lamp, "watts", "25");
  SetField(lamp, "mood", "Calm");
  EXPECT_EQ(lamp.watts, 25);
  EXPECT_EQ(lamp.mood, Mood::Calm);
  // For a text field, what looks like a number or a truth value stays text, and only quotes around
  // the whole are removed.
  const std::vector<std::pair<const char*, const char*>> texts = {
      {"plain", "plain"}, {"123", "123"}, {"true", "true"}, {"\"in quotes\"", "in quotes"}};
  for (const auto& [given, label] : texts) {
    SetField(lamp, "label", given);
    EXPECT_EQ(lamp.label, label);
  }
  // A link can't be set from plain text, and a misspelled field is refused instead of ignored.
  EXPECT_THROW(SetField(lamp, "bulb", "Arm/Bulb"), std::invalid_argument);
  EXPECT_THROW(SetField(lamp, "wats", "25"), std::invalid_argument);
}

TEST_F(TemplateTest, ErrorsNameTheirPlace) {
  // Ends just before the fields of the Lamp, so each case adds them and closes the brackets.
  const std::string lamp =
      R"({"name": "A", "children": [{"name": "B", "components": [{"(anonymous namespace)::Lamp": )";
  // Only the start of each message is compared, which leaves the JSON library's own wording open.
  // The value 40000 is refused because a 16-bit field ends at 32767.
  const std::vector<std::pair<std::string, std::string>> cases = {
      {"{", "test: [json"},
      {R"({"children": []})", "test: the top: an object needs a name"},
      {R"({"name": "A", "children": [{"name": 5}]})", "test: A/: an object needs a name"},
      {R"({"name": "A", "colour": 1})", "test: A: an object has no 'colour'"},
      {R"({"name": "A", "components": ["Nothing"]})", "test: A: there is no component type 'Nothing'"},
      {lamp + R"({"wats": 1}}]}]})", "test: A/B/(anonymous namespace)::Lamp: no field 'wats'"},
      {lamp + R"({"watts": 40000}}]}]})", "test: A/B/(anonymous namespace)::Lamp: watts: 40000 is no short"},
      {lamp + R"({"mood": "Sad"}}]}]})",
       "test: A/B/(anonymous namespace)::Lamp: mood: (anonymous namespace)::Mood has no 'Sad'"},
      {lamp + R"({"other": "C"}}]}]})",
       "test: A/B/(anonymous namespace)::Lamp: other: there is no (anonymous namespace)::Lamp at 'C'"},
  };
  for (const auto& [text, start] : cases) {
    try {
      ReadTemplate(text, "test");
      ADD_FAILURE() << text;
    } catch (const std::exception& error) {
      EXPECT_TRUE(std::string(error.what()).starts_with(start)) << error.what();
    }
  }
}

TEST_F(TemplateTest, FilesStayInTheirFolderAndScenesComeFromThere) {
  // The process number keeps test runs at the same time out of each other's files.
  const std::filesystem::path folder =
      std::filesystem::temp_directory_path() / ("client-test-" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);
  // One folder serves for both, so that scenes written as data can be read as content.
  Files().dataFolder = Files().contentFolder = folder.string();
  // A missing file gives an empty result, while a path that leads out of the folder or names a
  // directory throws.
  EXPECT_FALSE(Files().ReadData("a/b.txt"));
  Files().WriteData("scenes/Lobby.json", std::string("[") + kText + "]");
  for (const char* name : {"../x", "/etc/passwd", "a/../../x", ""})
    EXPECT_THROW(Files().ReadData(name), std::invalid_argument) << name;
  EXPECT_THROW(Files().ReadData("scenes"), std::runtime_error);
  World& frames = world;
  // Asks and runs a frame in turn, as a waiting routine would, until the scene has taken over or
  // an error is thrown.
  const auto load = [&frames](const char* name) {
    const SceneLoad scene(name);
    while (scene.keepWaiting()) frames.RunFrame(0);
  };
  load("Lobby");
  EXPECT_EQ(FindObject("Room")->Get<Lamp>()->labelWhenCreated, "a");
  Files().WriteData("scenes/Damaged.json", "[{");
  for (const char* name : {"Nowhere", "Damaged"}) {
    // Both errors show up while the text is read, before the old scene is touched, so its room is
    // still there.
    EXPECT_THROW(ReadScene(name), std::runtime_error) << name;
    EXPECT_THROW(load(name), std::runtime_error) << name;
    world.RunFrame(0);
    EXPECT_TRUE(FindObject("Room")) << name;
  }
  {
    // The load is given up by destroying it. The change must not happen then, so the room is the
    // same after the next frame.
    const SceneLoad dropped("Lobby");
    while (world.IsChangeOver(2)) dropped.keepWaiting();  // read, and about to take over
  }
  const Ref<SceneObject> room = FindObject("Room");
  world.RunFrame(0);
  EXPECT_TRUE(room);
  // This text is valid JSON and fails only when its objects are built from a pattern that isn't
  // there. By then the old scene is gone, unlike in the cases above.
  Files().WriteData("scenes/Incomplete.json", R"([{"name": "Room", "like": "No/Such"}])");
  EXPECT_THROW(load("Incomplete"), std::runtime_error);
  EXPECT_FALSE(FindObject("Room"));

  Preferences().Set("count", 3);
  // The byte 0xff can't occur in UTF-8 text, and it must not keep the other values from being
  // saved.
  Preferences().Set("name", "x\xff");
  Preferences().Flush();
  KeyValueStore again;
  EXPECT_EQ(again.Get<int>("count"), 3);
  // A value of another type counts as missing, so the given default comes back.
  EXPECT_EQ(again.Get<std::string>("count", "other type"), "other type");
  // A damaged file makes an empty store and doesn't throw.
  Files().WriteData("Preferences.json", "{damaged");
  EXPECT_FALSE(KeyValueStore().Has("count"));
  std::filesystem::remove_all(folder);
}

}  // namespace
