"""Reads the remote operations (schema/operations) and writes their C++."""
import itertools
import re
import textwrap
from dataclasses import dataclass, field

import protocol
from protocol import Entry, File
from tables import SchemaError

OPERATION = re.compile(
    r"(\w+)\((.*?)\)(?: -> (.*?))?(?: returns (\S+))?(?: raises (\w+(?:, \w+)*))?(?: (nonmutating|idempotent))?$"
)
INTERFACE = re.compile(r"(?:interface|callback) (\w+)::(\w+)$")
LIKE = re.compile(r"like (\w+)(?: with (\w+))?: (.+)$")
NOTHING = "Nothing"


@dataclass
class Operation:
    """`inputs` and `outputs` name the C++ struct; those that are its own are entries of the file."""

    module: str
    interface: str
    name: str
    inputs: str
    outputs: str
    comment: str
    raises: list = field(default_factory=list)  # full names of exceptions
    mode: str = ""
    sliced: bool = False

    def scope(self):
        return f"{self.module}::{self.interface}"


class Reader:
    def __init__(self, types, path, header):
        self.types = types
        self.file = File(path, header)
        self.operations = {}  # by interface and name
        self.lets = {}
        self.secrets = []
        self.module = self.interface = self.returns = ""
        self.sliced = False
        self.line = 0
        for self.line, text, comment in joined_lines(path):
            self.read(text, comment)

    def fail(self, text):
        raise SchemaError(self.file.path, self.line, text)

    def read(self, text, comment):
        keyword, _, rest = text.partition(" ")
        if match := INTERFACE.match(text):
            self.module, self.interface = match.groups()
            self.returns = ""
            self.sliced = False
        elif keyword == "secret":
            self.secrets += rest.split()
        elif keyword == "let":
            name, _, values = rest.partition(" = ")
            self.lets[name] = values
        elif not self.interface:
            self.fail("an operation needs an interface above it")
        elif keyword == "returns":
            self.returns = rest
        elif text == "sliced":
            self.sliced = True
        elif match := LIKE.match(text):
            for name in match[3].split():
                same = self.operations.get((match[1], name)) or self.fail(f"{match[1]} has no operation {name} above")
                self.add((match[2] or "") + name, same.inputs, same.outputs, same.comment)
        elif match := OPERATION.match(text):
            name, inputs, outputs, returned, raises, mode = match.groups()
            returned = returned or self.returns
            if outputs and not returned:
                self.fail(f"{name} has outputs, so it must return something")
            outputs = ", ".join(filter(None, [outputs, returned and f"ret {returned}"]))
            self.add(name, self.values(f"{name}::In", inputs), self.values(f"{name}::Out", outputs), comment)
            operation = self.operations[self.interface, name]
            operation.raises = [self.exception(each) for each in (raises or "").split(", ") if each]
            operation.mode, operation.sliced = mode or "", self.sliced
        else:
            self.fail("an operation is written as: Name(parameter type, ...) -> output type, ... returns type")

    def add(self, name, inputs, outputs, comment):
        if (self.interface, name) in self.operations:
            self.fail(f"{self.interface} has two operations {name}")
        self.operations[self.interface, name] = Operation(self.module, self.interface, name, inputs, outputs, comment)

    def exception(self, name):
        full = f"{self.module}::{name}"
        if full not in self.types.entries:
            self.fail(f"there is no exception {full}")
        return full

    def values(self, name, text):
        """The C++ struct for a list of values: one of its own, or one that others have too."""
        parts = [part for part in text.split(", ") if part]
        base = self.head(parts[0]) if parts else None
        if base:
            parts = parts[1:]
        if not parts:
            return base.full() if base else NOTHING
        return self.entry(name, parts, base).full()

    def head(self, name):
        """Several parameters with which many operations begin are one struct."""
        if "," not in self.lets.get(name, ""):
            return None
        struct = "".join(word.capitalize() for word in name.split("_"))
        known = self.types.entries.get(f"{self.module}::{self.interface}::{struct}")
        return known or self.entry(struct, [name], None)

    def entry(self, name, parts, base):
        entry = Entry(
            "values", self.module, f"{self.interface}::{name}", 0, base.name if base else "", self.file, self.line
        )
        for part in parts:
            if " " not in part and part not in self.lets:
                self.fail(f"{part} needs a type, or a line: let {part} = ...")
            for value in self.lets.get(part, part).split(", "):
                entry.items.append(protocol.read_item(self.file.path, self.line, entry, value, ""))
        self.types.add(entry)
        self.file.entries.append(entry)
        return entry


