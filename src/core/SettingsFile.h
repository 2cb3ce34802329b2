#pragma once
#include "base/Numbers.h"

#include <string>
#include <string_view>
#include <vector>

// A small file of settings on the device: its version, then a value a line. One that can't be read or written is
// logged and keeps the player from nothing.
struct SettingsFile {
  // Blanks around a value don't count; a line that the file lacks is empty.
  class Values {
   public:
    std::string_view operator[](std::size_t index) const {
      return index < lines.size() ? std::string_view(lines[index]) : "";
    }
    template <class Number>
    Number At(std::size_t index, Number otherwise) const {
      return Numbers::Read<Number>((*this)[index]).value_or(otherwise);
    }
    bool IsTrue(std::size_t index) const;
    explicit operator bool() const { return isOurs; }  // there is a file of this version

    std::vector<std::string> lines;
    bool isOurs = false;
  };

  std::string_view name;
  int version;

  Values Read() const;
  template <class... Value>
  void Write(const Value&... values) const {
    WriteLines({fmt::format("{}", values)...});
  }

 private:
  void WriteLines(const std::vector<std::string>& lines) const;
};
