/*
 * Builds trees of scene objects from JSON text, or as copies of other trees, through the reflected
 * fields of component types. Both ways take two passes: objects, components and plain values come
 * first, and references are set once the whole tree stands, since they may point to something made
 * later. A failed read throws with the source and the place in the tree, and destroys the
 * unfinished tree. SceneLoad splits the work: reading and parsing go to another thread, while
 * objects are made in the change that it asks of the World.
 */
#include "engine/Template.h"

#include "base/JsonValues.h"
#include "engine/Http.h"
#include "engine/World.h"

#include <fmt/format.h>
#include <map>
#include <nlohmann/json.hpp>

namespace Engine {

namespace {

// Writes straight into the component's memory at the field's offset, so the type that FindField is
// asked for must be that of the component itself. Errors in the value get the field's name in
// front; the missing field is thrown outside the try, as its message has the name already.
void ReadField(Component& component, std::string_view name, const Json& value,
               const ReadReference& readReference = {}) {
  const Member* field = FindField(component.Type(), name);
  if (!field) throw JsonError(fmt::format("no field '{}'", name));
  try {
    FromJson(*field->type, reinterpret_cast<char*>(&component) + field->offset, value, readReference);
  } catch (const JsonError& error) {
    throw JsonError(fmt::format("{}: {}", name, error.what()));
  }
}

// Copies a tree and then turns the references that point into it.
class TreeCopier {
 public:
  Ref<SceneObject> Copy(const SceneObject& original) {
    const Ref<SceneObject> top = SceneObject::CreateOutside(original.Name() + "(Clone)");
    CopyTo(original, top);
    return top;
  }

  // Onto a new object, which gets all but the name.
  void CopyTo(const SceneObject& original, const Ref<SceneObject>& top) {
    // After this pass the copied references still lead into the original. The loop below can turn
    // them only now, when both maps are complete.
    CopyObject(original, top);
    for (const auto& [from, to] : components_) {
      // Going up the bases takes in the inherited fields too.
      for (const ComponentType* type = &to->Type(); type; type = type->base) {
        for (const Member& field : type->parts.fields) TurnReferences(*field.type, field.In(to));
      }
    }
  }

  bool HasMade(const Ref<SceneObject>& object) const {
    return std::ranges::any_of(objects_, [&](const auto& copied) { return copied.second == object; });
  }

 private:
  void CopyObject(const SceneObject& from, const Ref<SceneObject>& to) {
    objects_.emplace(from.Id(), to);
    to->SetTag(from.Tag());
    to->SetLayer(from.Layer());
    SetActive(to, from.IsActiveSelf());
    to->SetLocalPosition(from.LocalPosition());
    to->SetLocalRotation(from.LocalRotation());
    to->SetLocalScale(from.LocalScale());
    for (const Ref<Component>& component : from.GetAll<Component>()) {
      Component* copy = to->Add(component->Type()).Get();
      SetEnabled(Ref<Component>(copy), component->IsEnabled());
      for (const ComponentType* type = &component->Type(); type; type = type->base) {
        for (const Member& field : type->parts.fields) {
          CopyValue(*field.type, field.In(component.Get()), field.In(copy));
        }
      }
      // Keyed by the original's id, which is what a copied reference still holds. The raw pointer
      // is read only by the second pass in CopyTo.
      components_.emplace(component.Id(), copy);
    }
    for (const Ref<SceneObject>& child : from.Children()) CopyObject(*child, SceneObject::Create(child->Name(), to));
  }

  // Replaces a reference whose target was copied and leaves the others. If a door's field refers
  // to the door's own handle, the copy's field gets the copied handle; a reference to something
  // outside the tree is in neither map and stays shared with the original. Lists and structs are
  // searched to any depth.
  void TurnReferences(const Type& type, void* value) {
    if (type.kind == Kind::Reference) {
      // Taken before anything is set, so that both lookups use the original's id.
      const ObjectId target = type.reference->get(value);
      if (const auto object = objects_.find(target); object != objects_.end())
        type.reference->set(value, object->second);
      if (const auto component = components_.find(target); component != components_.end()) {
        type.reference->setComponent(value, component->second);
      }
    } else if (type.kind == Kind::List) {
      for (std::size_t i = 0; i < type.list->count(value); ++i)
        TurnReferences(*type.element, type.list->element(value, i));
    } else if (type.kind == Kind::Struct) {
      for (const Member& member : type.members) TurnReferences(*member.type, member.In(value));
    }
  }

