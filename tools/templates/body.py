"""Reads the tables and the models, and writes templates: what all parts of make_templates.py share."""
import json, os, struct, sys

resources, tables = sys.argv[1:3]


def rows(file, table):
    return json.load(open(f"{tables}/{file}.json"))[table]


def write(path, tree):
    os.makedirs(os.path.dirname(f"{resources}/{path}"), exist_ok=True)
    json.dump(tree, open(f"{resources}/{path}.json", "w"))


def read_model(path):
    """Of a template that builds on a model, that model."""
    name = f"{resources}/{path}.glb"
    data = open(name if os.path.exists(name) else f"{resources}/{path}_Model.glb", "rb").read()
    length = struct.unpack("<4sIII", data[:16])[3]
    return json.loads(data[20 : 20 + length])


class Body:
    """The skeleton and size of a character's parts. The files look along z with x to the left, the game has x to the right."""

    def __init__(self, paths):
        self.bones, self.low, self.high = {}, [1e9] * 3, [-1e9] * 3
        self.on_bones = {}  # components, by the bone's name
        for path in paths:
            model = read_model(path)
            for mesh in model["meshes"]:
                for primitive in mesh["primitives"]:
                    box = model["accessors"][primitive["attributes"]["POSITION"]]
                    self.low = [min(a, b) for a, b in zip(self.low, box["min"])]
                    self.high = [max(a, b) for a, b in zip(self.high, box["max"])]
            joints = set(model["skins"][0]["joints"])
            parents = {child: i for i, node in enumerate(model["nodes"]) for child in node.get("children", [])}
            for i in sorted(joints, key=lambda i: (i in parents, i)):
                node = model["nodes"][i]
                parent = parents.get(i)
                x, y, z = node.get("translation", (0, 0, 0))
                self.bones.setdefault(
                    node["name"], (model["nodes"][parent]["name"] if parent in joints else None, (-x, y, z))
                )
        self.height = round(self.high[1] - max(0, self.low[1]), 3)
        self.bottom = max(0, self.low[1])

    def tree(self, parent=None, hung={}):
        """`hung` has what else lies on a bone, by its name."""
        trees = []
        for name, (above, place) in self.bones.items():
            if above != parent:
                continue
            tree = {"name": name, "position": [round(p, 4) + 0.0 for p in place]}
            if name in self.on_bones:
                tree["components"] = self.on_bones[name]
            if below := self.tree(name, hung) + hung.get(name, []):
                tree["children"] = below
            trees.append(tree)
        return trees

    def rest(self, name):
        """How high above the ground a bone is."""
        height = 0
        while name:
            name, (_, y, _) = self.bones[name]
            height += y
        return height

    def first(self, *names):
        return next((name for name in names if name in self.bones), None)

    def path(self, *names):
        """Of the first of these bones that the model has, from the template's top."""
        if name := self.first(*names):
            path = name
            while name := self.bones[name][0]:
                path = f"{name}/{path}"
            return f"Model/{path}"
        return "Model"
