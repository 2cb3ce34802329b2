/*
 * Turns the JSON text of a controller into the flat vectors of parameters, nodes, layers and
 * behaviours that an AnimatorController holds. The text first goes through ReadJoined, which folds
 * the controllers named under "like" into one object, and then through ControllerReader, whose
 * constructor does all the reading. Nodes, parameters and behaviours refer to each other by index,
 * so entries are appended or replaced in place and never moved. Transitions wait until all layers
 * are read, since they may name nodes that come later. Errors get the path of the node and the
 * controller's name put in front on their way out.
 */
#include "engine/animation/AnimatorController.h"

#include "base/JsonValues.h"
#include "base/Numbers.h"

#include <algorithm>
#include <charconv>
#include <fmt/format.h>
#include <nlohmann/json.hpp>
#include <stdexcept>

namespace Engine {

namespace {

// Made at the first call, so a type can be registered from another file's static initialiser in
// whatever order these run. The keys are views, so the characters of a type's name must live as
// long as the map.
std::map<std::string_view, const BehaviourType*>& BehaviourTypes() {
  static std::map<std::string_view, const BehaviourType*> types;
  return types;
}

// Objects are joined by their keys, lists grow by what they lack, null removes, and anything else is replaced.
void Join(Json& base, const Json& more) {
  for (const auto& [key, value] : more.items()) {
    // A null for a key that the base lacks does nothing.
    if (value.is_null()) {
      base.erase(key);
    } else if (base.contains(key) && base[key].is_object() && value.is_object()) {
      Join(base[key], value);
    } else if (base.contains(key) && base[key].is_array() && value.is_array()) {
      // Entries already there keep their place and new ones go behind them: ["Hit"] joined with
      // ["Hit", "Die"] becomes ["Hit", "Die"].
      for (const Json& entry : value) {
        if (std::ranges::find(base[key], entry) == base[key].end()) base[key].push_back(entry);
      }
    } else {
      base[key] = value;
    }
  }
}

// The controllers under "like" are joined in the order in which they are named and the text's own
// content comes last, so a later one wins over an earlier one and the text itself over all of
// them. `readText` is called for names under "like" alone, so it may be empty for a text that has
// none.
Json ReadJoined(std::string_view text, std::string_view name, const AnimatorController::ReadText& readText,
                int depth = 0) {
  Json own;
  try {
    own = ParseJson(text);
  } catch (const JsonError& error) {
    throw std::runtime_error(fmt::format("{}: {}", name, error.what()));
  }
  if (!own.is_object()) throw std::runtime_error(fmt::format("{}: a controller is an object.", name));
  if (!own.contains("like")) return own;
  // A circle is told by depth alone. The first text has depth 0 and the one at depth 9 may no
  // longer have a "like", so a straight chain of more than ten texts is refused as well.
  if (depth > 8) throw std::runtime_error(fmt::format("{}: controllers are like each other in a circle.", name));
  Json joined = Json::object();
  Json others = own["like"];
  if (others.is_string()) others = Json::array({others});
  for (const Json& other : others) {
    const std::string path = other.get<std::string>();
    Join(joined, ReadJoined(readText(path), path, readText, depth + 1));
  }
  // Taken out before the join, or the result would still name controllers that it already
  // contains.
  own.erase("like");
  Join(joined, own);
  return joined;
}

bool Has(const auto& list, const auto& value) { return std::ranges::find(list, value) != std::end(list); }

// A part of the text that may be left out.
const Json& PartOf(const Json& json, const char* key) {
  // A null value iterates as if it were empty, so callers can loop over a part that is left out
  // without asking for it first.
  static const Json none;
  const auto found = json.find(key);
  return found == json.end() ? none : *found;
}

std::vector<std::string> Words(std::string_view text) {
  std::vector<std::string> words;
  // Several spaces count as one, and at the end of the text the search gives npos, which is not
  // below the size and ends the loop.
  for (std::size_t at = text.find_first_not_of(' '); at < text.size(); at = text.find_first_not_of(' ', at)) {
    const std::size_t end = std::min(text.find(' ', at), text.size());
    words.emplace_back(text.substr(at, end - at));
    at = end;
  }
  return words;
}

float Number(const std::string& text) {
  float value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  // The whole word has to be used up: "0.5s" is refused because reading stops before the "s".
  if (error != std::errc() || end != text.data() + text.size()) throw JsonError(fmt::format("'{}' is no number", text));
  return value;
}

}  // namespace

// Keeps the address, so the type must outlive every lookup. A second type of the same name takes
// the place of the first.
void RegisterBehaviourType(BehaviourType& type) { BehaviourTypes()[type.name] = &type; }

const BehaviourType* FindBehaviourType(std::string_view name) {
  const auto found = BehaviourTypes().find(name);
  return found == BehaviourTypes().end() ? nullptr : found->second;
}

const Member* FindField(const BehaviourType& type, std::string_view name) {
  // Goes from the type itself up through its bases, so a field of the derived type hides one of
  // the same name further up.
  for (const BehaviourType* at = &type; at; at = at->base) {
    for (const Member& field : at->fields) {
      if (field.name == name) return &field;
    }
  }
  return nullptr;
}

// Turns the text into nodes; transitions are read last, when every name is known.
class ControllerReader {
 public:
  // The order matters: nodes look up parameters by name, transitions look up nodes, and the last
  // loop needs the clips of all nodes. `json` must stay alive and unchanged throughout, since
  // sources_ points into it.
  ControllerReader(AnimatorController& to, const Json& json) : to_(to) {
    for (const Json& name : PartOf(json, "triggers")) Add(name.get<std::string>(), ParameterKind::Trigger, 0);
    for (const Json& name : PartOf(json, "bools")) Add(name.get<std::string>(), ParameterKind::Bool, 0);
    for (const auto& [name, value] : PartOf(json, "floats").items())
      Add(name, ParameterKind::Float, value.get<float>());
    for (const auto& [name, value] : PartOf(json, "ints").items()) Add(name, ParameterKind::Int, value.get<float>());
    ReadLayer("Base", json);
    for (const auto& [name, layer] : PartOf(json, "layers").items()) ReadLayer(name, layer);
    for (const auto& [node, own] : sources_) ReadTransitions(node, *own);
    // Collects the parameters that have a curve in a clip in use, each once. Curves whose hash
    // belongs to no parameter are passed over.
    for (const auto& node : to_.nodes) {
      for (const auto& blended : node.clips) {
        for (const auto& curve : blended.clip->curves) {
          const int parameter = Find(curve.parameter);
          if (parameter >= 0 && !Has(to_.drivenByClips, parameter)) to_.drivenByClips.push_back(parameter);
        }
      }
    }
  }

