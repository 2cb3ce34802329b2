/*
 * Runs the game frame by frame and takes scene objects and components through their lives.
 * RunFrame sets the order: clock, scene change, input, fixed steps, updates, drawing, destruction.
 * Activation flows from Enter through Refresh and Settle to SettleRunning, which queues components
 * in `starting_` until RunStarts gives them their started hook. Destruction goes in stages: Doom
 * unlinks and marks, RunLastHooks lets the family say goodbye, and FreeMemory deletes at the end
 * of the frame. The free functions reach the one World through `current_`, so it has to exist
 * before they are called.
 */
#include "engine/World.h"

#include "engine/assets/Bundle.h"
#include "engine/physics/Physics.h"
#include "engine/widgets/Letters.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace Engine {

namespace {

// With the default step of 0.02 s this holds a frame to 17 fixed steps, however long the frame
// took.
constexpr float kLongestFrame = 1.0f / 3;
// The part of the difference that smoothDelta takes up in a frame: from 0.010 towards a delta of
// 0.020 it goes to 0.012.
constexpr float kSmoothing = 0.2f;

}  // namespace

World::World() {
  // A constructor that throws has no destructor run after it, so the first world keeps its place
  // in `current_`.
  if (current_) throw std::logic_error("A world exists already: end it before you make another.");
  current_ = this;
}

World::~World() {
  // No last hooks: the process ends, and what must hear of it has heard by its quit hook.
  while (!roots_.empty()) garbage_.push_back(Doom(roots_.back()));
  while (!outside_.empty()) garbage_.push_back(Doom(outside_.back()));
  // These left the lists of roots when they were destroyed, so the loops above can't find them.
  garbage_.insert(garbage_.end(), doomed_.begin(), doomed_.end());
  FreeMemory();
  current_ = nullptr;
}

void World::ThrowNone() { throw std::logic_error("There is no world: make one before the first scene object."); }

Clock& Time() { return World::Current().time; }
Device& ThisDevice() { return World::Current().thisDevice; }
Graphics& RenderState() { return World::Current().renderState; }
Input& Inputs() { return World::Current().inputs; }
NativeBridge& Native() { return World::Current().native; }
// RunFrame and Forsake look at `physics_` itself instead of calling this, so a game that doesn't
// use physics never makes a physics world through them.
PhysicsWorld& World::Physics() {
  if (!physics_) {
    const auto layers = files.ReadContent("layers.txt");
    physics_ = std::make_unique<PhysicsWorld>(layers ? Layers(*layers) : Layers());
  }
  return *physics_;
}

Letters& TextLetters() {
  World& world = World::Current();
  if (!world.letters) world.letters = std::make_unique<Letters>(GameFonts(world.files.contentFolder));
  return *world.letters;
}
Random& SharedRandom() { return World::Current().sharedRandom; }

Ref<Object> FindBuiltIn(std::string_view path) {
  const auto& builtIn = World::Current().builtIn;
  return builtIn ? builtIn->Load(path) : nullptr;
}

void KeepAsset(std::unique_ptr<Asset> asset) {
  // Read before the pointer is given away.
  const ObjectId id = asset->Id();
  World::Current().loadedAssets.emplace(id, std::move(asset));
}

// Takes effect at once, unlike the destruction of scene objects. An asset that isn't in the map is
// left alone.
void Destroy(const Ref<Asset>& asset) {
  if (asset) World::Current().loadedAssets.erase(asset.Id());
}

void SetContentSource(ContentSource source) { World::Current().contentSource = std::move(source); }

Ref<Object> FindContent(std::string_view path) {
  const ContentSource& source = World::Current().contentSource;
  return source ? source(path) : nullptr;
}

