#pragma once
#include "engine/widgets/Box.h"

#include <deque>

// Screens from text. One line is one object; what is indented more lies in it:
//
//   PopupWidget: window 640x            the top: the class that the screen belongs to, then its style
//     ContentsText: text center         a name fills the field of that name of the nearest class above
//     row gap=16
//       ButtonList: button "Cancel"     a list's field takes one entry after another
//       ButtonList: gold @160012        a text by its number
namespace Engine::Ui {

class Layouts {
 public:
  // Gives the text of a layout by its name, or an empty one.
  using Source = std::function<std::string(std::string_view name)>;
  static Source FromFolder(std::string folder);

  Layouts(Source source, const Theme& theme) : source_(std::move(source)), theme_(theme) {}
  std::function<std::string(int)> message;  // the text of a number
  // What a text of a layout says in the player's language; without it texts stand as they are.
  std::function<std::string(std::string text)> translate;

  // A screen in the scene. Its fields are set before its created hooks run. Where it has no layout, one is made from
  // what its class has registered.
  Ref<SceneObject> Open(std::string_view type, const Ref<SceneObject>& parent);
  void Add(std::string_view name, std::string_view text);  // one that the source doesn't have, or a newer one

 private:
  struct Scope {
    Ref<Component> component;    // a class with fields and operations
    const Type* type = nullptr;  // or a plain object within one
    void* plain = nullptr;
    bool isOutside = false;  // of a list's element: only its operations count
  };
  struct Builder;
  const Line& Read(std::string_view type);

  struct File {
    std::string text;
    const Line* top;
  };

  Source source_;
  const Theme& theme_;
  std::map<std::string, File, std::less<>> files_;
  std::deque<Line> lines_;  // also those of older texts: open lists make their elements from them
};

// The layout of a class that has none, as text: also what `--layout TYPE` prints, to start one from.
std::string DefaultLayout(const ComponentType& type);

}  // namespace Engine::Ui