 private:
  using Node = AnimatorController::Node;

  // The same name may come from several files; the last one tells its kind.
  void Add(const std::string& name, ParameterKind kind, float value) {
    Parameter parameter{name, NameHash(name), kind, value, ToWhole<std::int32_t>(value)};
    const auto same = std::ranges::find(to_.parameters, name, &Parameter::name);
    // Replaced in place, so its index stays the same. Since the constructor reads triggers, bools,
    // floats and ints in this order, a name that is in both "triggers" and "bools" ends as a Bool.
    if (same != to_.parameters.end()) {
      *same = std::move(parameter);
    } else {
      to_.parameters.push_back(std::move(parameter));
    }
  }

  int Find(std::int32_t hash) const {
    // Searched one by one, because byHash_ is filled only after the reader has finished.
    const auto found = std::ranges::find(to_.parameters, hash, &Parameter::hash);
    return found == to_.parameters.end() ? -1 : static_cast<int>(found - to_.parameters.begin());
  }

  int FindNamed(const std::string& name) const {
    const int found = Find(NameHash(name));
    if (found < 0) throw JsonError(fmt::format("there is no parameter '{}'", name));
    return found;
  }

  void ReadLayer(const std::string& name, const Json& json) {
    // Without "bones" a layer has every bit set. With it, the set starts empty and grows by each
    // named bone and what is below it, so an empty list gives a layer without bones.
    BoneSet bones = json.contains("bones") ? 0 : ~BoneSet{0};
    for (const Json& bone : PartOf(json, "bones")) {
      // An empty set means that the bone is unknown. Without motions this holds for every name, so
      // "bones" needs "clips".
      const BoneSet below = to_.motions ? to_.motions->BonesBelow(bone.get<std::string>()) : 0;
      if (!below) throw JsonError(fmt::format("{}: there is no bone '{}'", name, bone.get<std::string>()));
      bones |= below;
    }
    const int node = ReadNode(name, json, -1);
    to_.layers.push_back({name, node, json.value("weight", 1.f), bones, json.value("ik", false)});
  }