void World::RunFrame(double elapsed) {
  AdvanceClock(elapsed);
  // Before any update, so that a whole frame belongs to one scene.
  TakeOverScene();
  log.HandOver();
  native.Deliver();
  overlay.BeginFrame();
  pointers.Take(inputs.touches);
  // Also makes room in `updating_` for each registered type, which the passes below index by type
  // number.
  SortUpdates();
  const auto update = [this](const std::vector<const ComponentType*>& order, UpdateAll ComponentType::* hook) {
    // Before each pass, so that what an earlier pass enabled has its started hook before its first
    // update.
    RunStarts();
    for (const ComponentType* type : order) {
      if (type->*hook) (type->*hook)(updating_[type->number]);
    }
  };
  // What is left over waits for the next frame: 0.05 s due at a step of 0.02 s gives two steps and
  // keeps 0.01 s. The step must be above zero, or the loop doesn't end.
  for (; fixedTimeDue_ >= time.fixedStep; fixedTimeDue_ -= time.fixedStep) {
    update(frameOrder_, &ComponentType::fixedUpdate);
    if (physics_) physics_->Step(time.fixedStep);
    tasks.RunFixedTasks();
  }
  update(frameOrder_, &ComponentType::update);
  tasks.RunFrameTasks();
  update(frameOrder_, &ComponentType::animate);
  update(lateOrder_, &ComponentType::lateUpdate);
  if (draw) draw();
  // What the updates destroyed gets its last hooks before the end-of-frame tasks run; the second
  // call is for what those tasks destroy.
  DestroyDoomed();
  tasks.RunEndOfFrameTasks();
  DestroyDoomed();
  FreeMemory();
  // Last, so that every step of the frame could still see its input.
  inputs.EndFrame();
}

// Drops what counts for a single frame; otherwise the next one would see the same key presses and
// wheel turns again.
void Input::EndFrame() {
  keysDown.clear();
  keysUp.clear();
  touches.clear();
  wheel = 0;
  text.clear();
  composing.reset();
}

void World::AdvanceClock(double elapsed) {
  time.frame++;
  time.sinceStart += elapsed;
  time.unscaledDelta = static_cast<float>(elapsed);
  // Capped before and after scaling. One second at scale 0.5 gives 0.167, not 0.333; 0.25 s at
  // scale 2 would give 0.5 and is held to 0.333.
  time.delta = std::min(std::min(time.unscaledDelta, kLongestFrame) * time.scale, kLongestFrame);
  // The first frame is taken whole, so that the average doesn't have to climb from zero.
  time.smoothDelta += (time.delta - time.smoothDelta) * (time.frame == 1 ? 1 : kSmoothing);
  time.now += time.delta;
  fixedTimeDue_ += time.delta;
}

void World::SetUpdateOrder(std::span<const ComponentType* const> frame, std::span<const ComponentType* const> late) {
  frameFirst_.assign(frame.begin(), frame.end());
  lateFirst_.assign(late.begin(), late.end());
  // Makes the next SortUpdates sort again, though the number of types hasn't changed.
  sortedTypes_ = 0;
}

// Subclasses of a listed type stand where it does, unless they are listed themselves.
void World::SortUpdates() {
  const auto& types = AllComponentTypes();
  // Sorting is due only when types were registered since the last time, or a new order was set.
  if (sortedTypes_ == types.size()) return;
  sortedTypes_ = types.size();
  updating_.resize(types.size());
  const auto sort = [&types](const std::vector<const ComponentType*>& first) {
    const auto place = [&first](const ComponentType* type) {
      // Climbs through the base types to the nearest listed one. With two types listed, a subclass
      // of the first gets 0, and a type without a listed base gets 2, behind them all.
      for (; type; type = type->base) {
        const auto found = std::ranges::find(first, type);
        if (found != first.end()) return found - first.begin();
      }
      return std::ssize(first);
    };
    std::vector<const ComponentType*> order = types;
    // The number breaks ties, so types in the same place keep the order of their registration.
    std::ranges::sort(order, {}, [&](const ComponentType* type) { return std::pair(place(type), type->number); });
    return order;
  };
  frameOrder_ = sort(frameFirst_);
  lateOrder_ = sort(lateFirst_);
}

// The number lets a caller recognise his change later: once change 2 replaces change 1,
// IsChangeOver(1) is true. An empty `build` counts as no change waiting.
int World::ChangeScene(std::string name, BuildScene build) {
  nextSceneName_ = std::move(name);
  nextScene_ = std::move(build);
  return ++lastChange_;
}

