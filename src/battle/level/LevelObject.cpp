/*
 * Fits sounds and objects to the kind of ground the current `LevelSetting` names. `LevelObject`
 * loads its content once, puts it below itself and remembers its effects, which later calls of
 * `Play` restart.
 */
#include "battle/level/LevelObject.h"

#include "battle/appearance/FxRoot.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/ResourceManager.h"
#include "core/util/Utility.h"

static constexpr Member infoMembers[] = MEMBERS(LevelResourceInfo, levelType, resourcePath);
constinit const Type LevelResourceInfo::type = StructType<LevelResourceInfo>(infoMembers);

void StepSound::OnEnabled() {
  const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>();
  // The clips are exchanged before the base class is enabled, so that it already works with the
  // level's.
  if (level && !level->stepSounds.empty()) ramdomAudioClips = level->stepSounds;
  RandomSound::OnEnabled();
}

ComponentParts LevelObject::Parts() {
  static constexpr Member fields[] = MEMBERS(LevelObject, defaultResourcePath, levelResourceInfos);
  return {fields};
}

void LevelObject::Play() {
  for (const Ref<FxRoot>& effect : fxRoots_) {
    if (!effect) continue;
    effect->Stop();
    SetActive(effect, true);
    effect->Play();
  }
  // Switching on again during a load doesn't start a second one. After a failed load nothing is
  // there and nothing runs, so the next `Play` tries again.
  if (!realObject_ && !creating_.IsRunning()) creating_ = Global::StartCoroutine(CreateRealObject());
}

Task LevelObject::CreateRealObject() {
  std::string path = defaultResourcePath;
  if (const Ref<LevelSetting> level = Global::GameManager()->GetData<LevelSetting>()) {
    const auto own = std::ranges::find(levelResourceInfos, level->levelType, &LevelResourceInfo::levelType);
    if (own != levelResourceInfos.end()) path = own->resourcePath;
  }
  const Ref<SceneObject> loaded = co_await Load<SceneObject>(path, this);
  if (!loaded) co_return;
  realObject_ = Instantiate(loaded, Host());
  Utility::InitLocalTransform(realObject_);
  fxRoots_ = realObject_->GetAllBelow<FxRoot>(Visit::All);
}