  // Reads a node and then, depth first, the states inside it, and returns its index. The node is
  // built in a local variable and addressed by index, since a reference into to_.nodes would
  // dangle once a child makes the vector grow.
  int ReadNode(const std::string& name, const Json& json, int parent) {
    const int index = static_cast<int>(to_.nodes.size());
    std::string path = name;
    // Walks up to the layer and puts each name in front: "Light" in "Hurt" in the layer "Base"
    // becomes "Base.Hurt.Light".
    for (int above = parent; above >= 0; above = to_.nodes[static_cast<std::size_t>(above)].parent) {
      path = to_.nodes[static_cast<std::size_t>(above)].name + "." + path;
    }
    to_.nodes.emplace_back();
    Node node;
    node.name = name, node.parent = parent, node.path = NameHash(path), node.nameHash = NameHash(name);
    if (parent >= 0) node.line = to_.nodes[static_cast<std::size_t>(parent)].line;
    node.line.push_back(index);
    // Grows in step with to_.nodes, so the index of a node also finds its path here for messages.
    places_.push_back(path);
    sources_.push_back({index, &json});
    try {
      node.isMachine = json.contains("states");
      node.speed = json.value("speed", 1.f);
      if (json.contains("speedBy")) node.speedBy = FindNamed(json["speedBy"].get<std::string>());
      if (json.contains("clip")) ReadClips(node, json["clip"].get<std::string>());
      // Has to come after ReadClips, which sorts by value: in a blend, the clip with the lowest
      // value decides when "loop" is left out.
      node.loops = json.value("loop", !node.clips.empty() && node.clips[0].clip->loops);
      for (const Json& behaviour : PartOf(json, "do")) node.behaviours.push_back(ReadBehaviour(behaviour));
      for (const Json& flag : PartOf(json, "clears")) node.clears.push_back(FindNamed(flag.get<std::string>()));
      for (const Json& event : PartOf(json, "events")) {
        const auto words = Words(event.get<std::string>());
        if (words.size() < 2) throw JsonError("an event is \"SECONDS OPERATION ARGUMENT\"");
        const std::string all = event.get<std::string>();
        // The argument is all that follows from the third word on, with its spaces. The search for
        // it begins behind the operation, so in "0.5 Play 0.5" the second number is found and not
        // the first.
        const std::size_t argument =
            words.size() > 2 ? all.find(words[2], all.find(words[1]) + words[1].size()) : all.size();
        node.events.push_back({Number(words[0]), words[1], all.substr(argument)});
      }
      // Events of the same time stay in the order in which they are written.
      std::ranges::stable_sort(node.events, {}, &AnimatorController::Event::time);
      for (const auto& [key, value] : json.items()) {
        // Catches misspelt keys in states. Layers are left out of this, since they also have keys
        // such as "bones", and the base layer has those of the whole file.
        if (parent >= 0 && !Has(kKeys, key)) throw JsonError(fmt::format("a state has no '{}'", key));
      }
    } catch (const std::exception& error) {
      throw JsonError(fmt::format("{}: {}", path, error.what()));
    }
    // Must be stored before the children are read, because they take their path and line from this
    // entry. Reading them outside the try block also keeps an error from getting one more path at
    // each level.
    to_.nodes[static_cast<std::size_t>(index)] = node;
    if (!node.isMachine) {
      to_.nodes[static_cast<std::size_t>(index)].start = index;
      return index;
    }
    int start = -1;
    for (const auto& [child, state] : json["states"].items()) {
      const int made = ReadNode(child, state, index);
      // The first child counts until the one named by "start" comes. Its own start is taken, not
      // its index, so a machine that begins with another machine leads straight to a state.
      if (start < 0 || json.value("start", "") == child) start = to_.nodes[static_cast<std::size_t>(made)].start;
    }
    if (start < 0) throw JsonError(fmt::format("{}: a machine needs a state", path));
    to_.nodes[static_cast<std::size_t>(index)].start = start;
    return index;
  }