void World::CancelChange(int change) {
  // A change that was replaced counts as over, so its owner can't cancel the newer one by mistake.
  if (!IsChangeOver(change)) nextScene_ = nullptr;
}

void World::TakeOverScene() {
  if (!nextScene_) return;
  // Taken out before any hook runs, so that a ChangeScene called by a last hook or by `build`
  // stays waiting for the next frame.
  const BuildScene build = std::exchange(nextScene_, nullptr);
  sceneName_ = std::move(nextSceneName_);
  const auto saveSurvivors = [](const auto& self, SceneObject* object) -> void {
    // Walks a copy, because SetParent takes the child out of the list. A survivor keeps all that
    // hangs below it, so the search stops there.
    for (SceneObject* child : std::vector(object->children_)) {
      if (child->survives_) {
        child->SetParent(nullptr);
      } else {
        self(self, child);
      }
    }
  };
  // Last hooks may make new objects, or destroy some: these go too.
  const auto goes = [](const SceneObject* root) { return !root->survives_; };
  // Looks from the beginning after each root, since hooks may have changed `roots_`. DestroyDoomed
  // comes first, for what was already waiting for its last hooks.
  for (DestroyDoomed();; DestroyDoomed()) {
    const auto root = std::ranges::find_if(roots_, goes);
    if (root == roots_.end()) break;
    SceneObject* object = *root;
    saveSurvivors(saveSurvivors, object);
    DestroyNow(Ref<SceneObject>(object));
  }
  Enter(build());
}

// Hangs every tree before the single Refresh. Refreshed one by one, the first tree would have its
// enabled hooks before the second had its created ones.
void World::Enter(std::span<const Ref<SceneObject>> trees, const Ref<SceneObject>& parent) {
  SceneObject* above = parent.Get();
  if (above && above->RefusesChildren()) {
    for (const Ref<SceneObject>& tree : trees) Destroy(tree);
    return;
  }
  std::vector<SceneObject*> entering;
  for (const Ref<SceneObject>& tree : trees) {
    SceneObject* root = tree.Get();
    if (!root || root->doomed_) continue;
    root->Hang(above);
    entering.push_back(root);
  }
  Refresh(entering);
}

void World::Refresh(std::span<SceneObject* const> objects) {
  std::vector<Component*> changed;
  const auto visit = [&changed](const auto& self, SceneObject* object) -> void {
    // A root has no parent to ask: it can be active in the scene, but not among the outside trees.
    const bool above = object->parent_ ? object->parent_->activeInScene_ : !object->outside_;
    const bool active = above && object->activeSelf_;
    // Where the state stays the same, all below agrees with it already, so the walk can stop.
    if (object->activeInScene_ == active) return;
    object->activeInScene_ = active;
    changed.insert(changed.end(), object->components_.begin(), object->components_.end());
    for (SceneObject* child : object->children_) self(self, child);
  };
  for (SceneObject* object : objects) visit(visit, object);
  // All flags are set by now, so each hook sees the final state. The raw pointers hold even if a
  // hook destroys components, since memory is freed later.
  for (Component* component : changed) {
    // Asked again here, because an earlier hook may have activated the object once more.
    if (component->host_->activeInScene_) continue;
    tasks.StopOwnedBy(*component);
    if (component->created_ && !component->doomed_)
      RunHook(*component, "OnDeactivated", [=] { component->OnDeactivated(); });
  }
  Settle(changed);
}

// Two passes, so that an enabled hook can rely on the created hooks of all the components given
// here.
void World::Settle(std::span<Component* const> components) {
  for (Component* component : components) {
    if (component->created_ || component->doomed_ || !component->host_->activeInScene_) continue;
    // Set before the hook, so that a nested Settle doesn't create the component a second time.
    component->created_ = true;
    const ComponentType& type = *component->type_;
    if (type.update || type.lateUpdate || type.fixedUpdate || type.animate) {
      // Growing a deque at its end leaves references to its lists valid, even while an update pass
      // goes through one of them.
      if (updating_.size() <= type.number) updating_.resize(type.number + 1);
      updating_[type.number].push_back(component);
    }
    RunHook(*component, "OnCreated", [=] { component->OnCreated(); });
  }
  for (Component* component : components) SettleRunning(*component);
}

