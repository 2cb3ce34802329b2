"""Reads the data tables (schema/tables) and writes their C++."""
import re
from dataclasses import dataclass, field

CPP_TYPES = {
    "bool": "bool",
    "byte": "std::uint8_t",
    "short": "std::int16_t",
    "int": "std::int32_t",
    "long": "std::int64_t",
    "float": "float",
    "text": "std::string",
    "date": "DateTime",
    "span": "TimeSpan",
}


class SchemaError(Exception):
    def __init__(self, path, line, text):
        super().__init__(f"{path}:{line}: {text}")


@dataclass
class Column:
    name: str
    type: str
    length: int  # 0 for a single value
    reference: str
    line: int
    comment: str

    def cpp(self):
        cpp = CPP_TYPES[self.type]
        return f"std::array<{cpp}, {self.length}>" if self.length else cpp


@dataclass
class Row:
    name: str
    line: int
    columns: list = field(default_factory=list)
    groups: list = field(default_factory=list)  # (first column, number of columns) that take turns


COLUMN = re.compile(r"(\w+)\s+(\w+)(?:\[(\d+)\])?(?:\s*>\s*([\w.]+))?$")


def read_rows(path):
    """The row classes of a data file, or the name of the file that it is like."""
    rows = []
    times = 0
    for number, text in enumerate(path.read_text().splitlines(), 1):
        text, _, comment = text.partition("#")
        text, comment = text.rstrip(), comment.strip()
        if not text:
            continue
        indent = len(text) - len(text.lstrip())
        if like := re.match(r"like (\w+)$", text):
            return like.group(1)
        if indent == 0:
            if not re.match(r"\w+$", text):
                raise SchemaError(path, number, f"'{text}' is no name for a row class")
            if any(row.name == text for row in rows):
                raise SchemaError(path, number, f"{text} stands here twice")
            rows.append(Row(text, number))
            times = 0
            continue
        if not rows:
            raise SchemaError(path, number, "a column needs a row class above it")
        row = rows[-1]
        if group := re.match(r"  (\d+) times$", text):
            times = int(group.group(1))
            row.groups.append([len(row.columns), 0])
            continue
        column = COLUMN.match(text.strip())
        if not column or indent not in (2, 4) or (indent == 4 and not times):
            raise SchemaError(path, number, "a column is written as: name type[length] > Table.Row")
        name, kind, length, reference = column.groups()
        if kind not in CPP_TYPES:
            raise SchemaError(path, number, f"there is no type {kind}; there are {', '.join(CPP_TYPES)}")
        if any(other.name == name for other in row.columns):
            raise SchemaError(path, number, f"{row.name} has two columns {name}")
        if indent == 4:
            if length:
                raise SchemaError(path, number, "a column that takes turns has no length of its own")
            row.groups[-1][1] += 1
            length = times
        row.columns.append(Column(name, kind, int(length or 0), reference or "", number, comment))
    for row in rows:
        if not row.columns or row.columns[0].length or row.columns[0].type not in ("short", "int", "long", "text"):
            raise SchemaError(path, row.line, f"{row.name} needs a key as its first column")
    return rows


def resolve(path, files, file, column):
    """The (file, row, column) that a reference leads to; an empty column is the key."""
    parts = column.reference.split(".")
    rows = {row.name: row for row in files[file]}
    if parts[0] not in rows or (
        len(parts) > 1 and parts[0] in files and any(r.name == parts[1] for r in files[parts[0]])
    ):
        file, parts = parts[0], parts[1:]
        rows = {row.name: row for row in files.get(file, [])}
    row = rows.get(parts[0]) if parts else None
    target = parts[1] if len(parts) > 1 else ""
    if not row or len(parts) > 2 or (target and all(c.name != target for c in row.columns)):
        raise SchemaError(path, column.line, f"{column.reference} leads to nothing")
    return file, row.name, target


def table_header(file, rows):
    structs = []
    for row in rows:
        columns = "".join(
            f"  {column.cpp()} {column.name}{{}};{'  // ' if column.comment else ''}{column.comment}\n"
            for column in row.columns
        )
        structs.append(f"struct {row.name} : TableRow<{row.name}, {CPP_TYPES[row.columns[0].type]}> {{\n{columns}}};\n")
    return '#pragma once\n#include "tables/TableRow.h"\n\n' f"namespace TBL::{file} {{\n\n" + "\n".join(
        structs
    ) + "\nextern const TableFile file;\n\n}\n\n" + "".join(
        f"template <>\nstruct TypeFor<TBL::{file}::{row.name}> {{\n  static const Type type;\n}};\n" for row in rows
    )


def table_source(path, files, file):
    text = f'#include "tables/{file}.h"\n\n#include "tables/TableFile.h"\n\n'
    classes = []
    for row in files[file]:
        scope = f"TBL::{file}::{row.name}"
        members = "".join(f"    MEMBER({scope}, {column.name}),\n" for column in row.columns)
        text += f"static constexpr Member {row.name}Members[] = {{\n{members}}};\n"
        text += f"constinit const Type TypeFor<{scope}>::type = StructType<{scope}>({row.name}Members);\n"
        groups = "{}"
        if row.groups:
            groups = f"{row.name}Groups"
            text += (
                f"static constexpr ColumnGroup {groups}[] = {{{', '.join(f'{{{a}, {b}}}' for a, b in row.groups)}}};\n"
            )
        references = "{}"
        if any(column.reference for column in row.columns):
            references = f"{row.name}References"
            entries = ", ".join(
                '{{{}, "{}", "{}", "{}"}}'.format(i, *resolve(path, files, file, column))
                for i, column in enumerate(row.columns)
                if column.reference
            )
            text += f"static constexpr ColumnReference {references}[] = {{{entries}}};\n"
        text += "\n"
        classes.append(f'    RowClassOf<{scope}>("{row.name}", {groups}, {references}),\n')
    text += f"static constexpr RowClass rowClasses[] = {{\n{''.join(classes)}}};\n"
    return text + f'constinit const TableFile TBL::{file}::file{{"{file}", rowClasses}};\n'


def generate(schema, write):
    paths = {path.stem: path for path in sorted((schema / "tables").glob("*.txt")) if path.stem != "load-order"}
    files = {file: read_rows(path) for file, path in paths.items()}
    for file, rows in files.items():
        if isinstance(rows, str):
            if not isinstance(files.get(rows), list):
                raise SchemaError(paths[file], 1, f"there is no file {rows} to be like")
            files[file] = files[rows]
    order_path = schema / "tables" / "load-order.txt"
    order = order_path.read_text().split()
    for number, file in enumerate(order, 1):
        if file not in files:
            raise SchemaError(order_path, number, f"there is no {file}.txt")
    for file, rows in files.items():
        write(f"tables/{file}.h", table_header(file, rows))
        write(f"tables/{file}.cpp", table_source(paths[file], files, file))
    text = '#include "tables/TableFile.h"\n\n' + "".join(f'#include "tables/{file}.h"\n' for file in files)
    for name, list_ in (("all", files), ("inLoadOrder", order)):
        text += (
            f"\nstatic constexpr const TableFile* {name}[] = {{\n"
            + "".join(f"    &TBL::{f}::file,\n" for f in list_)
            + "};\n"
        )
    text += "\nstd::span<const TableFile* const> AllTableFiles() { return all; }\n"
    text += "std::span<const TableFile* const> TableFilesInLoadOrder() { return inLoadOrder; }\n"
    write("tables/AllTableFiles.cpp", text)
