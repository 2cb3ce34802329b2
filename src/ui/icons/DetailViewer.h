#pragma once
#include "ui/Widget.h"
#include "ui/icons/CharacterUISlot.h"

// Opens a model that its screen shows in a view of its own.
class DetailViewerButton : public Component {
 public:
  bool IsStatic = true;  // keeps its model while the screen is hidden
  Ref<ButtonUIModule> _buttonUIModule;
  Ref<SceneObject> _obj;

  void Init();
  void Init(const Ref<SceneObject>& obj);
  void OnViewer();
  void OnStarted() override;
  void OnDeactivated() override;
  static ComponentParts Parts();
};

// There while the page shows a model.
void ShowViewer(const Ref<DetailViewerButton>& button, const Ref<SceneObject>& model);

// A copy of a model, to be turned and looked at, with or without its weapons.
class DetailViewerWidget : public Widget {
 public:
  Ref<CharacterUISlot> _characterUISlot;
  Ref<Toggle> _weaponOffToggle;

  void InitializeWidget(const Value& sceneObject) override;
  void OnDestroyed() override;
  static ComponentParts Parts();

 private:
  void SetWeaponDeactive(bool ison);
  Ref<SceneObject> copy_;
};
