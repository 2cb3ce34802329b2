/*
 * Chooses a character's animator controller for battles or for screens, and shows the objects that
 * its animation events call for. Changing the controller starts a coroutine that waits for the
 * animator, lists its parameter hashes for CharacterAnimation and then has that initialize the
 * animator. Preload gives events their templates or hung objects; after that OnProcessAniEvent
 * finds an event by id and either takes a copy from the RecycleManager or switches the hung object
 * on. An event that has no object by then shows nothing.
 */
#include "battle/animation/CharacterRoot.h"

#include "battle/animation/CharacterAnimation.h"
#include "battle/animation/CharacterBaseAnimator.h"
#include "battle/appearance/FxRoot.h"
#include "battle/character/Character.h"
#include "battle/level/IngameManager.h"
#include "battle/level/IngameSetting.h"
#include "battle/level/Level.h"
#include "core/AssetBundleManager.h"
#include "core/GameManager.h"
#include "core/Global.h"
#include "core/RecycleManager.h"
#include "core/RecycleObject.h"
#include "core/ResourceManager.h"
#include "tables/CharacterTable.h"

#include <algorithm>

// EventObjects is left out, since it holds copies made while playing and not settings of the
// event.
static constexpr Member eventMembers[] = MEMBERS(
    AniEvent, eventID, isHitEvent, eventObject, eventResourcePath, isAssetEventObject, resetWhenActivation,
    isPersistentParent, parentTransform, localPosition, localRotation, localScale, maxCount, isInfluenceRootScale);
constinit const Type AniEvent::type = StructType<AniEvent>(eventMembers);

ComponentParts AniEventsComponent::Parts() {
  static constexpr Member fields[] = MEMBERS(AniEventsComponent, aniEvents);
  return {fields};
}

ComponentParts CharacterRoot::Parts() {
  static constexpr Member fields[] =
      MEMBERS(CharacterRoot, InGameControllerPath, OutGameControllerPath, motionRootTransform, aniEvents);
  static constexpr NamedOperation operations[] = {
      {"OnProcessAniEvent", [](Component& self, std::span<const Value> arguments) {
         // Anything but exactly one int is refused with false. The object that OnProcessAniEvent
         // gives is dropped, so true says only that the call was made.
         if (arguments.size() != 1 || !arguments[0].Is<int>()) return false;
         static_cast<CharacterRoot&>(self).OnProcessAniEvent(arguments[0].As<int>());
         return true;
       }}};
  return {fields, operations};
}

void CharacterRoot::OnEnabled() { SetAnimatorController(Global::IsInGame()); }

void CharacterRoot::InitControllerPath(const TBL::CharacterTable::Character& row) {
  InGameControllerPath = row.InGameAnimator_Path;
  OutGameControllerPath = row.OutGameAnimator_Path;
}

// The animator beside a CharacterBaseAnimator goes first, because a model may have other animators
// below the character. Before that component has been added, the first animator found has to do.
static Ref<Animator> FindAnimator(const SceneObject& character) {
  const Ref<CharacterBaseAnimator> base = character.GetBelow<CharacterBaseAnimator>(Visit::All);
  return base ? base->Host()->Get<Animator>() : character.GetBelow<Animator>(Visit::All);
}

// Lists the parameters as soon as the animator has them, puts out triggers that were fired before, and has the
// character stand as it should.
static Task ListParameters(Ref<CharacterRoot> root, Ref<Animator> animator, bool isInGame) {
  // While the list is empty, CharacterAnimation refuses parameter writes, so nothing is written by
  // the former controller's names.
  root->AnimatorParamNameHashes.clear();
  while (animator && !animator->IsInitialized()) co_await EndOfFrame();
  // Both may have been destroyed during the frames spent waiting.
  if (!animator || !root) co_return;
  for (const Parameter& parameter : animator->Parameters()) {
    root->AnimatorParamNameHashes.push_back(parameter.hash);
    if (parameter.kind == ParameterKind::Trigger) animator->SetBool(parameter.hash, false);
  }
  // Comes after the listing, because InitializeAnimator writes through the same list and would be
  // ignored before it is full.
  const Ref<Character> character = root->Host()->Get<Character>();
  if (character && character->Animation) character->Animation->InitializeAnimator(isInGame);
}

