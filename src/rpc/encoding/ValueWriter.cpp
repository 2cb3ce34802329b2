#include "rpc/encoding/ValueWriter.h"

#include "base/DateTime.h"
#include "rpc/encoding/Object.h"
#include "rpc/encoding/StringUtil.h"

#include <fmt/format.h>

namespace RpcInternal::ValueWriter {

namespace {

template <class T>
const T& As(const void* value) {
  return *static_cast<const T*>(value);
}

}  // namespace

std::optional<std::string> SingleLine(const Type& type, const void* value) {
  switch (type.kind) {
    case Kind::Bool:
      return As<bool>(value) ? "True" : "False";
    case Kind::Int8:
      return fmt::to_string(As<std::int8_t>(value));
    case Kind::UInt8:
      return fmt::to_string(As<std::uint8_t>(value));
    case Kind::Int16:
      return fmt::to_string(As<std::int16_t>(value));
    case Kind::UInt16:
      return fmt::to_string(As<std::uint16_t>(value));
    case Kind::Int32:
      return fmt::to_string(As<std::int32_t>(value));
    case Kind::UInt32:
      return fmt::to_string(As<std::uint32_t>(value));
    case Kind::Int64:
      return fmt::to_string(As<std::int64_t>(value));
    case Kind::UInt64:
      return fmt::to_string(As<std::uint64_t>(value));
    case Kind::Float:
      return fmt::to_string(As<float>(value));
    case Kind::Double:
      return fmt::to_string(As<double>(value));
    case Kind::Text:
      return fmt::format("\"{}\"", RpcUtilInternal::StringUtil::escapeControls(As<std::string>(value)));
    case Kind::DateTime:
      return As<DateTime>(value).ToText();
    case Kind::TimeSpan:
      return fmt::to_string(As<TimeSpan>(value).TotalSeconds());
    case Kind::Enum: {
      const std::int32_t number = As<std::int32_t>(value);
      const auto found = std::ranges::find(type.enumerators, number, &Enumerator::value);
      return found == type.enumerators.end() ? fmt::to_string(number) : std::string(found->name);
    }
    default:
      return {};
  }
}

namespace {

class Printer {
 public:
  Printer(std::string& text, std::string_view separator) : text_(text), separator_(separator) {}

  void Members(const Type& type, const void* object, const std::string& prefix) {
    if (type.base) Members(*type.base, object, prefix);
    for (const Member& member : type.members) {
      Value(*member.type, member.In(object), prefix + std::string(member.name));
    }
  }

 private:
  void Line(const std::string& name, std::string_view value) {
    text_.append(separator_).append(name).append(" = ").append(value);
  }

  void Value(const Type& type, const void* value, const std::string& name) {
    if (const auto single = SingleLine(type, value)) return Line(name, *single);
    if (type.kind == Kind::Struct) return Members(type, value, name + ".");
    if (type.kind == Kind::List) return Items(type, value, name);
    if (type.kind == Kind::Dictionary) return Entries(type, value, name);
    if (type.kind == Kind::Instance) return Instance(type, value, name);
  }

  void Items(const Type& type, const void* list, const std::string& name) {
    for (std::size_t i = 0; i < type.list->count(list); ++i) {
      Value(*type.element, type.list->element(const_cast<void*>(list), i), fmt::format("{}[{}]", name, i));
    }
  }

  void Entries(const Type& type, const void* dictionary, const std::string& name) {
    struct Context {
      Printer& printer;
      const Type& type;
      const std::string& name;
    } context{*this, type, name};
    type.dictionary->visit(dictionary, &context, [](void* context, const void* key, const void* value) {
      const auto& [printer, type, name] = *static_cast<Context*>(context);
      printer.Value(*type.key, key, name + ".key");
      printer.Value(*type.element, value, name + ".value");
    });
  }

  void Instance(const Type& type, const void* reference, const std::string& name) {
    const auto* object = static_cast<const Rpc::Object*>(type.instance->get(reference));
    if (!object) return Line(name, "(null)");
    if (std::ranges::count(open_, object)) return Line(name, "(recursive)");
    open_.push_back(object);
    Members(object->Class().type, dynamic_cast<const void*>(object), name + ".");
    open_.pop_back();
  }

  std::string& text_;
  std::string_view separator_;
  std::vector<const Rpc::Object*> open_;
};

}  // namespace

void WriteMembers(const Type& type, const void* object, std::string& text, std::string_view separator) {
  Printer(text, separator).Members(type, object, "");
}

}  // namespace RpcInternal::ValueWriter
