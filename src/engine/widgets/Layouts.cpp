/*
 * Turns layout texts into trees of scene objects and fills the fields of their components with the
 * objects that the lines name. Open takes a class's layout, makes the top object and has a Builder
 * go down the lines. On the way down, a list of scopes gathers the components above, the innermost
 * last, and names and operations are looked up in it from the end. Parsed lines stay in lines_
 * while files_ points to the current one for each name; long lists refer to these lines later, so
 * they have to stay where they are.
 */
#include "engine/widgets/Layouts.h"

#include "base/JsonValues.h"
#include "engine/World.h"
#include "engine/widgets/LongList.h"
#include "engine/widgets/ScrollView.h"
#include "engine/widgets/Toggle.h"
#include "engine/widgets/WidgetStates.h"

#include <algorithm>
#include <fmt/format.h>
#include <fstream>
#include <nlohmann/json.hpp>
#include <sstream>

namespace Engine::Ui {
namespace {

// The layout's own components have no fields that a name could fill.
bool IsWidget(const ComponentType& type) {
  return type.Is(componentTypeOf<Box>) || type.Is(componentTypeOf<Text>) || type.Is(componentTypeOf<Image>) ||
         type.Is(componentTypeOf<RawImage>) || type.Is(componentTypeOf<Button>);
}

}  // namespace

// Builds the lines of one layout. It keeps nothing but the layouts and a file name for messages,
// so a long list can make a new one for each entry.
struct Layouts::Builder {
  Layouts& layouts;
  const std::string file;

  [[noreturn]] void Fail(const Line& line, const std::string& what) const {
    throw std::runtime_error(fmt::format("{}:{}: {}.", file, line.number, what));
  }

  // Sets a field to the object, or to the component of it that the field asks for; where it lacks that, it gets it.
  void Bind(const Line& line, const Type& type, void* place, const Ref<SceneObject>& object, std::vector<Scope>& scopes,
            int wanted = -1) const {
    switch (type.kind) {
      case Kind::Reference: {
        // Setting fails where the object lacks the component; then it is added and the field is
        // set a second time.
        if (type.reference->set(place, object)) return;
        const ComponentType* missing = FindComponentType(type.name);
        if (!missing || !missing->make)
          Fail(line, fmt::format("'{}' is a {}, which can't be made", line.name, type.name));
        object->Add(*missing);
        type.reference->set(place, object);
        return;
      }
      case Kind::List: {
        size_t index = 0, count = type.list->count(place);
        if (wanted >= 0) {
          // A written index makes the list long enough: "slots[3]" lets a list of one grow to
          // four.
          if (size_t(wanted) >= count) type.list->resize(place, size_t(wanted) + 1);
          return Bind(line, *type.element, type.list->element(place, size_t(wanted)), object, scopes);
        }
        // Tries to grow by one; whether the count has changed then tells a growing list from a
        // fixed one.
        type.list->resize(place, count + 1);
        if (type.list->count(place) > count)
          index = count;  // else it has a fixed length: the first that is free
        else
          while (index < count && type.element->kind == Kind::Reference &&
                 type.element->reference->get(type.list->element(place, index)))
            ++index;
        if (index == type.list->count(place))
          Fail(line, fmt::format("'{}' has no more than {} entries", line.name, count));
        return Bind(line, *type.element, type.list->element(place, index), object, scopes);
      }
      case Kind::Struct:  // its first component lies on the line's own object
        // Entered as a scope before its first component is bound, so that the words of this line
        // and the lines below it can fill the other members by name.
        scopes.push_back({nullptr, &type, place});
        for (const Member& member : type.members) {
          // A member for a bare object is passed over, because it asks for no component.
          if (member.type->kind == Kind::Reference && member.type->name != "Engine::SceneObject")
            return Bind(line, *member.type, member.In(place), object, scopes);
        }
        return;
      default:
        Fail(line, fmt::format("'{}' is no reference", line.name));
    }
  }

  // "slots[2]" is split into the field "slots" and the index 2. Without a bracket the index is -1,
  // and a list takes the object as a new entry or in a free place.
  void BindName(const Line& line, const Ref<SceneObject>& object, std::vector<Scope>& scopes) const {
    const size_t open = std::min(line.name.find('['), line.name.size());
    const std::string name = line.name.substr(0, open);
    const int index = open < line.name.size() ? std::stoi(line.name.substr(open + 1)) : -1;
    // The nearest class that has the field wins. Outside scopes come first in the list, so
    // reaching one ends the search: an entry of a long list can't take over a field of the page
    // around it.
    for (size_t i = scopes.size(); i-- > 0 && !scopes[i].isOutside;) {
      const Scope scope = scopes[i];
      const Member* field = scope.plain ? FindMember(*scope.type, name) : FindField(scope.component->Type(), name);
      if (!field) continue;
      char* base = scope.plain ? static_cast<char*>(scope.plain) : reinterpret_cast<char*>(scope.component.Get());
      return Bind(line, *field->type, base + field->offset, object, scopes, index);
    }
    Fail(line, fmt::format("no class above has a field '{}'; write \"{}\": for a mere name", line.name, line.name));
  }