void CharacterRoot::SetAnimatorController(bool isInGame) {
  const Ref<Animator> animator = FindAnimator(*Host());
  if (!animator) return;
  const std::string& path = isInGame ? InGameControllerPath : OutGameControllerPath;
  Ref<AnimatorController>& controller = isInGame ? IngameController : OutgameController;
  // An empty path keeps a controller that was assigned directly. A load that fails leaves null,
  // and then the animator isn't touched.
  if (!path.empty()) controller = AssetAs<AnimatorController>(Global::AssetBundleManager()->LoadAsset(path));
  CurrentController = controller;
  // The same controller again needs no new listing, and the character's present pose is left
  // alone.
  if (!controller || animator->Controller() == controller) return;
  animator->culling = Animator::Culling::AlwaysAnimate;
  animator->SetController(controller);
  // The new behaviours don't know their character yet.
  const Ref<Character> character = Host()->Get<Character>();
  if (character && character->Movement && character->Animation->BaseAnimator) character->ResetMotionStates();
  // A listing still waiting for the former controller would otherwise go on beside the new one and
  // add its hashes to the same list.
  listing_.Stop();
  listing_ = Global::StartCoroutine(ListParameters(this, animator, isInGame));
}

void CharacterRoot::ClearAnimatorController() {
  // Stopped first, so that a listing under way can't initialize the character after its controller
  // is gone.
  listing_.Stop();
  const Ref<Animator> animator = FindAnimator(*Host());
  if (animator && CurrentController) animator->SetController(nullptr);
  CurrentController = nullptr;
}

void CharacterRoot::SetKnownState(CharacterKnownState state) {
  // Other versions ignore the call, so the state stays Known there.
  if (Global::GameManager()->Setting()->isNetworkServerVersion) knownState_ = state;
}

// ---- Things that animations show

// What events only switch on hangs on the character; until then it is off.
static Ref<SceneObject> Hang(const Ref<SceneObject>& source, const AniEvent& event, const Ref<SceneObject>& host) {
  const Ref<SceneObject> place =
      SceneObject::Create(source->Name(), event.parentTransform ? event.parentTransform : host);
  // The place is off while the copy is made, so the copy doesn't become active for a moment. Once
  // the copy itself is off the place can go on, and from then on switching the copy alone shows or
  // hides it.
  SetActive(place, false);
  place->SetLocalPosition(event.localPosition);
  place->SetLocalRotation(FromEuler(event.localRotation));
  place->SetLocalScale(event.localScale);
  const Ref<SceneObject> hung = Instantiate(source, place);
  SetActive(hung, false);
  SetActive(place, true);
  return hung;
}

void CharacterRoot::Preload() {
  for (AniEvent& event : aniEvents) {
    // Events that already have their object are passed over, so a second call neither loads nor
    // hangs anything twice.
    if (event.eventObject || event.eventResourcePath.empty()) continue;
    const auto source = Global::ResourceManager()->LoadAsset<SceneObject>(event.eventResourcePath, false);
    if (!source) continue;
    event.eventObject = event.isAssetEventObject ? source : Hang(source, event, Host());
    if (event.isAssetEventObject) Global::RecycleManager()->Preload(source);
  }
}

void AniEvent::ClearEventObjects() {
  // A hung object is only switched off, since the event needs it again. For an asset event
  // eventObject is the shared template and is left alone; its copies are destroyed below.
  if (!isAssetEventObject) SetActive(eventObject, false);
  for (const Ref<SceneObject>& copy : EventObjects) Destroy(copy);
  EventObjects.clear();
}

