#include "battle/animation/CharacterRoot.h"

#include "battle/animation/CharacterBaseAnimator.h"
#include "core/AssetBundleManager.h"
#include "core/Global.h"
#include "tables/CharacterTable.h"

ComponentParts CharacterRoot::Parts() {
  static constexpr Member fields[] = {MEMBER(CharacterRoot, InGameControllerPath),
                                      MEMBER(CharacterRoot, OutGameControllerPath),
                                      MEMBER(CharacterRoot, motionRootTransform)};
  return {fields};
}

void CharacterRoot::InitControllerPath(const TBL::CharacterTable::Character& row) {
  InGameControllerPath = row.InGameAnimator_Path;
  OutGameControllerPath = row.OutGameAnimator_Path;
}

static Ref<Animator> FindAnimator(const SceneObject& character) {
  const Ref<CharacterBaseAnimator> base = character.GetBelow<CharacterBaseAnimator>(Visit::All);
  return base ? base->Host()->Get<Animator>() : character.GetBelow<Animator>(Visit::All);
}

// Lists the parameters as soon as the animator has them, and puts out triggers that were fired before.
static Task ListParameters(Ref<CharacterRoot> root, Ref<Animator> animator) {
  root->AnimatorParamNameHashes.clear();
  while (animator && !animator->IsInitialized()) co_await EndOfFrame();
  if (!animator || !root) co_return;
  for (const Parameter& parameter : animator->Parameters()) {
    root->AnimatorParamNameHashes.push_back(parameter.hash);
    if (parameter.kind == ParameterKind::Trigger) animator->SetBool(parameter.hash, false);
  }
}

void CharacterRoot::SetAnimatorController(bool isInGame) {
  const Ref<Animator> animator = FindAnimator(*Host());
  if (!animator) return;
  const std::string& path = isInGame ? InGameControllerPath : OutGameControllerPath;
  Ref<AnimatorController>& controller = isInGame ? IngameController : OutgameController;
  if (!path.empty()) controller = AssetAs<AnimatorController>(Global::AssetBundleManager()->LoadAsset(path));
  CurrentController = controller;
  if (!controller || animator->Controller() == controller) return;
  animator->culling = Animator::Culling::AlwaysAnimate;
  animator->SetController(controller);
  listing_.Stop();
  listing_ = Global::StartCoroutine(ListParameters(this, animator));
}
