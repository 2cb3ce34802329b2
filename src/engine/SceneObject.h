#pragma once
#include "engine/ComponentType.h"
#include "engine/Math.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Which objects of a subtree a look-up visits. `Active` asks the own flags below the top, never the top itself
// or what is above it, so that a hidden list can be counted and refilled.
enum class Visit : bool { Active, All };

// How a new parent treats the object's place: the usual form keeps it where it is in the world.
enum class Placement : bool { KeepWorld, KeepLocal };

// Gives a component as the type or interface that a look-up asks for, or null.
using Match = void* (*)(Component* component);

// A node of the scene: a name, a place in space, children and components.
class SceneObject final : public Object {
 public:
  // A new object in the present scene, active, at the origin of its parent or of the scene.
  static Ref<SceneObject> Create(std::string name, const Ref<SceneObject>& parent = {});
  // A new object outside the scene, for templates and for trees that enter it later. It gets no hooks meanwhile.
  static Ref<SceneObject> CreateOutside(std::string name);

  const std::string& Name() const { return name_; }
  void SetName(std::string name) { name_ = std::move(name); }
  const std::string& Tag() const { return tag_; }
  void SetTag(std::string tag) { tag_ = std::move(tag); }
  int Layer() const { return layer_; }
  void SetLayer(int layer) { layer_ = layer, TellMove(); }

  // Its own flag, and whether it and all its parents are active.
  bool IsActiveSelf() const { return activeSelf_; }
  bool IsActiveInScene() const { return activeInScene_; }

  Ref<SceneObject> Parent() const;
  // None is the scene root. Does nothing where the parent lies below the object itself.
  void SetParent(const Ref<SceneObject>& parent, Placement placement = Placement::KeepWorld);
  std::size_t ChildCount() const;
  Ref<SceneObject> Child(std::size_t index) const;
  std::vector<Ref<SceneObject>> Children() const;
  void SetSiblingIndex(std::size_t index);
  bool IsBelow(const SceneObject& other) const;  // also true of the object itself

  // For layout: without copies, and told of every component that comes or goes, and of every child that does so, moves
  // or changes its own active flag.
  const std::vector<SceneObject*>& ChildList() const { return children_; }
  static inline void (*onPartsChange)(SceneObject& whole) = nullptr;

  // For physics: it counts the colliders on objects and below them, and hears once of each that moves until it forgets.
  void AddFollowers(int count);
  bool HasFollowers() const { return followers_ != 0; }
  void ForgetMove() { isMoved_ = false; }

  const Vector3& LocalPosition() const { return position_; }
  const Quaternion& LocalRotation() const { return rotation_; }
  const Vector3& LocalScale() const { return scale_; }
  void SetLocalPosition(const Vector3& position) { position_ = position, TellMove(); }
  void SetLocalRotation(const Quaternion& rotation) { rotation_ = rotation, TellMove(); }
  void SetLocalScale(const Vector3& scale) { scale_ = scale, TellMove(); }
  Vector3 Position() const;
  Quaternion Rotation() const;
  Vector3 Scale() const;  // exact only where no parent both turns and stretches
  void SetPosition(const Vector3& position);
  void SetRotation(const Quaternion& rotation);
  Vector3 Forward() const;
  Vector3 Up() const;
  Vector3 Right() const;
  Vector3 ToWorld(const Vector3& localPoint) const;
  Vector3 ToLocal(const Vector3& worldPoint) const;

  // Look-ups find subclasses and implementers too, and give none where nothing fits.
  template <class T>
  Ref<T> Get() const;
  template <class T>
  std::vector<Ref<T>> GetAll() const;
  template <class T>
  Ref<T> GetBelow(Visit visit = Visit::Active) const;  // depth first, the object itself first
  template <class T>
  std::vector<Ref<T>> GetAllBelow(Visit visit = Visit::Active) const;
  template <class T>
  Ref<T> GetAbove() const;  // on itself or the nearest parent

  // Its created and enabled hooks run inside the call when the object is active in the scene.
  template <class T>
  Ref<T> Add();
  Ref<Component> Add(const ComponentType& type);
  template <class T>
  Ref<T> GetOrAdd();