  std::map<ObjectId, Ref<SceneObject>> objects_;
  std::map<ObjectId, Component*> components_;
};

// Reads trees; keeps references until their tree is whole.
class TreeReader {
 public:
  explicit TreeReader(std::string_view source) : source_(source) {}

  Ref<SceneObject> Read(const Json& json) {
    const Ref<SceneObject> top = SceneObject::CreateOutside("");
    try {
      ReadObject(top, json, "");
      // The targets may stand further down in the text than the fields that name them, so this
      // waits until all objects have been read and named.
      for (const Link& link : links_) SetReference(link, top);
    } catch (...) {
      Destroy(top);
      throw;
    }
    return top;
  }

 private:
  struct Link {
    std::string place;  // of the field
    const Type* type;
    // Points into the component that holds the field; that memory must not move before Read has
    // gone through the links.
    void* reference;
    std::string target;
  };

  // Turns a JsonError into a runtime_error that names source and place. Calls nest along the
  // children, and the outer ones catch JsonError only, so the message keeps the innermost place.
  template <class Read>
  void At(std::string_view place, const Read& read) {
    try {
      read();
    } catch (const JsonError& error) {
      throw std::runtime_error(fmt::format("{}: {}: {}.", source_, place, error.what()));
    }
  }

  void ReadObject(const Ref<SceneObject>& object, const Json& json, const std::string& above) {
    At(above.empty() ? "the top" : above, [&] {
      if (!json.is_object() || !json.contains("name") || !json.at("name").is_string())
        throw JsonError("an object needs a name");
    });
    // `above` is empty or ends in a slash: "Car/" and "Wheel" give "Car/Wheel".
    const std::string path = above + json.at("name").get<std::string>();
    // Comes before all other keys, wherever it stands in the text, so that what the object says
    // itself is laid over the copy.
    if (json.contains("like")) At(path, [&] { CopyContent(object, json.at("like").get<std::string>()); });
    for (const auto& [key, value] : json.items()) {
      At(path, [&] { ReadProperty(object, key, value, path); });
    }
  }

  void CopyContent(const Ref<SceneObject>& object, const std::string& path) {
    const Ref<SceneObject> original = AssetAs<SceneObject>(FindContent(path));
    if (!original) throw JsonError(fmt::format("the content has no template '{}'", path));
    TreeCopier copier;
    copier.CopyTo(*original, object);
    // Kept so that ChildOf can tell which children came from a copy.
    copies_.push_back(std::move(copier));
  }

  // Finds the object that an entry under "children" describes. If "like" brought a child named
  // "Wheel", an entry with that name changes it instead of adding another.
  Ref<SceneObject> ChildOf(const Ref<SceneObject>& object, const Json& child) const {
    for (const Ref<SceneObject>& known : copies_.empty() ? std::vector<Ref<SceneObject>>() : object->Children()) {
      const auto made = [&](const TreeCopier& copier) { return copier.HasMade(known); };
      if (child.is_object() && child.contains("name") && child["name"] == known->Name() &&
          std::ranges::any_of(copies_, made)) {
        return known;
      }
    }
    // A malformed entry also gets an object here; ReadObject then throws, and the object goes with
    // the top.
    return SceneObject::Create("", object);
  }