  // "Clip", or "Clip VALUE, Clip VALUE by PARAMETER".
  void ReadClips(Node& node, std::string text) {
    // Read first, since it decides whether each clip needs a value. "Walk 0.5, Run 1 by
    // ForwardSpeed" leaves "Walk 0.5, Run 1" for the loop, which then expects two words in each
    // part.
    if (const std::size_t by = text.find(" by "); by != std::string::npos) {
      node.blendBy = FindNamed(text.substr(by + 4));
      text.resize(by);
    }
    for (std::size_t at = 0; at < text.size();) {
      const std::size_t comma = std::min(text.find(',', at), text.size());
      const auto words = Words(std::string_view(text).substr(at, comma - at));
      at = comma + 1;
      if (words.empty() || words.size() != (node.blendBy < 0 ? 1u : 2u))
        throw JsonError(fmt::format("'{}' names no clips", text));
      const AnimationClip* clip = to_.motions ? to_.motions->Find(words[0]) : nullptr;
      if (!clip) throw JsonError(fmt::format("there is no clip '{}'", words[0]));
      node.clips.push_back({clip, node.blendBy < 0 ? 0 : Number(words[1])});
    }
    // By value, as BlendedClip lists are promised to be, whatever order the text has.
    std::ranges::stable_sort(node.clips, {}, &AnimatorController::BlendedClip::value);
  }

  int ReadBehaviour(const Json& json) {
    if (!json.is_string() && !(json.is_object() && json.size() == 1)) {
      throw JsonError(fmt::format("{} is no behaviour: write \"Type\" or {{\"Type\": {{fields}}}}", json.dump()));
    }
    const std::string name = json.is_string() ? json.get<std::string>() : json.begin().key();
    const BehaviourType* type = FindBehaviourType(name);
    if (!type) throw JsonError(fmt::format("there is no state behaviour '{}'", name));
    // Each mention in the text gets an object of its own, so fields set for one state don't show
    // in another.
    AnimatorController::Behaviour behaviour{type, type->make()};
    if (json.is_object()) {
      for (const auto& [key, value] : json.begin().value().items()) {
        const Member* field = FindField(*type, key);
        if (!field) throw JsonError(fmt::format("{} has no field '{}'", name, key));
        // The offset is counted in bytes from the StateBehaviour that `original` points to, and
        // the member's type tells FromJson what to write there.
        FromJson(*field->type, reinterpret_cast<char*>(behaviour.original.get()) + field->offset, value);
      }
    }
    to_.behaviours.push_back(std::move(behaviour));
    return static_cast<int>(to_.behaviours.size()) - 1;
  }

  // Nearest first: beside or below the node itself, then around its machine, and so on.
  int FindNode(int from, const std::string& name) const {
    // The front of a line is the node of the layer. This is asked first, so a state called "any"
    // can't be reached by its name.
    if (name == "any") return to_.nodes[static_cast<std::size_t>(from)].line.front();
    // A transition in "Light" inside "Hurt" looks for "Idle" below "Light", then in "Hurt", then
    // in the whole layer. It never leaves the layer, because a line holds only nodes of its own
    // one. Within one round the lowest index wins.
    for (int around = from; around >= 0; around = to_.nodes[static_cast<std::size_t>(around)].parent) {
      for (std::size_t i = 0; i < to_.nodes.size(); ++i) {
        if (to_.nodes[i].name == name && Has(to_.nodes[i].line, around)) return static_cast<int>(i);
      }
    }
    throw JsonError(fmt::format("there is no state '{}'", name));
  }