  // By name in the subtree, the object itself included or left out; by slash path among the children, inactive ones
  // too.
  Ref<SceneObject> FindBelow(std::string_view name, Visit visit = Visit::Active) const;
  Ref<SceneObject> FindUnder(std::string_view name, Visit visit = Visit::Active) const;
  Ref<SceneObject> FindPath(std::string_view path) const;

 private:
  friend class World;
  friend class Component;
  friend void SetActive(const Ref<SceneObject>& object, bool active);
  friend void KeepAcrossScenes(const Ref<SceneObject>& object);
  friend std::vector<std::pair<Component*, void*>> FindComponentsInScenes(Match match, bool firstOnly);
  friend Ref<SceneObject> FindObject(std::string_view name);
  friend Ref<SceneObject> FindObjectByTag(std::string_view tag);
  friend std::vector<Ref<SceneObject>> FindObjectsByTag(std::string_view tag);
  friend std::vector<Ref<SceneObject>> FindObjectsByLayer(int layer);

  explicit SceneObject(std::string name) : name_(std::move(name)) {}
  ~SceneObject() override;

  std::vector<SceneObject*>& Siblings() const;  // the list that it stands in
  bool RefusesChildren() const;                 // while it is being destroyed; the log says so
  void TellMove() {
    if (followers_ != 0 && !isMoved_) ReportMove();
  }
  void ReportMove();
  void TellParent() const {
    if (parent_ && onPartsChange) onPartsChange(*parent_);
  }
  void TellLayout() {
    if (onPartsChange) onPartsChange(*this);
    TellParent();
  }
  void Hang(SceneObject* parent);  // moves it to the end of the parent's children, or of the scene

  template <class Test>
  static void CollectActive(const Test& test, bool firstOnly, std::vector<Ref<SceneObject>>& found);
  Component* First(Match match, void** as) const;
  Component* FirstBelow(Match match, Visit visit, void** as) const;
  void Collect(Match match, std::vector<std::pair<Component*, void*>>& found) const;
  void CollectBelow(Match match, Visit visit, std::vector<std::pair<Component*, void*>>& found) const;

  std::string name_;
  std::string tag_;
  int layer_ = 0;
  bool activeSelf_ = true;
  bool activeInScene_ = false;
  bool outside_ = false;   // its tree lies in no scene; told by the root alone
  bool survives_ = false;  // scene changes
  bool doomed_ = false;
  int followers_ = 0;
  bool isMoved_ = false;
  Vector3 position_;
  Quaternion rotation_;
  Vector3 scale_{1, 1, 1};
  SceneObject* parent_ = nullptr;
  std::vector<SceneObject*> children_;
  std::vector<Component*> components_;
};

// What only sets something takes a reference and does nothing on none.
void SetActive(const Ref<SceneObject>& object, bool active);
void SetActive(const Ref<Component>& component, bool active);  // the component's host

// Gone for everybody at once; its last hooks run and its memory is freed at the end of the frame.
void Destroy(const Ref<SceneObject>& object);
void Destroy(const Ref<Component>& component);
// The same, but the last hooks run inside the call.
void DestroyNow(const Ref<SceneObject>& object);
void DestroyNow(const Ref<Component>& component);

// Keeps the object, with everything under it, over scene changes.
void KeepAcrossScenes(const Ref<SceneObject>& object);

// A copy of a template or of a living object, named after it with "(Clone)". References inside point into the copy.
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<SceneObject>& parent = {});
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Vector3& position, const Quaternion& rotation,
                             const Ref<SceneObject>& parent = {});

// In the scenes, in hierarchy order. Only what is active is found.
template <class T>
Ref<T> FindInScenes();
template <class T>
std::vector<Ref<T>> FindAllInScenes();
Ref<SceneObject> FindObject(std::string_view name);
Ref<SceneObject> FindObjectByTag(std::string_view tag);
std::vector<Ref<SceneObject>> FindObjectsByTag(std::string_view tag);
std::vector<Ref<SceneObject>> FindObjectsByLayer(int layer);
std::vector<Ref<SceneObject>> RootObjects();  // the active ones without a parent

}  // namespace Engine

#include "engine/SceneObject.inl"
