"""Reads what travels (schema/rpc, schema/records, schema/protocol) and writes its C++."""
import re
from dataclasses import dataclass, field

import tables
from tables import SchemaError

CPP_TYPES = {**tables.CPP_TYPES, "double": "double"}
# Written by hand: their C++ name and header.
BY_HAND = {name: "rpc/encoding/Values.h" for name in ("Rpc::Identity", "Rpc::ProtocolVersion", "Rpc::EncodingVersion")}
BY_HAND["Rpc::ObjectPrx"] = "rpc/invocation/ObjectPrx.h"
BASES_BY_HAND = {f"Rpc::{name}" for name in ("LocalException", "SystemException", "UserException")}
KEYWORDS = {"class", "default", "delete", "new", "operator", "register", "union", "private", "public", "NULL", "EOF"}

HEADER = re.compile(r"(module|enum|struct|class|exception)\s+([\w:]+)(?:\s+(\d+)|\s+largest\s+(\d+)|\s*:\s*([\w:]+))?$")
MEMBER = re.compile(r"(\w+)\s+(\{[^}]*\}|[\w:]+)(?:\[(\d*)\])?(\s+key)?(?:\s*=\s*(.+))?$")
ENUMERATOR = re.compile(r"(\w+)(?:\s*=\s*(-?\d+))?$")


@dataclass
class Item:
    """A member, or an enumerator with its value."""

    name: str
    type: str = ""
    key_type: str = ""  # of a dictionary
    is_list: bool = False
    length: int = 0
    is_key: bool = False
    value: str = ""
    comment: str = ""
    line: int = 0

    def cpp_name(self):
        return self.name + "_" if self.name in KEYWORDS else self.name


@dataclass
class Entry:
    kind: str  # as the schema says, or "values": those that an operation takes or gives
    module: str
    name: str
    number: int  # compact id, or the largest value of an enumeration
    base: str
    file: object
    line: int
    items: list = field(default_factory=list)

    def full(self):
        return f"{self.module}::{self.name}"


@dataclass
class File:
    path: object
    header: str  # as C++ includes it
    entries: list = field(default_factory=list)


def read_file(path, header):
    file = File(path, header)
    module = ""
    for number, text in enumerate(path.read_text().splitlines(), 1):
        text, _, comment = text.partition("#")
        if not text.strip():
            continue
        if text.startswith("const ") and module:
            constant = Entry("const", module, text.split()[1], 0, "", file, number)
            constant.items.append(read_item(path, number, constant, text[6:].strip(), comment.strip()))
            file.entries.append(constant)
            continue
        if not text.startswith(" "):
            match = HEADER.match(text.rstrip())
            if not match:
                raise SchemaError(path, number, "expected: module, enum, struct, class or exception and a name")
            kind, name, compact, largest, base = match.groups()
            if kind == "module":
                module = name
                continue
            if not module:
                raise SchemaError(path, number, f"{name} needs a module above it")
            file.entries.append(Entry(kind, module, name, int(compact or largest or 0), base or "", file, number))
            continue
        if not file.entries:
            raise SchemaError(path, number, "a member needs a type above it")
        file.entries[-1].items.append(read_item(path, number, file.entries[-1], text.strip(), comment.strip()))
    return file


def read_item(path, number, entry, text, comment):
    if entry.kind == "enum":
        match = ENUMERATOR.match(text)
        if not match:
            raise SchemaError(path, number, "an enumerator is written as: NAME or NAME = 7")
        following = int(entry.items[-1].value) + 1 if entry.items else 0
        item = Item(match[1], value=match[2] or str(following), comment=comment, line=number)
    else:
        match = MEMBER.match(text)
        if not match:
            raise SchemaError(path, number, "a member is written as: name type, with [] for a list")
        name, kind, length, key, value = match.groups()
        item = Item(name, kind, "", length is not None, int(length or 0), bool(key), value or "", comment, number)
        if kind.startswith("{"):
            item.key_type, item.type = (part.strip() for part in kind[1:-1].split(":", 1))
    if any(other.name == item.name for other in entry.items):
        raise SchemaError(path, number, f"{entry.name} has two members {item.name}")
    return item