// Compares what should run with what does, so calling it again without a change does nothing.
void World::SettleRunning(Component& component) {
  const bool runs = component.created_ && component.enabled_ && component.host_->activeInScene_;
  if (component.doomed_ || component.running_ == runs) return;
  // Set before the hooks: one that switches the component off again comes back here and finds the
  // true state.
  component.running_ = runs;
  // Updates wait for the started hook; a component that had it earlier gets them back at once.
  component.updates_ = runs && component.started_;
  if (runs) {
    if (!component.started_) starting_.push_back(&component);
    RunHook(component, "OnEnabled", [&] { component.OnEnabled(); });
  } else {
    RunHook(component, "OnDisabled", [&] { component.OnDisabled(); });
  }
}

void World::RunStarts() {
  // By index, since a started hook may enable more components; these are added to the list and
  // start in this same pass.
  for (std::size_t i = 0; i < starting_.size(); ++i) {
    Component* component = starting_[i];
    // The list can hold a component twice, if it was disabled and enabled while waiting. One that
    // isn't running is dropped here, and SettleRunning queues it again when it runs.
    if (component->doomed_ || component->started_ || !component->running_) continue;
    component->started_ = component->updates_ = true;
    RunHook(*component, "OnStarted", [=] { component->OnStarted(); });
  }
  starting_.clear();
}

std::vector<Component*> World::ActiveComponents() const {
  std::vector<std::pair<Component*, void*>> found;
  for (const SceneObject* root : roots_) {
    if (root->activeSelf_)
      root->CollectBelow([](Component* component) -> void* { return component; }, Visit::Active, found);
  }
  std::vector<Component*> components;
  for (const auto& [component, as] : found) components.push_back(component);
  return components;
}

template <class Hook>
void World::TellAll(std::string_view name, const Hook& hook) {
  for (Component* component : ActiveComponents()) {
    // The list was made before the first hook, so a component may have been disabled or destroyed
    // since.
    if (component->running_ && !component->doomed_) RunHook(*component, name, [&] { hook(*component); });
  }
}

void World::Focus(bool focused) {
  TellAll("OnApplicationFocus", [focused](Component& component) { component.OnApplicationFocus(focused); });
}
void World::Pause(bool paused) {
  TellAll("OnApplicationPause", [paused](Component& component) { component.OnApplicationPause(paused); });
}
void World::Quit() {
  TellAll("OnApplicationQuit", [](Component& component) { component.OnApplicationQuit(); });
}

// To everybody else the object is gone from here on. Its memory and its parent stay until the end of the frame.
World::Doomed World::Doom(SceneObject* object) {
  // Once out of the list it isn't part of its parent's family. If the parent is destroyed later in
  // the frame, the object still gets its last hooks and its deletion once.
  std::erase(object->Siblings(), object);
  object->TellParent();
  const Doomed doomed{object, nullptr};
  const Family family = FamilyOf(doomed);
  for (SceneObject* member : family.objects) {
    // The whole family is marked, so that a later Destroy of a member finds nothing to do.
    member->doomed_ = true;
    member->SetExists(false);
  }
  for (Component* component : family.components) Forsake(*component);
  StopTasks(family);
  return doomed;
}

World::Doomed World::Doom(Component* component) {
  std::erase(component->host_->components_, component);
  component->host_->TellLayout();
  const Doomed doomed{nullptr, component};
  Forsake(*component);
  StopTasks(FamilyOf(doomed));
  return doomed;
}

void World::Forsake(Component& component) {
  component.doomed_ = true;
  component.updates_ = false;
  component.SetExists(false);
  // The list itself isn't touched here, since an update pass may be going through it; FreeMemory
  // cleans it.
  staleUpdates_.insert(component.type_->number);
  if (physics_ && component.type_->Is(componentTypeOf<Collider>)) {
    physics_->Forget(static_cast<Collider&>(component));
  }
}

