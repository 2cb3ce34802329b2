/*
 * Keeps the tree of scene objects and answers questions about it. An object stands in one sibling
 * list, that of its parent or one of the world's two, and owns its children and components through
 * plain pointers. Changes to the tree are refused for doomed objects, then made in the lists, and
 * only then passed to the world through Refresh or Settle. Positions, rotations and scales are
 * stored relative to the parent; world values are worked out on each request by following the
 * parents. Searches run depth first in sibling order.
 */
#include "engine/SceneObject.h"

#include "engine/Log.h"
#include "engine/World.h"
#include "engine/physics/Physics.h"

#include <algorithm>

namespace Engine {

namespace {

SceneObject* ParentOf(const Ref<SceneObject>& parent) { return parent.Get(); }

}  // namespace

// A parent that is none or already gone makes a root object; a doomed one gives none.
Ref<SceneObject> SceneObject::Create(std::string name, const Ref<SceneObject>& parent) {
  SceneObject* above = ParentOf(parent);
  if (above && above->RefusesChildren()) return nullptr;
  auto* object = new SceneObject(std::move(name));
  object->Hang(above);
  // Copied from the parent by hand, as this path calls no Refresh.
  object->activeInScene_ = above ? above->activeInScene_ : true;
  return object;
}

Ref<SceneObject> SceneObject::CreateOutside(std::string name) {
  auto* object = new SceneObject(std::move(name));
  // Must be set before Siblings(), which picks the list by it. The searches through the scenes
  // start at roots_ and so never meet an object in outside_.
  object->outside_ = true;
  object->Siblings().push_back(object);
  return object;
}

SceneObject::~SceneObject() {
  for (Component* component : components_) delete component;
  // A child doesn't take itself out of children_ when it is deleted, which this loop relies on.
  // Whoever deletes an object alone has to remove it from its sibling list.
  for (SceneObject* child : children_) delete child;
}

std::vector<SceneObject*>& SceneObject::Siblings() const {
  if (parent_) return parent_->children_;
  return outside_ ? World::Current().outside_ : World::Current().roots_;
}

bool SceneObject::RefusesChildren() const {
  if (doomed_) LogError("'" + name_ + "' is being destroyed: nothing can be added to it.");
  return doomed_;
}

// The order matters: Siblings() depends on parent_ and outside_, so the object leaves the old list
// before they change and enters the new one after. Its followers move along: with 3 of them, each
// object above loses 3 on the old side and gains 3 on the new. TellParent runs once under each
// parent.
void SceneObject::Hang(SceneObject* parent) {
  std::erase(Siblings(), this);
  TellParent();
  if (parent_) parent_->AddFollowers(-followers_);
  parent_ = parent;
  outside_ = false;
  if (parent_) parent_->AddFollowers(followers_);
  Siblings().push_back(this);
  TellParent();
  TellMove();
}

Ref<SceneObject> SceneObject::Parent() const { return parent_ ? Ref<SceneObject>(parent_) : nullptr; }

void SceneObject::SetParent(const Ref<SceneObject>& parent, Placement placement) {
  SceneObject* above = ParentOf(parent);
  // An object outside has no parent either, like a root. Moving it to none is still a real move,
  // into roots_.
  const bool isThere = above == parent_ && !outside_;
  // IsBelow also holds for the object itself, so this stops every loop in the tree, which would
  // make the walks up the parents endless.
  if (isThere || doomed_ || (above && (above->doomed_ || above->IsBelow(*this)))) return;
  // Read before Hang, since afterwards these would be computed through the new parent.
  const Vector3 position = Position();
  const Quaternion rotation = Rotation();
  const Vector3 scale = Scale();
  Hang(above);
  if (placement == Placement::KeepWorld) {
    SetPosition(position);
    SetRotation(rotation);
    const Vector3 stretch = above ? above->Scale() : Vector3{1, 1, 1};
    // A world scale of 2 under a parent of scale 4 becomes 0.5. Under a scale of 0 no local scale
    // can restore the size, so it is taken as it is.
    const auto divide = [](float size, float by) { return by == 0 ? size : size / by; };
    SetLocalScale({divide(scale.x, stretch.x), divide(scale.y, stretch.y), divide(scale.z, stretch.z)});
  }
  SceneObject* self = this;
  World::Current().Refresh({&self, 1});
}

std::size_t SceneObject::ChildCount() const { return children_.size(); }

Ref<SceneObject> SceneObject::Child(std::size_t index) const {
  return index < children_.size() ? Ref<SceneObject>(children_[index]) : nullptr;
}

// A copy, so the caller may change the tree while going through it.
std::vector<Ref<SceneObject>> SceneObject::Children() const { return {children_.begin(), children_.end()}; }

void SceneObject::SetSiblingIndex(std::size_t index) {
  if (doomed_) return;
  auto& siblings = Siblings();
  std::erase(siblings, this);
  // The size is taken after the removal, so an index that is too large means the last place: A in
  // A, B, C with index 5 gives B, C, A.
  siblings.insert(siblings.begin() + static_cast<std::ptrdiff_t>(std::min(index, siblings.size())), this);
  TellParent();
}

// An object counts as below itself.
bool SceneObject::IsBelow(const SceneObject& other) const {
  const SceneObject* object = this;
  while (object && object != &other) object = object->parent_;
  return object;
}

// Each level scales, then turns, then shifts. The point (1, 0, 0) in an unturned root of scale 2
// at (5, 0, 0) lands at (7, 0, 0).
Vector3 SceneObject::ToWorld(const Vector3& localPoint) const {
  Vector3 point = localPoint;
  for (const SceneObject* object = this; object; object = object->parent_) {
    point = object->position_ + object->rotation_ * Multiply(object->scale_, point);
  }
  return point;
}

// Undoes ToWorld from the root downwards, each level in reverse order: (7, 0, 0) in the example
// there goes to (2, 0, 0) and back to (1, 0, 0). An axis with scale 0 has lost its value and gives
// 0.
Vector3 SceneObject::ToLocal(const Vector3& worldPoint) const {
  const Vector3 above = parent_ ? parent_->ToLocal(worldPoint) : worldPoint;
  const Vector3 turned = Inverse(rotation_) * (above - position_);
  const auto divide = [](float size, float by) { return by == 0 ? 0 : size / by; };
  return {divide(turned.x, scale_.x), divide(turned.y, scale_.y), divide(turned.z, scale_.z)};
}

Vector3 SceneObject::Position() const { return parent_ ? parent_->ToWorld(position_) : position_; }

Quaternion SceneObject::Rotation() const { return parent_ ? parent_->Rotation() * rotation_ : rotation_; }

// Multiplies axis by axis without regard to rotation. For a turned child under an uneven scale it
// therefore differs from the stretch that ToWorld applies.
Vector3 SceneObject::Scale() const { return parent_ ? Multiply(parent_->Scale(), scale_) : scale_; }

void SceneObject::SetPosition(const Vector3& position) {
  SetLocalPosition(parent_ ? parent_->ToLocal(position) : position);
}

// Counts on this object and all above it.
void SceneObject::AddFollowers(int count) {
  for (SceneObject* object = this; object && count != 0; object = object->parent_) object->followers_ += count;
}

void SceneObject::ReportMove() {
  isMoved_ = true;
  World::Current().Physics().Moved(*this);
}

void SceneObject::SetRotation(const Quaternion& rotation) {
  // World rotation is parent times local, so the parent's inverse goes on the left.
  SetLocalRotation(parent_ ? Inverse(parent_->Rotation()) * rotation : rotation);
}

Vector3 SceneObject::Forward() const { return Rotation() * Vector3{0, 0, 1}; }
Vector3 SceneObject::Up() const { return Rotation() * Vector3{0, 1, 0}; }
Vector3 SceneObject::Right() const { return Rotation() * Vector3{1, 0, 0}; }

Ref<Component> SceneObject::Add(const ComponentType& type) {
  if (doomed_) {
    LogError("'" + name_ + "' is being destroyed: no " + std::string(type.name) + " can be added to it.");
    return nullptr;
  }
  // A type without `make` is a base. That is a mistake in the calling code and throws, while a
  // doomed host is only logged.
  if (!type.make) throw std::logic_error(std::string(type.name) + " is a base only: add one of its subclasses.");
  Component* component = type.make().release();
  // Set after construction, so the component's constructor can't use them yet, but before Settle,
  // which gets a complete component.
  component->type_ = &type;
  component->host_ = this;
  components_.push_back(component);
  TellLayout();
  World::Current().Settle({&component, 1});
  return component;
}

// `match` gives null or the component as the type asked for. That pointer is handed out through
// `as`, because an interface within a component can have another address. Whether something was
// found is told by the return value alone.
Component* SceneObject::First(Match match, void** as) const {
  for (Component* component : components_) {
    if ((*as = match(component))) return component;
  }
  return nullptr;
}

// The starting object is searched even when it is inactive. An inactive child is skipped with all
// below it, so checking activeSelf_ on the way down is enough.
Component* SceneObject::FirstBelow(Match match, Visit visit, void** as) const {
  if (Component* found = First(match, as)) return found;
  for (const SceneObject* child : children_) {
    if (visit == Visit::Active && !child->activeSelf_) continue;
    if (Component* found = child->FirstBelow(match, visit, as)) return found;
  }
  return nullptr;
}

void SceneObject::Collect(Match match, std::vector<std::pair<Component*, void*>>& found) const {
  for (Component* component : components_) {
    if (void* as = match(component)) found.emplace_back(component, as);
  }
}

void SceneObject::CollectBelow(Match match, Visit visit, std::vector<std::pair<Component*, void*>>& found) const {
  Collect(match, found);
  for (const SceneObject* child : children_) {
    if (visit == Visit::All || child->activeSelf_) child->CollectBelow(match, visit, found);
  }
}

Ref<SceneObject> SceneObject::FindBelow(std::string_view name, Visit visit) const {
  // The search is const, but its result may be changed by the caller; hence the cast.
  return name_ == name ? Ref<SceneObject>(const_cast<SceneObject*>(this)) : FindUnder(name, visit);
}

Ref<SceneObject> SceneObject::FindUnder(std::string_view name, Visit visit) const {
  for (const SceneObject* child : children_) {
    if (visit == Visit::Active && !child->activeSelf_) continue;
    if (Ref<SceneObject> found = child->FindBelow(name, visit)) return found;
  }
  return nullptr;
}

// "Arm/Hand" looks for Arm among the direct children, then for Hand among those of Arm. Inactive
// objects count too. Only the first child of a name is followed, even if a second one would have
// the rest of the path.
Ref<SceneObject> SceneObject::FindPath(std::string_view path) const {
  const std::size_t slash = path.find('/');
  const auto child = std::ranges::find(children_, path.substr(0, slash), &SceneObject::name_);
  if (child == children_.end()) return nullptr;
  return slash == std::string_view::npos ? Ref<SceneObject>(*child) : (*child)->FindPath(path.substr(slash + 1));
}

template <class Test>
void SceneObject::CollectActive(const Test& test, bool firstOnly, std::vector<Ref<SceneObject>>& found) {
  // A lambda can't name itself, so it receives itself as `self` to go deeper.
  const auto visit = [&](const auto& self, const std::vector<SceneObject*>& objects) -> void {
    for (SceneObject* object : objects) {
      if (!object->activeSelf_) continue;
      if (test(*object)) found.push_back(object);
      // After a match further down, the loop above still tests its next active sibling before it
      // stops. `found` may then hold more than one, so callers take the first.
      if (firstOnly && !found.empty()) return;
      self(self, object->children_);
    }
  };
  visit(visit, World::Current().roots_);
}

std::vector<Ref<SceneObject>> RootObjects() {
  std::vector<Ref<SceneObject>> found;
  for (SceneObject* root : World::Current().roots_) {
    if (root->IsActiveSelf()) found.push_back(root);
  }
  return found;
}

// Pairs each component with its pointer as the type asked for. With `firstOnly` the list has one
// entry or none.
std::vector<std::pair<Component*, void*>> FindComponentsInScenes(Match match, bool firstOnly) {
  std::vector<std::pair<Component*, void*>> found;
  for (const SceneObject* root : World::Current().roots_) {
    if (!root->activeSelf_) continue;
    void* as = nullptr;
    if (!firstOnly) {
      root->CollectBelow(match, Visit::Active, found);
    } else if (Component* component = root->FirstBelow(match, Visit::Active, &as)) {
      return {{component, as}};
    }
  }
  return found;
}

Ref<SceneObject> FindObject(std::string_view name) {
  std::vector<Ref<SceneObject>> found;
  SceneObject::CollectActive([&](const SceneObject& object) { return object.Name() == name; }, true, found);
  return found.empty() ? nullptr : found[0];
}

Ref<SceneObject> FindObjectByTag(std::string_view tag) {
  std::vector<Ref<SceneObject>> found;
  SceneObject::CollectActive([&](const SceneObject& object) { return object.Tag() == tag; }, true, found);
  return found.empty() ? nullptr : found[0];
}

std::vector<Ref<SceneObject>> FindObjectsByTag(std::string_view tag) {
  std::vector<Ref<SceneObject>> found;
  SceneObject::CollectActive([&](const SceneObject& object) { return object.Tag() == tag; }, false, found);
  return found;
}

std::vector<Ref<SceneObject>> FindObjectsByLayer(int layer) {
  std::vector<Ref<SceneObject>> found;
  SceneObject::CollectActive([&](const SceneObject& object) { return object.Layer() == layer; }, false, found);
  return found;
}

void SetActive(const Ref<SceneObject>& object, bool active) {
  SceneObject* self = object.Get();
  // Without a change nothing is told or refreshed.
  if (!self || self->doomed_ || self->activeSelf_ == active) return;
  self->activeSelf_ = active;
  self->TellParent();
  World::Current().Refresh({&self, 1});
}

// Switches the whole host, not just this component.
void SetActive(const Ref<Component>& component, bool active) {
  if (component) SetActive(component->Host(), active);
}

void KeepAcrossScenes(const Ref<SceneObject>& object) {
  // Marks this object alone; its children keep their own flag.
  if (object) object->survives_ = true;
}

}  // namespace Engine