class Types:
    """All entries by their full name."""

    def __init__(self, files):
        self.entries = {}
        for file in files:
            for entry in file.entries:
                self.add(entry)

    def add(self, entry):
        if entry.full() in self.entries:
            raise SchemaError(entry.file.path, entry.line, f"{entry.full()} stands here twice")
        self.entries[entry.full()] = entry

    def find(self, owner, name, line):
        """The entry, or the full name of a type written by hand."""
        for full in (f"{owner.module}::{name}", name, f"InternalBase::{name}"):
            if full in self.entries:
                return self.entries[full]
            if full in BY_HAND or full in BASES_BY_HAND:
                return full
        raise SchemaError(owner.file.path, line, f"there is no type {name}")

    def cpp(self, owner, item):
        inner = self.cpp_value(owner, item.type, item.line)
        if item.is_list and inner == "bool":
            inner = "std::uint8_t"  # the standard library's list of bools has no bytes to copy
        if item.key_type:
            return f"Dictionary<{self.cpp_value(owner, item.key_type, item.line)}, {inner}>"
        return f"List<{inner}>" if item.is_list else inner

    def cpp_value(self, owner, name, line):
        if name.endswith("[]"):
            return f"List<{self.cpp_value(owner, name[:-2], line)}>"
        if name in CPP_TYPES:
            return CPP_TYPES[name]
        entry = self.find(owner, name, line)
        if isinstance(entry, str):
            return entry
        return f"std::shared_ptr<{entry.full()}>" if entry.kind == "class" else entry.full()

    def used(self, file):
        """The entries of other files, and headers written by hand, that a file names."""
        for entry in file.entries:
            names = [(item.type, item.line) for item in entry.items if item.type] + (
                [(entry.base, entry.line)] if entry.base else []
            )
            for name, line in names:
                name = name.removesuffix("[]")
                if name not in CPP_TYPES:
                    yield self.find(entry, name, line)


def initial(types, entry, item):
    if item.value:
        return f" = {item.value}"
    if item.is_list and item.length:
        return f" = {types.cpp(entry, item).replace('List', 'std::vector')}({item.length})"
    if item.type == "date" and not item.is_list and entry.module.startswith("Database"):
        return "{kUnixEpoch}"  # what a record that was never stored holds
    return (
        "{}"
        if CPP_TYPES.get(item.type) not in (None, "std::string") and not item.is_list and not item.key_type
        else (
            "{}"
            if not item.is_list
            and not item.key_type
            and item.type not in CPP_TYPES
            and getattr(types.find(entry, item.type, item.line), "kind", "") == "enum"
            else ""
        )
    )


def declare_members(types, entry):
    return "".join(
        f"  {types.cpp(entry, item)} {item.cpp_name()}{initial(types, entry, item)};{'  // ' if item.comment else ''}{item.comment}\n"
        for item in entry.items
    )


def all_members(types, entry):
    """Those of the bases first."""
    base = types.find(entry, entry.base, entry.line) if entry.base else None
    return (all_members(types, base) if isinstance(base, Entry) else []) + [(entry, item) for item in entry.items]


def declare_exception(types, entry):
    base = types.find(entry, entry.base, entry.line)
    base = base if isinstance(base, str) else base.full()
    members = all_members(types, entry)
    inherited = members[: len(members) - len(entry.items)]
    arguments = "".join(
        f"{types.cpp(owner, item)} {item.name}{' = {}' if i else ''}, " for i, (owner, item) in enumerate(members)
    )
    pass_on = "".join(f"std::move({item.name}), " for _, item in inherited)
    own = "".join(f", {item.name}(std::move({item.name}))" for item in entry.items)
    text = (
        f"struct {entry.name} : {base} {{\n{declare_members(types, entry)}\n"
        if entry.items
        else f"struct {entry.name} : {base} {{\n"
    )
    if members:
        text += f"  {entry.name}() = default;\n"
    text += f"  explicit {entry.name}({arguments}std::exception_ptr cause = {{}}) : {base}({pass_on}std::move(cause)){own} {{}}\n"
    text += "  const Type& Description() const override;\n"
    if "UserException" in base:
        text += "  [[noreturn]] void Raise() const override { throw *this; }\n"
    return text + "};\n"