  Binding ReadOperation(const Line& line, std::string_view text, const std::vector<Scope>& scopes) const {
    const size_t open = std::min(text.find('('), text.size());
    // "Buy(3)" gives the operation "Buy" with the argument "3"; the 2 stands for the two brackets.
    // Without brackets the argument is empty.
    Binding binding{{},
                    std::string(text.substr(0, open)),
                    open < text.size() ? std::string(text.substr(open + 1, text.size() - open - 2)) : ""};
    // Unlike names, operations are looked for in outside scopes too, so a button within a list's
    // entry can call the page.
    for (size_t i = scopes.size(); i-- > 0;) {
      if (scopes[i].component && FindNamedOperation(scopes[i].component->Type(), binding.operation))
        return binding.target = scopes[i].component, binding;
    }
    Fail(line, fmt::format("no class above has an operation '{}'", binding.operation));
  }

  // The object's own classes, from `own` on, take values for their fields: _needcount=10, _button=. (the object
  // itself).
  bool SetValue(const Line& line, std::string_view word, const Ref<SceneObject>& object,
                const std::vector<Scope>& scopes, size_t own) const {
    const size_t by = word.find('=');
    if (by == word.npos) return false;
    // Stops at `own`, so a word never sets a field of a class further up. False tells ReadWord
    // that nothing here has such a field.
    for (size_t i = scopes.size(); i-- > own;) {
      const Scope& scope = scopes[i];
      const Member* field = scope.plain ? FindMember(*scope.type, word.substr(0, by))
                                        : FindField(scope.component->Type(), word.substr(0, by));
      if (!field) continue;
      char* base = scope.plain ? static_cast<char*>(scope.plain) : reinterpret_cast<char*>(scope.component.Get());
      if (word.substr(by + 1) == ".") {  // the object itself
        std::vector<Scope> none;
        return Bind(line, *field->type, base + field->offset, object, none), true;
      }
      // What is no valid JSON is taken as plain text, so words need no quotes: 10 becomes a
      // number, abc a string.
      Json value = Json::parse(word.substr(by + 1), nullptr, false);
      FromJson(*field->type, base + field->offset, value.is_discarded() ? Json(word.substr(by + 1)) : value);
      return true;
    }
    return false;
  }

  // Tries the fixed forms first, then the theme's styles, and the object's fields last. A field
  // whose assignment reads like one of the earlier forms can therefore not be set here.
  void ReadWord(const Line& line, const std::string& word, const Ref<SceneObject>& object,
                const std::vector<Scope>& scopes, size_t own) const {
    Box& box = *object->Get<Box>();
    if (word[0] == '"') {
      std::string text = word.substr(1, word.size() - 2);
      return object->GetOrAdd<Text>()->Set(layouts.translate ? layouts.translate(std::move(text)) : text);
    }
    if (word[0] == '@') return object->GetOrAdd<Text>()->Set(layouts.message(std::stoi(word.substr(1))));
    // Each binding is appended, so one button can have several operations for the same event.
    for (const auto& [key, list] :
         {std::pair{"click=", &Button::click}, {"press=", &Button::press}, {"release=", &Button::release}}) {
      if (word.starts_with(key))
        return ((*object->GetOrAdd<Button>()).*list)
            .push_back(ReadOperation(line, std::string_view(word).substr(word.find('=') + 1), scopes));
    }
    if (word.starts_with("part=")) return void(object->GetOrAdd<Image>()->fillAmount = std::stof(word.substr(5)));
    if (word.starts_with("name=")) return object->SetName(word.substr(5));
    if (word.starts_with("picture="))
      return void(object->GetOrAdd<RawImage>()->texture = AssetAs<Texture>(FindBuiltIn(word.substr(8))));
    if (word.starts_with("states=\"")) {
      try {
        return object->GetOrAdd<WidgetStates>()->Set(word.substr(8, word.size() - 9));
      } catch (const std::runtime_error& error) {
        // The message alone names no place, so it is thrown again with the file and the line.
        Fail(line, error.what());
      }
    }
    if (word == "locked") return void(object->GetOrAdd<Button>()->locked = true);
    if (word == "one-on") return void(object->GetOrAdd<ToggleGroup>());
    if (word == "chosen") return void(object->GetOrAdd<Button>()->on = true);
    if (!layouts.theme_.Apply(box.look, word) && !SetValue(line, word, object, scopes, own))
      Fail(line, fmt::format("'{}' is no style, attribute or field", word));
  }