  void ReadTransitions(int node, const Json& json) {
    // `comes` tells the direction: with "to" this node is the start and the named one the target,
    // with "from" it is the other way round. The transition is always stored at the node where it
    // starts.
    const auto read = [&](const char* key, bool comes) {
      for (const Json& text : PartOf(json, key)) {
        try {
          const auto words = Words(text.get<std::string>());
          if (words.empty()) throw JsonError("it names no state");
          const int other = FindNode(node, words[0]);
          AnimatorController::Transition transition;
          transition.target = comes ? node : other;
          bool conditions = false;
          // "Move when IsMoving in 0.15" gives the target "Move", one condition and a fade of
          // 0.15. The keywords are tested before the conditions, so they still work behind "when".
          for (std::size_t i = 1; i < words.size(); ++i) {
            const std::string& word = words[i];
            if (word == "when") {
              conditions = true;
            } else if (word == "again") {
              transition.again = true;
            } else if ((word == "at" || word == "in") && i + 1 < words.size()) {
              (word == "at" ? transition.at : transition.fade) = Number(words[++i]);
            } else if (conditions) {
              transition.conditions.push_back(ReadCondition(word));
            } else {
              throw JsonError(fmt::format("'{}' isn't understood", word));
            }
          }
          if (transition.conditions.empty() && transition.at < 0) throw JsonError("it needs a condition or a time");
          to_.nodes[static_cast<std::size_t>(comes ? other : node)].transitions.push_back(std::move(transition));
        } catch (const std::exception& error) {
          throw JsonError(
              fmt::format("{}: {} {}: {}", places_[static_cast<std::size_t>(node)], key, text.dump(), error.what()));
        }
      }
    };
    // Nodes are read by index and "to" before "from", which settles the order of the transitions
    // in each node.
    read("to", false);
    read("from", true);
  }

  AnimatorController::Condition ReadCondition(const std::string& word) const {
    // Splits at the first sign: "Number>1" gives the parameter "Number", the test '>' and the
    // value 1. "Number>=1" is refused, since "=1" is no number.
    const std::size_t at = word.find_first_of("<>=");
    if (at == std::string::npos) {
      const bool inverse = word[0] == '!';
      const int parameter = FindNamed(word.substr(inverse));
      // This and the test below rely on the order of ParameterKind: Trigger and Bool before Float
      // and Int.
      if (to_.parameters[static_cast<std::size_t>(parameter)].kind > ParameterKind::Bool)
        throw JsonError(fmt::format("'{}' is a number", word));
      return {parameter, inverse ? '-' : '+', 0};
    }
    const int parameter = FindNamed(word.substr(0, at));
    if (to_.parameters[static_cast<std::size_t>(parameter)].kind < ParameterKind::Float)
      throw JsonError(fmt::format("'{}' compares a flag", word));
    return {parameter, word[at], Number(word.substr(at + 1))};
  }

  // A key that ReadNode or ReadTransitions learns to read has to be added here too, or states that
  // use it are refused.
  static constexpr std::string_view kKeys[] = {"clip",   "speed", "speedBy", "loop",   "do",   "events",
                                               "clears", "to",    "from",    "states", "start"};

  AnimatorController& to_;
  std::vector<std::string> places_;
  std::vector<std::pair<int, const Json*>> sources_;
};

AnimatorController::AnimatorController(std::string name, std::string_view text, const ReadText& readText,
                                       const FindMotions& findMotions)
    : Asset(std::move(name)) {
  // Stays outside the try block, since its messages already name the text that they are about.
  const Json json = ReadJoined(text, Name(), readText);
  try {
    if (json.contains("clips")) {
      // Needed before the reader runs, which looks up clips and bones in it.
      motions = findMotions(json["clips"].get<std::string>());
      // Stays true when `motions` is empty later, which is how HasClips tells unloaded clips from
      // a controller that never had any.
      needsClips_ = true;
      if (!motions) throw JsonError(fmt::format("there are no clips '{}'", json["clips"].get<std::string>()));
    }
    ControllerReader(*this, json);
  } catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("{}: {}.", Name(), error.what()));
  }
  for (std::size_t i = 0; i < parameters.size(); ++i) byHash_.emplace_back(parameters[i].hash, static_cast<int>(i));
  // Pairs sort by hash and then by index, so for equal hashes FindParameter gives the lowest
  // index, as the reader's own search does.
  std::ranges::sort(byHash_);
}

std::string AnimatorController::Join(std::string_view name, std::string_view text, const ReadText& readText) {
  return ReadJoined(text, name, readText).dump();
}

int AnimatorController::FindParameter(std::int32_t hash) const {
  const auto found = std::ranges::lower_bound(byHash_, hash, {}, &std::pair<std::int32_t, int>::first);
  return found != byHash_.end() && found->first == hash ? found->second : -1;
}

}  // namespace Engine