def declare(types, entry):
    if entry.kind == "enum":
        enumerators = "".join(
            f"  {i.cpp_name()} = {i.value},{'  // ' if i.comment else ''}{i.comment}\n" for i in entry.items
        )
        return f"enum class {entry.name} : std::int32_t {{\n{enumerators}}};\n"
    if entry.kind == "const":
        item = entry.items[0]
        kind = "std::string_view" if item.type == "text" else CPP_TYPES[item.type]
        return f"inline constexpr {kind} {item.name} = {item.value};{'  // ' if item.comment else ''}{item.comment}\n"
    if entry.kind == "exception":
        return declare_exception(types, entry)
    if entry.kind == "struct":
        return f"struct {entry.name} {{\n{declare_members(types, entry)}\n  bool operator==(const {entry.name}& other) const;\n}};\n"
    base = types.find(entry, entry.base, entry.line).full() if entry.base else "Rpc::Object"
    slices = (
        ""
        if base == "Rpc::Object"
        else (
            "  void writeImpl(RpcInternal::BasicStream& stream) const override;\n"
            "  void readImpl(RpcInternal::BasicStream& stream) override;\n"
        )
    )
    return (
        f"struct {entry.name} : {base} {{\n{declare_members(types, entry)}\n  static const Rpc::ObjectClass classInfo;\n"
        f"  const Rpc::ObjectClass& Class() const override {{ return classInfo; }}\n{slices}}};\n"
    )


def in_module(module, text):
    return f"namespace {module} {{\n\n{text}\n}}\n\n" if text else ""


def header_start(types, file):
    """The includes and forward declarations that a file's entries need."""
    includes = {"base/DateTime.h", "base/List.h"}
    forward = {}
    kinds = {entry.kind for entry in file.entries}
    if "exception" in kinds:
        includes.add("rpc/encoding/Exception.h")
    if "values" in kinds:
        includes.add("protocol/Operation.h")
    if "class" in kinds:
        includes.add("rpc/encoding/Object.h")
    for used in list(types.used(file)) + [entry for entry in file.entries if entry.kind == "class"]:
        if isinstance(used, str):
            includes.add(BY_HAND.get(used, "rpc/encoding/Exception.h"))
        elif used.kind == "class":
            forward.setdefault(used.module, set()).add(used.name)
        elif used.file is not file:
            includes.add(used.file.header)
    text = "#pragma once\n" + "".join(f'#include "{name}"\n' for name in sorted(includes)) + "\n"
    for module, names in sorted(forward.items()):
        text += in_module(module, "".join(f"struct {name};\n" for name in sorted(names)))
    return text


def header(types, file):
    text = header_start(types, file)
    for entry in file.entries:
        text += in_module(entry.module, declare(types, entry))
    described = [entry for entry in file.entries if entry.kind in ("enum", "struct")]
    return text + "".join(
        f"template <>\nstruct TypeFor<{entry.full()}> {{\n  static const Type type;\n}};\n" for entry in described
    )


