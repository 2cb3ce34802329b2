/*
 * Sets up what battle code needs to run in a benchmark, for use as a member or a base. The makers
 * of the managers are set before Global is added, and one frame runs before the ground is made. A
 * benchmark then adds its characters and runs frames of the world.
 */
#pragma once
#include "app/Managers.h"
#include "battle/level/IngameManager.h"
#include "battle/level/Level.h"
#include "core/Global.h"
#include "engine/Template.h"
#include "engine/World.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Layers.h"
#include "tools/content/LocalContent.h"

#include <string>

// A battle without its scene: the managers, a level, and a flat ground.
struct Field {
  World world;

  Field() {
    world.files.contentFolder = CONTENT_FOLDER;
    world.files.dataFolder = std::filesystem::temp_directory_path() / "field-bench";
    world.builtIn = PackBuiltIn(CONTENT_FOLDER);
    RegisterAllTypes();
    SetUpdateOrder();
    Global::ManagerMakers = AllManagers();
    SceneObject::Create("Global")->Add<Global>();
    SceneObject::Create("Level")->Add<Level>();
    world.RunFrame(0.02);
    const Ref<SceneObject> ground = SceneObject::Create("Ground");
    ground->SetLayer(LayerNumber("Ground"));
    // The centre at -1 and the height of 2 put the top of the ground at 0.
    ground->SetPosition({0, -1, 0});
    const auto floor = ground->Add<BoxCollider>();
    floor->size = {200, 2, 200};
    floor->Changed();
  }

  // value() throws when there is no such content, so a wrong path fails here and not later.
  std::string Read(const std::string& resource) const {
    return world.files.ReadContent("resources/" + resource).value();
  }
  Ref<SceneObject> Template(const std::string& path) const { return ReadTemplate(Read(path + ".json"), path); }
};