def joined_lines(path):
    """Each statement in one line, with the number of its first one."""
    statement = None
    for number, text in enumerate(path.read_text().splitlines(), 1):
        text, _, comment = text.partition("#")
        if not text.strip():
            continue
        if text.startswith(" ") and statement:
            statement = (statement[0], f"{statement[1]} {text.strip()}", statement[2] or comment.strip())
            continue
        if statement:
            yield statement
        statement = (number, text.rstrip(), comment.strip())
    if statement:
        yield statement


def declare_values(types, entry):
    base = f" : {types.find(entry, entry.base, entry.line).full()}" if entry.base else ""
    members = protocol.declare_members(types, entry)
    return f"struct {entry.name.rpartition('::')[2]}{base} {{\n{members}  static const Type description;\n}};\n"


def declare(types, operation):
    text = f"// {operation.comment}\n" if operation.comment else ""
    text += f"struct {operation.name} {{\n"
    for name, values in (("In", operation.inputs), ("Out", operation.outputs)):
        if values == f"{operation.scope()}::{operation.name}::{name}":
            text += textwrap.indent(declare_values(types, types.entries[values]), "  ")
        else:
            text += f"  using {name} = {values};\n"
    return text + "  static const ::Operation info;\n};\n"


def header(types, reader):
    text = protocol.header_start(types, reader.file)
    for scope, operations in itertools.groupby(reader.operations.values(), Operation.scope):
        heads = [
            declare_values(types, entry) for entry in reader.file.entries if entry.full().rpartition("::")[0] == scope
        ]
        text += protocol.in_module(scope, "\n".join(heads + [declare(types, operation) for operation in operations]))
    return text


def source(types, reader):
    text = protocol.source(types, reader.file)
    names = ", ".join(f'"{name}"' for name in reader.secrets)
    if names:
        text += f"static constexpr std::string_view secrets[] = {{{names}}};\n\n"
    secrets = "secrets" if names else "{}"
    for operation in reader.operations.values():
        scope, name = operation.scope(), operation.name
        more = ""
        if operation.raises:
            raised = ", ".join(f'"::{each}"' for each in operation.raises)
            text += f"static constexpr std::string_view {operation.interface}{name}Raises[] = {{{raised}}};\n"
            more += f", .raises = {operation.interface}{name}Raises"
        if operation.mode:
            more += f", .mode = Rpc::OperationMode::{operation.mode.capitalize()}"
        if operation.sliced:
            more += ", .format = Rpc::FormatType::SlicedFormat"
        text += (
            f'constinit const Operation {scope}::{name}::info{{.interfaceId = "::{scope}", .name = "{name}", .secrets = {secrets}, '
            f".in = ValuesOf<In>(), .out = ValuesOf<Out>(){more}}};\n"
        )
    return text


def generate(schema, types, write):
    readers = []
    for path in sorted((schema / "operations").glob("*.txt")):
        name = "".join(part.capitalize() for part in path.stem.split("-"))
        readers.append(Reader(types, path, f"protocol/{name}.h"))
    for reader in readers:
        write(reader.file.header, header(types, reader))
        write(reader.file.header.replace(".h", ".cpp"), source(types, reader))
    names = sorted((o.scope(), o.name) for reader in readers for o in reader.operations.values())
    text = "".join(f'#include "{reader.file.header}"\n' for reader in readers)
    text += (
        "\nstatic constexpr const Operation* operations[] = {\n"
        + "".join(f"    &{interface}::{name}::info,\n" for interface, name in names)
        + "};\n"
    )
    text += "\nstd::span<const Operation* const> AllOperations() { return operations; }\n"
    write("protocol/AllOperations.cpp", text)
