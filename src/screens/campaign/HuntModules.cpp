/*
 * Hands table data to the pieces of a stage screen. The environment replaces its ground object and
 * background picture with those of a field, and the two lists pass their stages on to their base
 * classes.
 */
#include "screens/campaign/HuntModules.h"

#include "core/Global.h"
#include "core/ResourceManager.h"
#include "ui/UIExtension.h"

static constexpr Member moduleMembers[] = MEMBERS(HuntEnvironmentUIModule, panel, _groundSlot, _backgroundImage);
constinit const Type HuntEnvironmentUIModule::type = StructType<HuntEnvironmentUIModule>(moduleMembers);

void HuntEnvironmentUIModule::SetInfo(const TBL::HuntTable::FieldInfo::Handle& field) {
  if (!field) return;
  CreateGround(field->MonsterInfo_Mesh);
  UIExtension::ImageExtension::SetSprite(_backgroundImage, field->MonsterInfo_Image);
  OnEnterModule();
}

void HuntEnvironmentUIModule::CreateGround(const std::string& path) {
  if (!_groundSlot) return;
  // The old ground is destroyed before the new one is looked for. A path without an asset
  // therefore leaves the slot empty and groundObject_ null, rather than showing the ground of
  // another field.
  Destroy(std::exchange(groundObject_, nullptr));
  const auto ground = Global::ResourceManager()->LoadAsset<SceneObject>(path, false);
  if (!ground) return;
  groundObject_ = Instantiate(ground, _groundSlot);
  groundObject_->SetLocalPosition({});
  groundObject_->SetLocalRotation({});
  groundObject_->SetLocalScale({10, 10, 10});  // it is made for a hand
}

void MonsterHuntUIModule::SetInfo(const std::vector<Stage>& huntList, Callback<const Stage&> callback) {
  // The callback is stored before the elements are filled, so a selection finds the new one and
  // not that of the former list.
  callbackAction_ = std::move(callback);
  SetElementInfo(huntList);
}

void MonsterLinkUIModule::SetInfo(std::vector<TBL::HuntTable::MonsterHunt::Handle> huntList) {
  OnEnterModule();
  OnScrollEnter(std::move(huntList));
}
