#!/usr/bin/env python3
"""Writes the C++ for the schema: generate.py SCHEMA_FOLDER TARGET_FOLDER. See README.md for the notation."""
import pathlib
import sys

sys.dont_write_bytecode = True
import operations
import protocol
import tables


def main():
    schema, target = map(pathlib.Path, sys.argv[1:3])
    written = set()

    def write(name, text):
        path = target / name
        written.add(path)
        path.parent.mkdir(parents=True, exist_ok=True)
        if not path.exists() or path.read_text() != text:  # an unchanged file isn't compiled again
            path.write_text(text)

    try:
        tables.generate(schema, write)
        types = protocol.generate(schema, write)
        operations.generate(schema, types, write)
    except tables.SchemaError as error:
        sys.exit(str(error))
    for path in target.rglob("*.*"):
        if path not in written:
            path.unlink()


if __name__ == "__main__":
    main()