void World::StopTasks(const Family& family) {
  for (Component* component : family.components) {
    tasks.StopOwnedBy(*component);
    tasks.EndRoutinesOf(*component);
  }
}

World::Family World::FamilyOf(const Doomed& doomed) {
  Family family;
  if (doomed.component) family.components.push_back(doomed.component);
  const auto collect = [&family](const auto& self, SceneObject* object) -> void {
    family.objects.push_back(object);
    family.components.insert(family.components.end(), object->components_.begin(), object->components_.end());
    for (SceneObject* child : object->children_) self(self, child);
  };
  if (doomed.object) collect(collect, doomed.object);
  return family;
}

// For the length of these hooks the family exists again, and with it the parents that it hung in.
void World::RunLastHooks(const Doomed& doomed) {
  const Family family = FamilyOf(doomed);
  std::vector<Object*> revived(family.components.begin(), family.components.end());
  revived.insert(revived.end(), family.objects.begin(), family.objects.end());
  SceneObject* above = doomed.object ? doomed.object->parent_ : doomed.component->host_;
  // Parents destroyed in the same frame come back too. If a child is destroyed and then its
  // parent, the child's hooks still find the parent.
  for (; above; above = above->parent_) {
    if (!above->doomed_) continue;
    revived.push_back(above);
    revived.insert(revived.end(), above->components_.begin(), above->components_.end());
  }
  for (Object* object : revived) object->SetExists(true);
  // All disabled hooks come before the first destroyed hook. Components that were never created
  // get neither.
  for (Component* component : family.components) {
    if (!component->running_) continue;
    component->running_ = false;
    RunHook(*component, "OnDisabled", [=] { component->OnDisabled(); });
  }
  for (Component* component : family.components) {
    if (component->created_) RunHook(*component, "OnDestroyed", [=] { component->OnDestroyed(); });
  }
  for (Object* object : revived) object->SetExists(false);
  // Once more, for tasks that the last hooks started.
  StopTasks(family);
}

void World::DestroyDoomed() {
  // By index and with a copy, since last hooks may destroy more and make the list grow; that is
  // dealt with in the same loop.
  for (std::size_t i = 0; i < doomed_.size(); ++i) {
    const Doomed doomed = doomed_[i];
    RunLastHooks(doomed);
    garbage_.push_back(doomed);
  }
  doomed_.clear();
}

void World::FreeMemory() {
  if (garbage_.empty()) return;
  const auto isDoomed = [](const Component* component) { return component->doomed_; };
  // Every list that may still point to destroyed components is cleaned before the memory goes.
  std::erase_if(starting_, isDoomed);
  for (const std::uint32_t type : staleUpdates_) {
    if (type < updating_.size()) std::erase_if(updating_[type], isDoomed);
  }
  staleUpdates_.clear();
  // The list is emptied first, so that the loop doesn't walk a vector that a destructor adds to.
  // One pointer of each pair is null, and deleting null does nothing.
  for (const Doomed& doomed : std::exchange(garbage_, {})) {
    delete doomed.object;
    delete doomed.component;
  }
}

template <class T>
void World::End(const Ref<T>& target, bool now) {
  // An empty reference, or a second Destroy of the same target, ends here.
  if (!target || target->doomed_) return;
  const Doomed doomed = Doom(target.Get());
  // Even now only the hooks run at once. The memory waits for FreeMemory, so loops that hold raw
  // pointers can go on.
  if (now) RunLastHooks(doomed);
  (now ? garbage_ : doomed_).push_back(doomed);
}

void Destroy(const Ref<SceneObject>& object) { World::Current().End(object, false); }
void Destroy(const Ref<Component>& component) { World::Current().End(component, false); }
void DestroyNow(const Ref<SceneObject>& object) { World::Current().End(object, true); }
void DestroyNow(const Ref<Component>& component) { World::Current().End(component, true); }

}  // namespace Engine
