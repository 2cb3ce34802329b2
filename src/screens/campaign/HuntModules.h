#pragma once
#include "tables/HuntTable.h"
#include "ui/lists/ScrollList.h"

// Pieces for screens that show stages.

// The ground and the picture behind a stage's monsters.
class HuntEnvironmentUIModule : public SimpleUIModule {
 public:
  Ref<SceneObject> _groundSlot;
  Ref<Image> _backgroundImage;

  void SetInfo(const TBL::HuntTable::FieldInfo::Handle& field);  // does nothing without a field

  static const Type type;

 private:
  void CreateGround(const std::string& path);

  Ref<SceneObject> groundObject_;
};

// Stages of which one is chosen.
class MonsterHuntUIModule : public BaseElementUIModule<TBL::HuntTable::MonsterHunt::Handle> {
 public:
  using Stage = TBL::HuntTable::MonsterHunt::Handle;

  void SetInfo(const std::vector<Stage>& huntList, Callback<const Stage&> callback);

 protected:
  void OnSelectEvent(const Stage& stage) override { callbackAction_(stage); }
  void OnDispose() override { callbackAction_ = {}; }

 private:
  Callback<const Stage&> callbackAction_;
};

// Stages to scroll through.
class MonsterLinkUIModule : public BaseScrollUIModule<TBL::HuntTable::MonsterHunt::Handle> {
 public:
  void SetInfo(std::vector<TBL::HuntTable::MonsterHunt::Handle> huntList);
};