  // Alters an object that the used class's layout has already made. The kind is read as one more
  // word, and `own` is the number of scopes, so that no fields are set, only styles and
  // attributes. The lines below are added as new children.
  void Change(const Line& line, const Ref<SceneObject>& object, const std::vector<Scope>& scopes) const {
    ReadWord(line, line.kind, object, scopes, scopes.size());
    for (const std::string& word : line.words) ReadWord(line, word, object, scopes, scopes.size());
    SetActive(object, !object->Get<Box>()->look.hidden);
    for (const Line& child : line.below) Build(child, SceneObject::Create(child.kind, object), scopes);
  }

  // A screen that lies above, where a field asks for it and no line fills it: a part knows its page so.
  void PointUp(const Ref<SceneObject>& object, const std::vector<Scope>& scopes, size_t own) const {
    for (const Ref<Component>& component : object->GetAll<Component>()) {
      // Each type lists only the fields it adds, so the bases are gone through as well.
      for (const ComponentType* type = &component->Type(); type; type = type->base) {
        for (const Member& field : type->parts.fields) {
          void* place = field.In(component.Get());
          // Fields that a line has filled are left as they are.
          if (field.type->kind != Kind::Reference || field.type->reference->get(place) != 0) continue;
          const ComponentType* its = FindComponentType(field.type->name);
          if (!its || !FindNamedOperation(*its, "OnRemoveSelf")) continue;
          if (const Ref<Component> above = Above(*its, scopes, own)) field.type->reference->set(place, above->Host());
        }
      }
    }
  }

  // The nearest component of that class among the first `own` scopes. PointUp passes the count
  // from before the object's own scopes, so that a screen never finds itself.
  static Ref<Component> Above(const ComponentType& type, const std::vector<Scope>& scopes, size_t own) {
    for (size_t i = own; i-- > 0;) {
      if (scopes[i].component && scopes[i].component->Type().Is(type)) return scopes[i].component;
    }
    return nullptr;
  }