  void ReadProperty(const Ref<SceneObject>& object, const std::string& key, const Json& value,
                    const std::string& path) {
    // The argument gives the type to read by its default value: read(0) reads an int,
    // read(Vector3()) a vector.
    const auto read = [&]<class T>(T&& result) {
      FromJson(TypeFor<std::remove_cvref_t<T>>::type, &result, value);
      return std::forward<T>(result);
    };
    if (key == "name") {
      object->SetName(read(std::string()));
    } else if (key == "tag") {
      object->SetTag(read(std::string()));
    } else if (key == "layer") {
      object->SetLayer(read(0));
    } else if (key == "active") {
      SetActive(object, read(true));
    } else if (key == "position") {
      object->SetLocalPosition(read(Vector3()));
    } else if (key == "rotation") {
      object->SetLocalRotation(FromEuler(read(Vector3())));
    } else if (key == "scale") {
      object->SetLocalScale(read(Vector3()));
    } else if (key == "components") {
      for (const Json& component : value) ReadComponent(object, component, path);
    } else if (key == "children") {
      // An error inside a child is reported with the child's own path, since ReadObject makes its
      // own calls of At.
      for (const Json& child : value) ReadObject(ChildOf(object, child), child, path + "/");
    } else if (key != "like") {
      throw JsonError(fmt::format("an object has no '{}'", key));
    }
  }

  // Takes "Mover" for a component with its defaults, or {"Mover": {"speed": 2}} to set fields as
  // well. An object with two keys is refused, so each component needs an entry of its own.
  void ReadComponent(const Ref<SceneObject>& object, const Json& json, const std::string& path) {
    if (!json.is_string() && !(json.is_object() && json.size() == 1)) {
      throw JsonError(fmt::format("{} is no component: write \"Type\" or {{\"Type\": {{fields}}}}", json.dump()));
    }
    const std::string name = json.is_string() ? json.get<std::string>() : json.begin().key();
    const ComponentType* type = FindComponentType(name);
    if (!type) throw JsonError(fmt::format("there is no component type '{}'", name));
    const Ref<Component> component = object->Add(*type);
    if (json.is_string()) return;
    const std::string place = path + "/" + name;
    for (const auto& [key, value] : json.begin().value().items()) {
      At(place, [&] {
        // Handled before the fields, so a field of this name can't be reached from the text.
        if (key == "enabled") {
          bool enabled = true;
          FromJson(TypeFor<bool>::type, &enabled, value);
          SetEnabled(component, enabled);
        } else {
          // A reference is only noted here, with its place for a later error message; SetReference
          // looks up the target.
          ReadField(*component, key, value, [&](const Type& type, void* reference, const std::string& target) {
            links_.push_back({fmt::format("{}: {}", place, key), &type, reference, target});
          });
        }
      });
    }
  }

  // Assets are looked for in the content first and then among the built-in ones. Scene objects are
  // looked for from the top of the tree, not from the object that holds the field, and "." is the
  // top itself. A setter that returns false leads to the error.
  void SetReference(const Link& link, const Ref<SceneObject>& top) {
    const ReferenceAccess& access = *link.type->reference;
    if (access.setAsset) {
      const Ref<Object> asset = FindContent(link.target);
      if (access.setAsset(link.reference, asset ? asset : FindBuiltIn(link.target))) return;
    } else if (access.set(link.reference, link.target == "." ? top : top->FindPath(link.target))) {
      return;
    }
    throw std::runtime_error(
        fmt::format("{}: {}: there is no {} at '{}'.", source_, link.place, link.type->name, link.target));
  }

  std::string source_;
  std::vector<Link> links_;
  std::vector<TreeCopier> copies_;  // by "like"
};

Json Parse(std::string_view text, std::string_view source) {
  try {
    return ParseJson(text);
  } catch (const JsonError& error) {
    throw std::runtime_error(fmt::format("{}: {}", source, error.what()));
  }
}

// A scene's file, read and parsed while the present scene still stands.
class SceneText {
 public:
  // Touches no scene objects, so that SceneLoad can run it on another thread. "town" leads to
  // scenes/town.json.
  explicit SceneText(std::string_view name) : file_(fmt::format("scenes/{}.json", name)) {
    const auto text = Files().ReadContent(file_);
    if (!text) throw std::runtime_error(fmt::format("There is no {} in {}.", file_, Files().contentFolder));
    trees_ = Parse(*text, file_);
  }