// Where two events have the same id, the later one counts.
Ref<SceneObject> CharacterRoot::OnProcessAniEvent(int eventID) {
  const auto event = std::find_if(aniEvents.rbegin(), aniEvents.rend(),
                                  [eventID](const AniEvent& one) { return one.eventID == eventID; });
  // IsHitting starts as true and is set to false when the character is initialized for a battle,
  // so events marked as hit events wait there until it is set again.
  if (event == aniEvents.rend() || !event->eventObject || (event->isHitEvent && !IsHitting)) return nullptr;
  return event->isAssetEventObject ? CreateEventGameObject(*event) : ActivateEventGameObject(*event);
}

// In a raid there are so many that only monsters and the player's own character show theirs.
static bool ShowsEvents(const Ref<Character>& owner) {
  if (!owner || !Global::IsInGame() || !CurrentIngameSetting().IsRaid()) return true;
  const IngameManager* battle = Level::IngameManager();
  return owner->IsMonster() || (owner->IsPlayer() && battle && battle->PlayerCharacter == owner);
}

static void PlayCutScene(const SceneObject& shown) {
  if (const auto cutscene = shown.Get<BattleCutscene>()) cutscene->Play(false);
}

Ref<SceneObject> CharacterRoot::CreateEventGameObject(AniEvent& event) {
  if (!ShowsEvents(owner)) return nullptr;
  auto& copies = event.EventObjects;
  // Copies that were destroyed elsewhere leave empty references, which would otherwise count
  // towards maxCount.
  std::erase_if(copies, [](const Ref<SceneObject>& copy) { return !copy; });
  // Makes room for one more: with maxCount 2 and two copies out, the oldest is given back and the
  // new one makes two again. A maxCount of 0 gives back all of them, and the check below then ends
  // the call.
  while (!copies.empty() && std::ssize(copies) >= event.maxCount) {
    GiveBack(copies.front());
    copies.erase(copies.begin());
  }
  if (event.maxCount < 1) return nullptr;
  const Ref<SceneObject> parent = event.parentTransform ? event.parentTransform : Host();
  // The position and rotation are taken from the parent even where the copy isn't attached to it;
  // such a copy stays where it appeared.
  const Ref<SceneObject> copy = Global::RecycleManager()->GetInstance(
      event.eventObject, parent->ToWorld(event.localPosition), parent->Rotation() * FromEuler(event.localRotation),
      event.isPersistentParent ? parent : nullptr);
  if (!copy) return nullptr;
  // With isInfluenceRootScale the copy's own scale is 1 and the event's localScale isn't used.
  // Otherwise both are multiplied: a root scale of 2 and an event scale of 1.5 give 3.
  copy->SetLocalScale(event.isInfluenceRootScale ? Vector3{1, 1, 1} : Multiply(Host()->LocalScale(), event.localScale));
  PlayCutScene(*copy);
  copies.push_back(copy);
  return copy;
}

Ref<SceneObject> CharacterRoot::ActivateEventGameObject(const AniEvent& event) {
  // Going off first makes an object that is still on start over; without it, switching on would
  // change nothing.
  if (event.resetWhenActivation) SetActive(event.eventObject, false);
  SetActive(event.eventObject, true);
  for (const Ref<FxRoot>& effect : event.eventObject->GetAllBelow<FxRoot>()) effect->ResetAge();
  PlayCutScene(*event.eventObject);
  return event.eventObject;
}

ComponentParts CharacterRootEventLinker::Parts() {
  static constexpr Member fields[] = MEMBERS(CharacterRootEventLinker, characterRoot);
  static constexpr NamedOperation operations[] = {OPERATION(CharacterRootEventLinker, OnProcessAniEvent)};
  return {fields, operations};
}

void CharacterRootEventLinker::OnStarted() {
  // A root that was set beforehand is kept; otherwise the search goes up from the model.
  if (!characterRoot) characterRoot = Host()->GetAbove<CharacterRoot>();
}
void CharacterRootEventLinker::OnProcessAniEvent(int eventID) {
  if (characterRoot) characterRoot->OnProcessAniEvent(eventID);
}