  // The scopes are a copy: what this line adds is seen by the lines below it, but not by its
  // neighbours. `part` is given for the top line of Open, whose object already has its class and
  // style; then the kind and the name are not read again.
  void Build(const Line& line, const Ref<SceneObject>& object, std::vector<Scope> scopes,
             const Line* part = nullptr) const {
    Box& box = *object->GetOrAdd<Box>();
    // The look is emptied before the theme fills it, and whether the theme knows the kind decides
    // between a style and a class.
    const bool isStyle = !part && (box.look = {}, layouts.theme_.Apply(box.look, line.kind));
    const Line* inner = nullptr;
    if (!isStyle && !part) {  // another class's layout, used here
      if (!FindComponentType(line.kind)) Fail(line, fmt::format("'{}' is neither a style nor a class", line.kind));
      inner = &layouts.Read(line.kind);
      object->Add(*FindComponentType(line.kind));
      layouts.theme_.Apply(box.look, inner->kind);
    }
    // Taken before the name is bound, since Bind may add the scope of a struct, which belongs to
    // this object. The object's own components come later still, so the name is looked up only in
    // the scopes above.
    const size_t own = scopes.size();
    if (!line.name.empty() && !part) {
      if (line.name[0] == '"')
        object->SetName(line.name.substr(1, line.name.size() - 2));
      else
        object->SetName(line.name), BindName(line, object, scopes);
    }
    for (const Ref<Component>& component : object->GetAll<Component>()) {
      if (!IsWidget(component->Type())) scopes.push_back({component});
    }
    // The words of the class's own layout come first, so that those of the line that uses it can
    // override them.
    if (inner)
      for (const std::string& word : inner->words) ReadWord(*inner, word, object, scopes, own);
    for (const std::string& word : line.words) ReadWord(line, word, object, scopes, own);
    // From here on the look is complete; the components it calls for are added only where the
    // object does not have them yet.
    if (box.look.repeat && !object->Get<LongList>()) object->Add<LongList>();
    if (box.look.scroll && !object->Get<ScrollView>()) {
      const Ref<ScrollView> view = object->Add<ScrollView>();
      view->horizontal = box.look.flow == Flow::Row;
      view->vertical = !view->horizontal;
    }
    if (box.look.touch) object->GetOrAdd<Button>();
    if (box.look.hidden) SetActive(object, false);
    // The first line below is a pattern for the entries. Nothing is built from it now: the list
    // does so through `make`, whenever it wants an entry.
    if (const Ref<LongList> list = object->Get<LongList>(); list && !line.below.empty()) {
      std::vector<Scope> outside;
      for (const Scope& scope : scopes) {
        // Only components are carried along. A struct's scope is a bare address within its owner,
        // which may no longer hold by the time an entry is made.
        if (scope.component) outside.push_back({.component = scope.component, .isOutside = true});
      }
      // The pattern is held by reference, hence its line must outlive the list; the file name and
      // the scopes are copied, as this Builder is gone by then.
      list->make = [&layouts = layouts, file = file, &element = line.below[0],
                    outside](const Ref<SceneObject>& parent) {
        const Ref<SceneObject> made = SceneObject::CreateOutside(element.kind);
        Builder{layouts, file}.Build(element, made, outside);
        // The entry enters the world only when it is built and its fields are bound.
        World::Current().Enter({{made}}, parent);
        return made;
      };
      return PointUp(object, scopes, own);
    }
    // The class's own lines are built first, so that the lines of its user can find those objects
    // by name and change them.
    for (const Line* from : {inner, &line}) {
      if (!from) continue;
      for (const Line& child : from->below) {
        // Below a class's layout that is used here, a name that it has already changes that object.
        const Ref<SceneObject> known =
            from == &line && inner && !child.name.empty() ? object->FindBelow(child.name, Visit::All) : nullptr;
        const ComponentType* its = FindComponentType(child.kind);
        if (known)
          Change(child, known, scopes);
        else if (!its || !Above(*its, scopes, scopes.size()))  // a class that holds itself would never end
          Build(child, SceneObject::Create(child.kind, object), scopes);
      }
    }
    // Comes last, when the lines below have had their chance to fill the fields.
    PointUp(object, scopes, own);
  }
};

// A file that can't be opened gives an empty text, which Read replaces by the default layout if
// there is a class of that name.
Layouts::Source Layouts::FromFolder(std::string folder) {
  return [folder = std::move(folder)](std::string_view name) {
    std::ifstream in(fmt::format("{}/{}.txt", folder, name));
    return in ? (std::stringstream() << in.rdbuf()).str() : "";
  };
}

const Line& Layouts::Read(std::string_view type) {
  // A source is asked once for each name; after that only Add changes what is found here.
  if (const auto found = files_.find(type); found != files_.end()) return *found->second.top;
  const std::string text = source_(type);
  const ComponentType* its = FindComponentType(type);
  Add(type, text.empty() && its ? DefaultLayout(*its) : text);
  return *files_.find(type)->second.top;
}

void Layouts::Add(std::string_view name, std::string_view text) {
  File& file = files_[std::string(name)];
  // The same text again keeps the line that is there, so adding it repeatedly doesn't let lines_
  // grow.
  if (file.top && file.text == text) return;
  std::vector<Line> lines = ReadLines(text, name);
  if (lines.size() != 1) {
    // The entry was made above and may have no line yet. If it stayed, Read would find it and
    // follow an empty pointer.
    files_.erase(files_.find(name));
    throw std::runtime_error(fmt::format("{}.txt: a layout has one top line.", name));
  }
  // An earlier line for this name is kept in lines_, since long lists that are already open may
  // still refer to it.
  file = {std::string(text), &lines_.emplace_back(std::move(lines[0]))};
}

// In the top line the name is the class and the kind its style, as in "ShopPage: page". The class
// need not be called like the file. The object enters the world below `parent` only after
// everything in it is built, so a layout that fails throws before that.
Ref<SceneObject> Layouts::Open(std::string_view name, const Ref<SceneObject>& parent) {
  const Line& line = Read(name);
  const ComponentType* type = FindComponentType(line.name);
  if (!type) throw std::runtime_error(fmt::format("{}.txt: there is no class '{}'.", name, line.name));
  const Ref<SceneObject> top = SceneObject::CreateOutside(std::string(name));
  Box& box = *top->Add<Box>();
  top->Add(*type);
  theme_.Apply(box.look, line.kind);
  Builder{*this, std::string(name) + ".txt"}.Build(line, top, {}, &line);
  World::Current().Enter({{top}}, parent);
  return top;
}

}  // namespace Engine::Ui