def define(types, entry):
    scope, name = entry.full(), entry.full().replace("::", "_")
    if entry.kind == "enum":
        rows = "".join(f'    {{"{item.name}", {item.value}}},\n' for item in entry.items)
        largest = entry.number or max(int(item.value) for item in entry.items)
        return (
            f"static constexpr Enumerator {name}Values[] = {{\n{rows}}};\n"
            f"constinit const Type TypeFor<{scope}>::type = EnumType<{scope}>({name}Values, {largest});\n\n"
        )
    members = "{}"
    text = ""
    if entry.items:
        members = f"{name}Members"
        rows = "".join(
            f"    MEMBER({scope}, {item.name}),\n"
            if item.cpp_name() == item.name
            else f'    {{"{item.name}", &TypeFor<decltype({scope}::{item.cpp_name()})>::type, offsetof({scope}, {item.cpp_name()})}},\n'
            for item in entry.items
        )
        text += f"static constexpr Member {members}[] = {{\n{rows}}};\n"
    if entry.kind == "values":
        above = f", &{types.find(entry, entry.base, entry.line).full()}::description" if entry.base else ""
        return text + f"constinit const Type {scope}::description = StructType<{scope}>({members}{above});\n\n"
    if entry.kind == "struct":
        return text + (
            f"constinit const Type TypeFor<{scope}>::type = StructType<{scope}>({members});\n"
            f"bool {scope}::operator==(const {entry.name}& other) const {{ return AreEqual(TypeFor<{scope}>::type, this, &other); }}\n\n"
        )
    if entry.kind == "exception":
        base = types.find(entry, entry.base, entry.line)
        above = f", &{base.full().replace('::', '_')}Type" if isinstance(base, Entry) else ""
        text += f"static constexpr Type {name}Type = StructType<{scope}>({members}{above});\n"
        return text + f"const Type& {scope}::Description() const {{ return {name}Type; }}\n\n"
    keys = "{}"
    if any(item.is_key for item in entry.items):
        keys = f"{name}Keys"
        text += f"static constexpr std::uint8_t {keys}[] = {{{', '.join(str(i) for i, item in enumerate(entry.items) if item.is_key)}}};\n"
    above = base = ""
    if entry.base:
        chain = [entry]
        while chain[-1].base:
            chain.append(types.find(chain[-1], chain[-1].base, chain[-1].line))
        above = f", &{chain[1].full().replace('::', '_')}Type"
        slices = ", ".join(f"&{each.full()}::classInfo" for each in chain)
        base = f", &{chain[1].full()}::classInfo"
        text += (
            f"static constexpr const Rpc::ObjectClass* {name}Classes[] = {{{slices}}};\n"
            f"void {scope}::writeImpl(RpcInternal::BasicStream& stream) const {{ Rpc::WriteSlices(stream, *this, {name}Classes); }}\n"
            f"void {scope}::readImpl(RpcInternal::BasicStream& stream) {{ Rpc::ReadSlices(stream, *this, {name}Classes); }}\n"
        )
    return text + (
        f"static constexpr Type {name}Type = StructType<{scope}>({members}{above});\n"
        f'constinit const Rpc::ObjectClass {scope}::classInfo{{"::{scope}", {entry.number or -1}, {name}Type, '
        f"Rpc::MakeObject<{scope}>, {keys}{base}}};\n\n"
    )


def source(types, file):
    includes = {used.file.header for used in types.used(file) if isinstance(used, Entry)} - {file.header}
    if any(entry.kind == "class" and entry.base for entry in file.entries):
        includes.add("rpc/encoding/BasicStream.h")
    text = f'#include "{file.header}"\n\n' + "".join(f'#include "{name}"\n' for name in sorted(includes)) + "\n"
    text += "".join(define(types, entry) for entry in file.entries if entry.kind != "const")
    raised = [entry for entry in file.entries if entry.kind == "exception" and "UserException" in entry.base]
    if raised:
        rows = "".join(f'    {{"::{entry.full()}", Rpc::MakeUserException<{entry.full()}>}},\n' for entry in raised)
        text += f"static constexpr Rpc::UserExceptionClass userExceptions[] = {{\n{rows}}};\n"
        text += "std::span<const Rpc::UserExceptionClass> Rpc::UserExceptionClasses() { return userExceptions; }\n"
    return text


def generate(schema, write):
    files = []
    for folder, target in (("rpc", "rpc/encoding"), ("records", "protocol"), ("protocol", "protocol")):
        for path in sorted((schema / folder).glob("*.txt")):
            name = "".join(part[0].upper() + part[1:] for part in path.stem.split("-"))
            files.append(read_file(path, f"{target}/{name}.h"))
    types = Types(files)
    for file in files:
        write(file.header, header(types, file))
        write(file.header.replace(".h", ".cpp"), source(types, file))
    classes = [entry for file in files for entry in file.entries if entry.kind == "class"]
    text = '#include "protocol/Classes.h"\n\n' + "".join(
        sorted({f'#include "{entry.file.header}"\n' for entry in classes})
    )
    text += "\nstatic constexpr const Rpc::ObjectClass* classes[] = {\n"
    text += "".join(f"    &{entry.full()}::classInfo,\n" for entry in classes) + "};\n"
    text += "\nstd::span<const Rpc::ObjectClass* const> ProtocolClasses() { return classes; }\n"
    if classes:
        write("protocol/AllClasses.cpp", text)
    return types