  std::vector<Ref<SceneObject>> MakeTrees() const {
    std::vector<Ref<SceneObject>> trees;
    // Each tree has its own reader, so its paths can't lead into another tree of the scene.
    for (const Json& tree : trees_) trees.push_back(TreeReader(file_).Read(tree));
    return trees;
  }

 private:
  std::string file_;
  Json trees_;
};

}  // namespace

Ref<SceneObject> ReadTemplate(std::string_view text, std::string_view source) {
  return TreeReader(source).Read(Parse(text, source));
}

std::vector<Ref<SceneObject>> ReadScene(std::string_view name) { return SceneText(name).MakeTrees(); }

// The lambda copies the name from name_, which must therefore be declared before text_. Its result
// holds the parsed scene, and calling that makes the objects.
SceneLoad::SceneLoad(std::string name)
    : name_(std::move(name)), text_(std::async(std::launch::async, [name = name_]() -> MakeTrees {
        return [scene = SceneText(name)] { return scene.MakeTrees(); };
      })) {}

SceneLoad::~SceneLoad() {
  // The World may be gone before the load is.
  if (change_ != 0 && World::Exists()) World::Current().CancelChange(change_);
}

// Goes through two stages over repeated calls: the text is read, then the World changes the scene.
// It throws what failed in either.
bool SceneLoad::keepWaiting() const {
  if (text_.valid()) {
    if (loadsHoldTheFrame) text_.wait();
    if (text_.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return true;
    // get() leaves the future invalid, so the change is asked for only once. If reading or parsing
    // failed, get() throws before ChangeScene is called. The callback shares failure_ and doesn't
    // capture this object.
    change_ = World::Current().ChangeScene(
        name_, [makeTrees = text_.get(), failure = failure_]() -> std::vector<Ref<SceneObject>> {
          try {
            return makeTrees();
          } catch (...) {
            *failure = std::current_exception();
            return {};
          }
        });
  }
  if (change_ != 0 && !World::Current().IsChangeOver(change_)) return true;
  // Errors in making the trees, such as an unknown component type, were kept by the callback and
  // reach the waiter here.
  if (*failure_) std::rethrow_exception(*failure_);
  return false;
}

// Takes the text as JSON where it is JSON, and otherwise as a plain string, so that red needs no
// quotes. For a text field, 12 stays the string "12" instead of becoming a number.
void SetField(Component& component, std::string_view field, std::string_view text) {
  Json value = Json::parse(text, nullptr, false);
  const Member* member = FindField(component.Type(), field);
  const bool isText = member && member->type->kind == Kind::Text;
  if (value.is_discarded() || (isText && !value.is_string())) value = text;
  try {
    ReadField(component, field, value);
  } catch (const JsonError& error) {
    throw std::invalid_argument(fmt::format("{}: {}.", component.Type().name, error.what()));
  }
}

Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Ref<SceneObject>& parent) {
  if (!original) return nullptr;
  const Ref<SceneObject> copy = TreeCopier().Copy(*original);
  // The copy is complete, with its references turned, before it enters the World.
  World::Current().Enter({{copy}}, parent);
  return copy;
}

// Position and rotation are meant in the world, but are stored relative to the parent. With a
// parent turned by 90 degrees, a wanted 120 about the same axis gives a local rotation of 30. Both
// are set before Enter, so the copy enters at its final place.
Ref<SceneObject> Instantiate(const Ref<SceneObject>& original, const Vector3& position, const Quaternion& rotation,
                             const Ref<SceneObject>& parent) {
  if (!original) return nullptr;
  const Ref<SceneObject> copy = TreeCopier().Copy(*original);
  copy->SetLocalPosition(parent ? parent->ToLocal(position) : position);
  copy->SetLocalRotation(parent ? Inverse(parent->Rotation()) * rotation : rotation);
  World::Current().Enter({{copy}}, parent);
  return copy;
}

}  // namespace Engine
