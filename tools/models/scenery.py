"""What places are made of: ground, water, plants, houses, ships and all that lies around. Everything here is in the game's own
axes, x to the right and z ahead, in metres; `Place.write` mirrors it for the file."""
import math, random
from shapes import Mesh, Skeleton, add, cross, mix, mul, qmul, rgb, rotate, step, sub, turn, unit, write

B = "Place"  # the only bone
ROCK, WOOD, LIT = rgb("8f93a8"), rgb("a9825c"), rgb("ffdf90")


def noise(x, z, seed=0):
    """Smooth, from -1 to 1, some metres wide."""
    return (
        math.sin(x * 0.71 + seed) * math.cos(z * 0.63 - seed)
        + math.sin(x * 0.37 - z * 0.46 + seed * 2)
        + 0.5 * math.sin(x * 1.7 + z * 1.3 + seed)
    ) / 2.5


def spaced(low, high, fine, steps):
    """Dense around 0, wide apart at the ends."""
    return [
        fine * t + ((high if t > 0 else -low) - fine) * t**5 for t in (i / steps * 2 - 1 for i in range(steps + 1))
    ]


def near(colour, by=0.08):
    return mul(colour, random.uniform(1 - by, 1 + by))


def ring(p, r, deep=None):
    return (p, (r, 0, 0), (0, 0, deep or r))


class Spot:
    """A thing's own axes: what is drawn by it stands there, turned and as large as told."""

    def __init__(self, x, y, z, yaw=0, size=1):
        self.at, self.turned, self.size = (x, y, z), turn(0, yaw), size

    def __call__(self, x, y, z):
        return add(self.at, mul(rotate(self.turned, (x, y, z)), self.size))

    def box(self, mesh, centre, half, colour, turned=(0, 0, 0), **more):
        mesh.box(self(*centre), mul(half, self.size), colour, B, turned=qmul(self.turned, turn(*turned)), **more)

    def rod(self, mesh, a, b, thick, colour, **more):
        mesh.tube([self(*a), self(*b)], [thick * self.size] * 2, colour, B, sides=6, **more)

    def shape(self, mesh, points, faces, colour, **more):
        mesh.put([self(*p) for p in points], faces, colour, B, False, **more)


class Place:
    """Fights take place on even ground at height 0, up to 11 metres around the origin, and the camera keeps within 16: what is
    tall stands farther away."""

    def __init__(self, name, seed, height=lambda x, z: 0, colour=lambda x, z: rgb("b0a898")):
        random.seed(seed)
        self.name, self.height, self.colour, self.spots = name, height, colour, []
        self.pools, self.laid, self.rocks = [], [], []  # of light; slabs; what may stand in the water
        self.bones = Skeleton([(B, None, (0, 0, 0))])
        self.meshes = self.ground, self.things, self.plants, self.far, self.water = [
            Mesh(n, self.bones) for n in ("Ground", "Things", "Plants", "Far", "Water")
        ]

    def spot(self, x, z, yaw=0, size=1, sink=0, shade=0):
        if shade:
            self.spots.append((x, z, shade * size))
        return Spot(x, self.height(x, z) - sink, z, yaw, size)

    # ---- ground and water
    def shade(self, x, z):
        """Less than 1 below what stands there."""
        dark = 1
        for a, b, r in self.spots:
            d = math.hypot(x - a, z - b)
            if d < r * 2:
                dark *= 0.62 + 0.38 * step(r * 0.5, r * 1.7, d)
        return dark

    def shaded(self, x, z):
        return mul(self.colour(x, z), self.shade(x, z))

    def pool(self, x, z, radius=5, colour=rgb("ffdca4"), strong=0.8):
        """Light that lies on the ground around a lamp. By day it can hardly be seen, since it shines no brighter than the sun."""
        self.pools.append((x, z, radius, colour, strong))

    def settle(self):
        """The last step: draws the slabs, finer where something stands on them, and shades and lights all ground."""
        for mesh, points, colour in self.laid:
            a, b, c, d = points
            x, _, z = mix(a, c, 0.5)
            half = math.dist(a, c) / 2
            fine = 0.45 if any(math.hypot(x - u, z - v) < 1.7 * r + half for u, v, r in self.spots) else 9
            deep, wide = (max(1, round(math.dist(a, e) / fine)) for e in (b, d))
            first = len(mesh.pos)
            for i in range(deep + 1):
                for j in range(wide + 1):
                    self.point(mesh, mix(mix(a, b, i / deep), mix(d, c, i / deep), j / wide), (0, 1, 0), colour)
            for i in range(deep):
                for j in range(wide):
                    k = first + i * (wide + 1) + j
                    mesh.tri += [(k, k + wide + 1, k + wide + 2), (k, k + wide + 2, k + 1)]
        for i, (x, _, z) in enumerate(self.ground.pos):
            colour, glow = mul(self.ground.col[i], self.shade(x, z)), self.ground.glow[i]
            for a, b, r, light, strong in self.pools:
                part = strong * max(0, 1 - math.hypot(x - a, z - b) / r) ** 1.5
                colour, glow = (
                    mix(colour, tuple((c + 0.1) * l for c, l in zip(colour, light)), part),
                    glow + (1 - glow) * part,
                )
            self.ground.col[i], self.ground.glow[i] = colour, glow

    def surface(self, mesh, xs, zs, place, colour, keep=lambda x, y, z: True, glow=lambda x, z: 0):
        """A field of points seen from above."""
        at, index, e = {(i, j): (x, place(x, z), z) for j, z in enumerate(zs) for i, x in enumerate(xs)}, {}, 0.3

        def corner(k):
            if k not in index:
                x, y, z = at[k]
                index[k] = len(mesh.pos)
                self.point(
                    mesh,
                    (x, y, z),
                    unit((place(x - e, z) - place(x + e, z), 2 * e, place(x, z - e) - place(x, z + e))),
                    colour(x, z),
                    glow(x, z),
                )
            return index[k]

        for j in range(len(zs) - 1):
            for i in range(len(xs) - 1):
                q = [(i, j), (i, j + 1), (i + 1, j + 1), (i + 1, j)]
                if any(keep(*at[k]) for k in q):
                    a, b, c, d = map(corner, q)
                    mesh.tri += [(a, b, c), (a, c, d)]

    @staticmethod
    def point(mesh, place, normal, colour, glow=0):
        mesh.pos.append(place)
        mesh.nor.append(normal)
        mesh.uv.append((0, 0))
        mesh.col.append(colour)
        mesh.glow.append(glow)
        mesh.dim.append(0)
        mesh.bones.append([(0, 1.0)])

    def flat(self, mesh, points, colour, normal=(0, 1, 0)):
        """One face with three or four corners, seen from above clockwise from the left near one."""
        first = len(mesh.pos)
        for p in points:
            self.point(mesh, p, normal, colour)
        mesh.tri += [(first, first + i, first + i + 1) for i in range(1, len(points) - 1)]

    def land(self, low=-70, high=75, back=-90, front=100, keep=lambda x, y, z: True):
        """The ground itself."""
        zs = spaced(back, front, 17, 62)
        self.surface(self.ground, spaced(low, high, 17, 62), zs, self.height, self.colour, keep)

    def sea(self, level, ashore, deep="2f8fc4", shallow="6fe0d8"):
        """`ashore` tells how near the land is, from 0 to 1: there the water is lighter and has foam."""
        wide = spaced(-420, 420, 22, 44)
        paint = lambda near: mix(rgb(deep), rgb(shallow), near)
        self.surface(
            self.water,
            wide,
            wide,
            lambda x, z: level,
            lambda x, z: paint(ashore(x, z)),
            lambda x, y, z: self.height(x, z) < level + 0.35,
            ashore,
        )
        self.foam(level, ashore, paint)

    def foam(self, level, ashore, paint):
        """Rings around all that stands in the sea, without which it would seem to float above."""
        sides = 18
        for x, z, yaw, half, middle, high in self.rocks:
            up = (level - middle) / high  # where the surface cuts it
            if self.height(x, z) > level - 0.2 or not -0.9 < up < 0.95:
                continue
            s = Spot(x, level + 0.03, z, yaw, math.sqrt(1 - max(0, up) ** 2))
            first = len(self.water.pos)
            for out, strong in ((-0.2, 1), (0.04, 0.95), (0.12, 0.72), (0.5, 0)):
                wide, deep = (h + out * min(half) for h in half)
                for i in range(sides):
                    a = 2 * math.pi * i / sides
                    place = s(wide * math.sin(a), 0, deep * math.cos(a))
                    near = max(strong, ashore(place[0], place[2]))
                    self.point(self.water, place, (0, 1, 0), paint(near), near)
            for k in range(3):
                for i in range(sides):
                    a, b = first + k * sides + i, first + k * sides + (i + 1) % sides
                    self.water.tri += [(a, a + sides, b + sides), (a, b + sides, b)]

    def slabs(self, inside, wide, deep, colour, yaw=0, reach=20, gap=0.05, rough=0.012, mesh=None):
        """Paving or planks: faces with joints between them, at height 0, over a darker ground that has to lie a little lower."""
        q = turn(0, yaw)
        for j in range(-int(reach / deep), int(reach / deep) + 1):
            shift = wide * (j % 2) / 2 + random.uniform(-0.1, 0.1) * wide
            for i in range(-int(reach / wide) - 1, int(reach / wide) + 2):
                u, v = i * wide + shift, j * deep
                x, _, z = rotate(q, (u, 0, v))
                if not inside(x, z):
                    continue
                a, b = wide / 2 - gap, deep / 2 - gap
                c = near(colour(x, z) if callable(colour) else colour, 0.07)
                y = random.uniform(-rough, rough)
                points = [
                    add(rotate(q, (u + s * a + random.uniform(0, gap / 2), 0, v + t * b)), (0, y, 0))
                    for s, t in ((-1, -1), (-1, 1), (1, 1), (1, -1))
                ]
                self.laid.append((mesh or self.ground, points, c))

    def mark(self, radius, wide, colour, parts=64):
        """A painted circle."""
        at = lambda i, r: (r * math.sin(2 * math.pi * i / parts), 0.016, r * math.cos(2 * math.pi * i / parts))
        for i in range(parts):
            self.flat(
                self.ground,
                [
                    at(i, radius - wide / 2),
                    at(i, radius + wide / 2),
                    at(i + 1, radius + wide / 2),
                    at(i + 1, radius - wide / 2),
                ],
                near(colour, 0.05),
            )

    def star(self, radius, light, dark, points=8):
        """A compass rose, painted or inlaid."""
        at = lambda k, r: (r * math.sin(math.pi * k / points), 0.018, r * math.cos(math.pi * k / points))
        for k in range(0, 2 * points, 2):
            long = radius * (1 if k % 4 == 0 else 0.62)
            low = radius * 0.24
            self.flat(self.ground, [(0, 0.018, 0), at(k - 1, low), at(k, long)], light)
            self.flat(self.ground, [(0, 0.018, 0), at(k, long), at(k + 1, low)], dark)

    # ---- stones and plants
    def rock(self, x, z, size, tall=1.0, colour=ROCK, sink=0.25, mesh=None):
        self.spots.append((x, z, size))
        k = random.uniform(0, 9)
        ground = self.height(x, z)
        self.rocks.append((x, z, 0, (size, size), ground - size * sink, size * tall))

        def shape(n):
            f = 1 + 0.20 * math.sin(n[0] * 4 + k) * math.cos(n[2] * 3.4 - k) + 0.12 * math.sin(n[1] * 5 + k)
            return (n[0] * f, max(n[1], -0.4) * f, n[2] * f)

        def paint(p):
            return mix(mul(colour, 0.72), mix(colour, (1, 0.97, 0.88), 0.25), step(-0.2, size * tall, p[1] - ground))

        (mesh or self.things).blob(
            (x, ground - size * sink, z),
            (size, size * tall, size * random.uniform(0.8, 1.1)),
            paint,
            B,
            shape=shape,
            turned=turn(0, random.uniform(0, 360)),
            around=8,
            down=5,
            smooth=False,
        )

    def tree(self, x, z, size, dark="2f7a56", light="6fbf5c"):
        self.spots.append((x, z, size * 0.9))
        y = self.height(x, z)
        lean = random.uniform(0.05, 0.16) * size
        m = self.plants
        m.tube(
            [(x, y - 0.2, z), (x + lean * 0.3, y + size * 0.6, z), (x + lean, y + size * 1.2, z)],
            [0.11 * size, 0.08 * size, 0.05 * size],
            rgb("7a5638"),
            B,
            smooth=True,
        )
        for i, (h, r) in enumerate(((0.62, 0.74), (1.05, 0.60), (1.48, 0.44), (1.86, 0.27))):
            c = mix(rgb(dark), rgb(light), i / 3.2)
            g = x + lean * (h / 1.2) ** 1.2
            m.loft(
                [
                    ring((g, y + h * size, z), r * size),
                    ring((g, y + (h + 0.13) * size, z), r * size * 0.86),
                    ring((g + lean * 0.3, y + (h + 0.72) * size, z), 0.01),
                ],
                [mul(c, 0.62), c, mix(c, (1, 1, 0.6), 0.12)],
                B,
                sides=9,
            )

    def bush(self, x, z, size):
        self.spots.append((x, z, size))
        y = self.height(x, z)
        c = mix(rgb("4c9a4e"), rgb("86c558"), random.random())
        for k in range(3):
            a = k * 2.1 + x
            r = size * (0.8 - 0.12 * k)
            p = (x + math.cos(a) * size * 0.55, y + r * 0.45, z + math.sin(a) * size * 0.45)
            self.plants.blob(
                p,
                (r, r * 0.8, r),
                lambda q, p=p, r=r: mix(mul(c, 0.66), mix(c, (1, 1, 0.6), 0.15), step(-r, r, q[1] - p[1])),
                B,
                around=8,
                down=5,
            )

    def kelp(self, x, z, high):
        """It stands in the water, which moves it."""
        y = self.height(x, z)
        c = near(mix(rgb("3f7a4a"), rgb("7a9a3c"), random.random()), 0.1)
        a = random.uniform(0, 3)
        side = (math.cos(a), 0, math.sin(a))
        self.plants.sheet(
            [
                [
                    add(
                        (x + 0.12 * math.sin(v * 9 + x), y + high * v, z),
                        mul(side, (u - 0.5) * 0.34 * (1 - 0.8 * v * v)),
                    )
                    for u in (0, 0.5, 1)
                ]
                for v in [k / 7 for k in range(8)]
            ],
            lambda v, u: mix(mul(c, 0.55), c, v),
            B,
            thick=0.012,
            smooth=False,
        )

    def tuft(self, x, z, size, tip="f2ff8c", grass="3f9a4a"):
        y = self.height(x, z)
        c = mix(self.shaded(x, z), rgb(grass), 0.45)
        m = self.plants
        for k in range(4):
            a = k * 1.57 + x * 3
            dx, dz = math.cos(a), math.sin(a)
            w = 0.035 * size
            lean = random.uniform(0.12, 0.3) * size
            high = random.uniform(0.28, 0.42) * size
            first = len(m.pos)
            for p, q in (
                ((x + dz * w, y - 0.02, z - dx * w), 0),
                ((x - dz * w, y - 0.02, z + dx * w), 0),
                ((x + dx * lean, y + high, z + dz * lean), 1),
            ):
                self.point(m, p, (0, 1, 0), mix(mul(c, 0.85), mix(c, rgb(tip), 0.4), q))
            m.tri += [(first, first + 1, first + 2), (first, first + 2, first + 1)]

    def flower(self, x, z, colour):
        self.plants.blob(
            (x, self.height(x, z) + random.uniform(0.14, 0.24), z), (0.045, 0.03, 0.045), colour, B, around=5, down=3
        )

    def pebbles(self, many, low, high, colours, size=0.08):
        """Too small to be in anybody's way."""
        for _ in range(many):
            a, r, k = random.uniform(0, 7), random.uniform(low, high), size * random.uniform(0.6, 1.5)
            x, z = r * math.sin(a), r * math.cos(a)
            self.ground.blob(
                (x, self.height(x, z), z),
                (k, k * 0.45, k * 0.8),
                near(random.choice(colours)),
                B,
                turned=turn(0, random.uniform(0, 360)),
                around=6,
                down=4,
            )

    def driftwood(self, x, z, yaw, long, thick=0.14):
        s = self.spot(x, z, yaw, 1, 0, 0.5)
        c = near(rgb("b0a493"))
        self.things.tube(
            [s(0, thick * 0.6, -long / 2), s(0.12 * long, thick, 0), s(0, thick * 1.3, long / 2)],
            [thick, thick * 0.9, thick * 0.4],
            lambda p: mix(mul(c, 0.7), c, step(s.at[1], s.at[1] + thick * 2, p[1])),
            B,
            sides=7,
        )
        s.rod(self.things, (0.1 * long, thick, long * 0.1), (0.1 * long + 0.5, thick * 3, long * 0.28), thick * 0.35, c)

    # ---- goods and small things
    def crate(self, x, z, size=0.4, yaw=None, on=0, colour=WOOD):
        s = self.spot(x, z, random.uniform(0, 90) if yaw is None else yaw, size, 0 if on else 0.02, 0 if on else 1)
        c = near(colour)
        s.box(self.things, (0, 1 + on * 2, 0), (0.92, 0.92, 0.92), mul(c, 0.86))
        for a in (-1, 1):
            for b in (-1, 1):
                s.box(self.things, (a * 0.9, 1 + on * 2, b * 0.9), (0.14, 1, 0.14), c)
                for h in (-0.88, 0.88):
                    s.box(self.things, (0, 1 + on * 2 + h, a * 0.92), (0.98, 0.13, 0.1), c)
                    s.box(self.things, (a * 0.92, 1 + on * 2 + h, 0), (0.1, 0.13, 0.98), c)

    def barrel(self, x, z, size=0.45, colour=WOOD, on=0):
        s = self.spot(x, z, 0, size, 0, 0.8)
        c = near(colour)
        dark = rgb("4a4d5e")
        m = self.things
        y = on
        m.loft(
            [
                ring(s(0, y + h, 0), r * size)
                for h, r in ((0, 0.6), (0.45, 0.72), (0.9, 0.77), (1.35, 0.72), (1.8, 0.6), (1.8, 0.5), (1.72, 0.5))
            ],
            [mul(c, 0.7), c, c, c, c, c, mul(c, 0.6)],
            B,
            sides=10,
        )
        for h, r in ((0.38, 0.725), (1.42, 0.725)):
            m.loft(
                [ring(s(0, y + h - 0.07, 0), r * size), ring(s(0, y + h + 0.07, 0), r * size)],
                dark,
                B,
                sides=10,
                closed=(False, False),
            )

    def basket(self, x, z, size, colour, on=0, many=6):
        """With fish, fruit or shells in the colour."""
        s = self.spot(x, z, 0, size, -on)
        m = self.things
        c = near(rgb("c9a066"))
        m.loft(
            [
                ring(s(0, 0, 0), 0.42 * size),
                ring(s(0, 0.45, 0), 0.56 * size),
                ring(s(0, 0.45, 0), 0.48 * size),
                ring(s(0, 0.3, 0), 0.45 * size),
            ],
            [mul(c, 0.75), c, c, mul(c, 0.5)],
            B,
            sides=9,
        )
        for k in range(many):
            a = k * 2.4
            r = 0.32 * math.sqrt(k / many)
            m.blob(
                s(r * math.cos(a), 0.42 + 0.1 * (1 - r * 3) + random.uniform(0, 0.05), r * math.sin(a)),
                (0.2 * size, 0.1 * size, 0.11 * size),
                near(colour, 0.18),
                B,
                turned=turn(random.uniform(-20, 20), random.uniform(0, 180)),
                around=5,
                down=3,
            )

    def sack(self, x, z, size=0.4):
        s = self.spot(x, z, random.uniform(0, 360), size, 0.05, 0.9)
        c = near(rgb("d8c29a"))
        self.things.loft(
            [
                ring(s(0, h, 0), r * size, d * size)
                for h, r, d in (
                    (0, 0.6, 0.5),
                    (0.35, 0.78, 0.62),
                    (0.8, 0.66, 0.52),
                    (1.1, 0.3, 0.26),
                    (1.18, 0.22, 0.2),
                    (1.36, 0.36, 0.3),
                )
            ],
            [mul(c, 0.7), c, c, mul(c, 0.9), rgb("8a6a48"), c],
            B,
            sides=9,
        )

    def bollard(self, x, z, size=0.5):
        s = self.spot(x, z, 0, size, 0, 0.6)
        c = rgb("4b5068")
        self.things.loft(
            [ring(s(0, h, 0), r * size) for h, r in ((0, 0.42), (0.9, 0.32), (0.95, 0.5), (1.2, 0.5), (1.3, 0.3))],
            [mul(c, 0.7), c, c, mix(c, (1, 1, 1), 0.15), c],
            B,
            sides=9,
        )

    def coil(self, x, z, size=0.5):
        """Rope."""
        s = self.spot(x, z, 0, size, 0, 0.8)
        for k in range(3):
            self.things.tube(
                [
                    s((0.75 - 0.1 * k) * math.cos(a), 0.1 + 0.17 * k, (0.75 - 0.1 * k) * math.sin(a))
                    for a in [i * math.pi / 5 for i in range(11)]
                ],
                [0.1 * size] * 11,
                near(rgb("d9b983"), 0.05),
                B,
                sides=5,
            )

    def lantern(self, x, z, high=3.2, size=1.0, post=rgb("39405e")):
        s = self.spot(x, z, 0, size, 0, 0.3)
        m = self.things
        self.pool(x, z, 4 + high * 1.2)
        m.loft([ring(s(0, 0, 0), 0.2), ring(s(0, 0.3, 0), 0.09), ring(s(0, high, 0), 0.06)], post, B, sides=7)
        self.lamp(s(0, high + 0.25, 0), size, post)

    def lamp(self, p, size=1.0, frame=rgb("39405e"), light=LIT):
        m = self.things
        x, y, z = p
        m.loft(
            [ring((x, y - 0.24 * size, z), 0.13 * size), ring((x, y + 0.14 * size, z), 0.18 * size)],
            light,
            B,
            sides=6,
            glow=1,
        )
        m.loft(
            [ring((x, y + 0.14 * size, z), 0.25 * size), ring((x, y + 0.34 * size, z), 0.05 * size)], frame, B, sides=6
        )
        m.loft(
            [ring((x, y - 0.3 * size, z), 0.1 * size), ring((x, y - 0.22 * size, z), 0.17 * size)], frame, B, sides=6
        )

    def bunting(self, a, b, colours, sag=0.8, size=0.34):
        """Little flags on a line between two points."""
        n = max(4, int(math.dist(a, b) / 0.62))
        side = unit(cross(sub(b, a), (0, 1, 0)))
        path = [add(mix(a, b, i / n), (0, -4 * sag * (i / n) * (1 - i / n), 0)) for i in range(n + 1)]
        self.far.tube(path, [0.018] * (n + 1), rgb("efe6d0"), B, sides=4)
        for i in range(n):
            p, q = mix(path[i], path[i + 1], 0.12), mix(path[i], path[i + 1], 0.88)
            tip = add(mix(p, q, 0.5), (0, -size, 0))
            c = colours[i % len(colours)]
            for corners, n_ in (((p, tip, q), side), ((q, tip, p), mul(side, -1))):
                self.flat(self.far, corners, c, unit(add(n_, (0, 0.6, 0))))

    def banner(self, x, z, yaw, colour, high=5.0, mark=rgb("ffe08a"), size=1.0):
        s = self.spot(x, z, yaw, size, 0, 0.3)
        m = self.things
        s.rod(m, (0, 0, 0), (0, high, 0), 0.06, rgb("7a5638"))
        s.rod(m, (-0.65, high - 0.2, 0), (0.65, high - 0.2, 0), 0.04, rgb("7a5638"))
        m.blob(s(0, high + 0.08, 0), 0.11 * size, mark, B, around=7, down=5)
        wave = lambda u, v: 0.09 * math.sin(u * 5 + x) * v
        m.sheet(
            [
                [
                    s(
                        -0.55 + 1.1 * u,
                        high - 0.25 - 2.1 * v + (0.35 * abs(u - 0.5) * 2 if v == 1 else 0),
                        -0.07 + wave(u, v),
                    )
                    for u in (0, 0.25, 0.5, 0.75, 1)
                ]
                for v in (0, 0.25, 0.5, 0.75, 1)
            ],
            lambda v, u: mark if abs(u - 0.5) < 0.2 and 0.3 < v < 0.7 else colour,
            B,
            thick=0.012 * size,
            smooth=False,
        )

    def flag(self, p, yaw, colour, size=1.0):
        s = Spot(*p, yaw, size)
        self.far.sheet(
            [
                [
                    s(1.5 * u, -0.8 * v + 0.12 * math.sin(u * 6), 0.16 * math.sin(u * 5 + v))
                    for u in (0, 0.2, 0.4, 0.6, 0.8, 1)
                ]
                for v in (0, 0.5, 1)
            ],
            colour,
            B,
            thick=0.012,
        )

    def fence(self, points, high=0.9, colour=WOOD, rope=None):
        """Posts with bars or ropes between them."""
        for a, b in zip(points, points[1:]):
            n = max(1, round(math.dist(a, b) / 1.9))
            for i in range(n):
                x, z = mix(a, b, i / n)
                u, w = mix(a, b, (i + 1) / n)
                y, v = self.height(x, z), self.height(u, w)
                c = near(colour)
                self.things.loft(
                    [
                        ring((x, y - 0.2, z), 0.085),
                        ring((x, y + high + 0.12, z), 0.075),
                        ring((x, y + high + 0.2, z), 0.02),
                    ],
                    c,
                    B,
                    sides=6,
                )
                for h in (0.5, 0.92):
                    if rope:
                        self.things.tube(
                            [
                                (x, y + high * h, z),
                                ((x + u) / 2, (y + v) / 2 + high * h - 0.12, (z + w) / 2),
                                (u, v + high * h, w),
                            ],
                            [0.032] * 3,
                            rope,
                            B,
                            sides=5,
                        )
                    else:
                        self.things.tube(
                            [(x, y + high * h, z), (u, v + high * h, w)], [0.04] * 2, near(colour), B, sides=4
                        )

    # ---- buildings
    def house(
        self,
        x,
        z,
        yaw=0,
        wide=2.6,
        deep=2.2,
        high=2.6,
        wall="f0e7d4",
        roof="c4574a",
        floors=1,
        beams=None,
        mesh=None,
        size=1.0,
    ):
        """Its door looks along its own -z."""
        s = self.spot(x, z, yaw, size, 0.2, max(wide, deep) * 0.8)
        m = mesh or self.things
        wall, roof, wood = near(rgb(wall), 0.04), near(rgb(roof), 0.06), rgb("6b4a34")
        top = high * floors
        ridge = top + wide * 0.62
        s.box(m, (0, top / 2, 0), (wide, top / 2, deep), wall)
        s.box(m, (0, 0.2, 0), (wide + 0.06, 0.3, deep + 0.06), mul(ROCK, 0.9))
        s.shape(
            m,
            [
                (-wide, top, -deep),
                (wide, top, -deep),
                (0, ridge - 0.1, -deep),
                (-wide, top, deep),
                (wide, top, deep),
                (0, ridge - 0.1, deep),
            ],
            [(0, 1, 2), (5, 4, 3), (0, 2, 5, 3), (1, 4, 5, 2), (0, 3, 4, 1)],
            wall,
        )
        e, d, t = wide + 0.35, deep + 0.3, 0.16
        low = top - 0.35 * 0.62
        for a in (-1, 1):
            s.shape(
                m,
                [
                    (a * e, low, -d),
                    (0, ridge, -d),
                    (0, ridge, d),
                    (a * e, low, d),
                    (a * e, low + t, -d),
                    (0, ridge + t, -d),
                    (0, ridge + t, d),
                    (a * e, low + t, d),
                ],
                [(0, 1, 2, 3), (7, 6, 5, 4), (0, 4, 5, 1), (2, 6, 7, 3), (0, 3, 7, 4), (1, 5, 6, 2)],
                lambda p: mix(mul(roof, 0.8), roof, step(low, ridge, p[1] - s.at[1])),
            )
        s.box(m, (wide * 0.5, ridge - 0.1, deep * 0.3), (0.22, 0.75, 0.22), mul(wall, 0.78))
        s.box(m, (wide * 0.5, ridge + 0.62, deep * 0.3), (0.28, 0.07, 0.28), ROCK)
        if beams:
            c = rgb(beams)
            for a in (-1, 1):
                for b in (-1, 1):
                    s.box(m, (a * wide, top / 2, b * deep), (0.09, top / 2, 0.09), c)
                for f in range(floors):
                    s.box(m, (0, high * (f + 1), a * (deep + 0.02)), (wide, 0.08, 0.05), c)
                    s.box(m, (a * (wide + 0.02), high * (f + 1), 0), (0.05, 0.08, deep), c)
        s.box(m, (0, 1.0, -deep - 0.02), (0.48, 0.95, 0.05), wood)
        s.box(m, (0, 1.98, -deep - 0.03), (0.6, 0.08, 0.07), mul(wood, 1.3))
        for f in range(floors):
            for side, out in ((-1, deep), (1, deep)):
                for a in (-0.58, 0.58):
                    self.window(s, m, (a * wide, high * f + high * 0.6, side * (out + 0.02)), 0, m is self.things)
            for side in (-1, 1):
                self.window(s, m, (side * (wide + 0.02), high * f + high * 0.6, 0), 90, m is self.things)
        if floors > 1:
            self.window(s, m, (0, high * 1.6, -deep - 0.02), 0, m is self.things)
        self.window(s, m, (0, top + wide * 0.2, -deep - 0.02), 0, m is self.things)

    @staticmethod
    def window(s, m, p, yaw, near=True):
        s.box(m, p, (0.30, 0.38, 0.04), rgb("fbf3e2"), turned=(0, yaw, 0))
        s.box(m, p, (0.22, 0.30, 0.06), LIT, turned=(0, yaw, 0), glow=0.7)
        if not near:
            return
        s.box(m, p, (0.025, 0.3, 0.075), rgb("fbf3e2"), turned=(0, yaw, 0))
        s.box(m, (p[0], p[1] - 0.42, p[2]), (0.36, 0.05, 0.12), rgb("fbf3e2"), turned=(0, yaw, 0))

    def stall(self, x, z, yaw, stripes, goods, size=1.0):
        """A counter below an awning; it looks along its own -z."""
        s = self.spot(x, z, yaw, size, 0, 1.5)
        m = self.things
        wood = near(WOOD)
        s.box(m, (0, 0.45, -0.2), (1.35, 0.42, 0.38), mul(wood, 0.82))
        s.box(m, (0, 0.9, -0.25), (1.5, 0.05, 0.5), wood)
        for a in (-1.4, 1.4):
            s.rod(m, (a, 0, -0.7), (a, 2.05, -0.7), 0.05, wood)
            s.rod(m, (a, 0, 0.6), (a, 2.6, 0.6), 0.05, wood)
        rows = [
            [
                s(-1.65 + 3.3 * u, 2.66 - 0.75 * v - (0.04 * math.sin(u * 25) if v > 0.9 else 0), 0.75 - 1.85 * v)
                for u in [i / 12 for i in range(13)]
            ]
            for v in (0, 0.5, 0.86, 1)
        ]
        m.sheet(rows, lambda v, u: stripes[int(u * 11.9) // 2 % 2], B, thick=0.02, smooth=False)
        for k, c in enumerate(goods):
            p = s(-1.05 + 2.1 * k / max(1, len(goods) - 1), 0.95, -0.25)
            self.basket(p[0], p[2], 0.62 * size, c, on=p[1] - self.height(p[0], p[2]))

    def lighthouse(self, x, z, size, cottage=True):
        s = self.spot(x, z, 0, size, 0.3, 2.6 / size)
        m = self.things
        white, red, dark = rgb("f6f1e6"), rgb("d6493f"), rgb("39405e")

        def at(h, r):
            return ring(s(0, h, 0), r * size)

        m.loft([at(0, 2.3), at(0.8, 2.1), at(0.8, 1.7)], [mul(ROCK, 0.8), ROCK, ROCK], B, sides=14, smooth=False)
        radius = lambda h: 1.5 - 0.055 * h
        for i in range(5):
            a, b = 0.8 + i * 1.9, 0.8 + (i + 1) * 1.9
            c = red if i % 2 else white
            m.loft([at(a, radius(a)), at(b, radius(b))], [mul(c, 0.94), c], B, sides=16, closed=(False, False))
        top = 10.3
        m.loft(
            [at(top, radius(top)), at(top + 0.15, 1.45), at(top + 0.4, 1.45), at(top + 0.4, 1.0)],
            [dark, dark, mix(dark, white, 0.25), dark],
            B,
            sides=16,
            smooth=False,
        )
        for k in range(12):
            a = k * math.pi / 6
            s.box(m, (1.38 * math.cos(a), top + 0.75, 1.38 * math.sin(a)), (0.03, 0.38, 0.03), white)
        for h in (0.75, 1.1):
            m.loft([at(top + h, 1.41), at(top + h + 0.06, 1.41)], white, B, sides=16, closed=(False, False))
        m.loft([at(top + 0.4, 0.82), at(top + 1.9, 0.82)], rgb("ffe9a0"), B, sides=10, glow=1)
        for k in range(5):
            a = k * math.pi * 0.4
            s.box(m, (0.84 * math.cos(a), top + 1.15, 0.84 * math.sin(a)), (0.05, 0.75, 0.05), dark)
        m.loft(
            [at(top + 1.85, 1.15), at(top + 2.0, 1.12), at(top + 2.9, 0.12), at(top + 3.3, 0.03)],
            [mul(red, 0.7), red, mix(red, white, 0.1), dark],
            B,
            sides=12,
        )
        for h, a in ((2.6, 340), (5.4, 285), (8.0, 325)):  # windows, seen from the shore
            r = radius(h) + 0.01
            t = math.radians(a)
            s.box(m, (r * math.cos(t), h, r * math.sin(t)), (0.06, 0.34, 0.2), LIT, turned=(0, -a, 0), glow=0.75)
        if cottage:
            self.house(x - 3.4, z - 2.6, 0, 1.2, 0.95, 1.55)

    # ---- ships
    def boat(self, x, z, yaw, size=1.0, colour="3f86b8", afloat=None):
        s = Spot(x, self.height(x, z) if afloat is None else afloat, z, yaw, size)
        wood = rgb("b5794a")
        roll = turn(0, 0, 0 if afloat is not None else -12)
        if afloat is None:
            self.spots.append((x, z, 1.1 * size))

        def put(p):
            return s(*add((0, 0.22 if afloat is None else 0.12, 0), rotate(roll, p)))

        hull = []
        for i in range(9):
            k = i / 4 - 1
            w = 0.62 * (1 - abs(k) ** 2.6) + 0.02
            lift = 0.22 * k * k
            hull.append(
                [
                    put((math.sin(a) * w, -0.42 * math.cos(a) * (1 - 0.55 * k**4) + 0.1 + lift, k * 1.6))
                    for a in (-1.57, -1.0, -0.4, 0.4, 1.0, 1.57)
                ]
            )
        self.things.sheet(
            hull,
            lambda u, v: mix(rgb(colour), rgb("f2ead8"), step(0.30, 0.16, min(v, 1 - v))) if 0.06 < v < 0.94 else wood,
            B,
            thick=0.045 * size,
            smooth=False,
        )
        for k in (-0.5, 0.4):
            self.things.box(
                put((0, 0.06, k * 1.5)), (0.5 * size, 0.025 * size, 0.13 * size), wood, B, turned=qmul(s.turned, roll)
            )

    def ship(
        self, x, z, yaw, size=1.0, y=0.0, hull="8a5a3c", trim="f0d9a0", sails="f6efdc", masts=2, tilt=(0, 0), mesh=None
    ):
        """Twelve metres long, with its sails set; without a colour for these they are furled."""
        s = Spot(x, y, z, yaw, size)
        s.turned = qmul(s.turned, turn(*tilt[:1], 0, *tilt[1:]))
        m = mesh or self.far
        self.rocks.append((x, z, yaw, (1.4 * size, 5.8 * size), y + 0.9 * size, 2 * size))
        wood = rgb("7a5638")
        body, edge = rgb(hull), rgb(trim)
        rows = []
        for i in range(13):
            k = i / 6 - 1
            w = 1.55 * (1 - max(0, k) ** 2.4 * 0.98) * (1 - 0.25 * max(0, -k) ** 3)
            rise = 0.55 * abs(k) ** 2.2 + (0.5 if k < -0.6 else 0)
            rows.append(
                [
                    s(
                        math.sin(a) * w * (1 if abs(a) > 0.6 else 0.8),
                        -1.1 * math.cos(a) * (1 - 0.5 * max(0, k) ** 3) + 1.0 + rise * abs(math.sin(a)) ** 2,
                        k * 6,
                    )
                    for a in (-1.57, -1.2, -0.8, -0.3, 0.3, 0.8, 1.2, 1.57)
                ]
            )
        m.sheet(
            rows,
            lambda u, v: edge if min(v, 1 - v) < 0.06 else mix(body, mul(body, 0.6), step(0.15, 0.5, min(v, 1 - v))),
            B,
            thick=0.09 * size,
            smooth=False,
        )
        self.deck(s, m)
        m.tube([s(0, 1.4, 5.6), s(0, 2.6, 8.4)], [0.13 * size, 0.05 * size], wood, B, sides=6)
        for i in range(masts):
            at = (1.8, -2.2, 4)[i]
            high = (8.2, 7.2, 6)[i]
            s.rod(m, (0, 0.5, at), (0, high, at), 0.13, wood)
            for h, w in ((high * 0.42, 2.3), (high * 0.82, 1.6)):
                s.rod(m, (-w, h, at + 0.12), (w, h, at + 0.12), 0.07, wood)
            if sails:
                for top, low, w in ((high * 0.82, high * 0.45, 1.55), (high * 0.41, high * 0.16, 2.2)):
                    m.sheet(
                        [
                            [
                                s(
                                    (-1 + 2 * u) * w * (0.92 + 0.08 * v),
                                    top + (low - top) * v,
                                    at + 0.16 + 0.62 * math.sin(math.pi * v) * (1 - (2 * u - 1) ** 2 * 0.6),
                                )
                                for u in (0, 0.25, 0.5, 0.75, 1)
                            ]
                            for v in (0, 0.3, 0.6, 1)
                        ],
                        mix(rgb(sails), (1, 1, 1), 0.1 * i),
                        B,
                        thick=0.02 * size,
                    )
            else:
                for h, w in ((high * 0.42, 2.1), (high * 0.82, 1.4)):
                    m.tube(
                        [s(-w, h + 0.1, at + 0.2), s(0, h + 0.06, at + 0.24), s(w, h + 0.1, at + 0.2)],
                        [0.1 * size, 0.17 * size, 0.1 * size],
                        rgb("f0e6cf"),
                        B,
                        sides=6,
                    )
            self.flag(s(0, high, at), yaw + 90, rgb("d6493f"), 0.8 * size)
        return s

    @staticmethod
    def deck(s, m):
        wood = rgb("b98f62")
        s.shape(
            m,
            [
                (-1.3, 1.12, -5.6),
                (1.3, 1.12, -5.6),
                (1.45, 1.05, 0),
                (1.1, 1.1, 3.4),
                (0, 1.2, 5.6),
                (-1.1, 1.1, 3.4),
                (-1.45, 1.05, 0),
                (0, 0.6, 0),
            ],
            [
                (0, 6, 2, 1),
                (6, 5, 3, 2),
                (5, 4, 3),
                (7, 1, 2),
                (7, 2, 3),
                (7, 3, 4),
                (7, 4, 5),
                (7, 5, 6),
                (7, 6, 0),
                (7, 0, 1),
            ],
            wood,
        )
        s.box(m, (0, 1.7, -4.6), (1.25, 0.62, 1.1), rgb("a8744c"))
        s.box(m, (0, 2.34, -4.6), (1.36, 0.06, 1.2), rgb("f0d9a0"))
        for a in (-0.6, 0, 0.6):
            s.box(m, (a, 1.75, -5.72), (0.17, 0.2, 0.03), LIT, glow=0.8)

    def ribs(self, x, z, yaw, size=1.0, colour="6f5a4a", sink=0.15, whole=0.35, tilt=(0, 14)):
        """What is left of a ship: its ribs, and some planks near the keel."""
        s = Spot(x, self.height(x, z) - sink * size, z, yaw, size)
        s.turned = qmul(s.turned, turn(tilt[0], 0, tilt[1]))
        m = self.things
        wood = rgb(colour)
        self.spots.append((x, z, 2.4 * size))
        shape = lambda k, a: (
            math.sin(a) * 1.7 * (1 - abs(k) ** 2.6 * 0.85),
            1.5 - 1.5 * math.cos(a) + 0.5 * k * k,
            k * 5.4,
        )
        for i in range(11):
            k = i / 5 - 1
            for side in (-1, 1):
                to = random.uniform(1.0, 1.75) * (1 if side > 0 else 0.9)
                c = near(wood, 0.14)
                m.tube(
                    [s(*shape(k, side * to * j / 5)) for j in range(6)],
                    [0.15 * size] * 5 + [0.08 * size],
                    lambda p: mix(mul(c, 0.6), mix(c, (0.8, 0.85, 0.8), 0.2), step(0, 2.5 * size, p[1] - s.at[1])),
                    B,
                    sides=5,
                )
        m.tube(
            [s(0, 0.1 + 0.5 * k * k, k * 5.5) for k in (-1, -0.5, 0, 0.5, 1)] + [s(0, 2.2, 6.4)],
            [0.2 * size] * 5 + [0.12 * size],
            wood,
            B,
            sides=6,
        )
        for a in (0.3, 0.55, 0.8, 1.05, 1.3):
            for side in (-1, 1):
                k = -1 + random.uniform(0, 0.3)
                while k < 0.9:
                    long = random.uniform(0.25, 0.6)
                    if random.random() < whole * (1.6 - a):
                        c = near(wood, 0.12)
                        m.sheet(
                            [
                                [s(*mul(shape(min(0.98, k + long * u), side * b), 1.01)) for u in (0, 0.5, 1)]
                                for b in (a - 0.11, a + 0.11)
                            ],
                            c,
                            B,
                            thick=0.04 * size,
                            smooth=False,
                        )
                    k += long
        return s

    def jetty(self, x, z, long, way=-1, wide=0.95, top=0.16, broken=0):
        """Planks on posts above the water, along x."""
        for i in range(int(long / 0.42)):
            if random.random() < broken:
                continue
            self.things.box(
                (x + way * i * 0.42, top + random.uniform(0, 0.02), z + random.uniform(-0.04, 0.04)),
                (0.185, 0.04, wide),
                near(WOOD, 0.1),
                B,
                turned=turn(random.uniform(-3, 3) * (broken > 0), random.uniform(-4, 4) * (broken > 0)),
            )
        for i in range(int(long / 2.1) + 1):
            for side in (-wide + 0.05, wide - 0.05):
                self.things.loft(
                    [ring((x + way * i * 2.1, h, z + side), 0.1) for h in (-1.8, top + 0.6 - random.random() * broken)],
                    [mul(WOOD, 0.5), mul(WOOD, 0.9)],
                    B,
                    sides=7,
                )

    # ---- stone
    def column(self, x, z, high, size=1.0, colour=rgb("a9b3b5"), broken=False, mesh=None):
        s = self.spot(x, z, random.uniform(0, 40), size, 0.1, 0.9)
        m = mesh or self.things
        top = high / size
        m.loft(
            [
                ring(s(0, h, 0), r * size)
                for h, r in (
                    (0, 0.82),
                    (0.35, 0.82),
                    (0.5, 0.6),
                    (0.6, 0.52),
                    (top * 0.5, 0.5),
                    (top - (0.5 if not broken else 0.05), 0.47),
                )
            ],
            [mul(colour, 0.7), colour, colour, mul(colour, 0.88), colour, colour],
            B,
            sides=10,
            smooth=False,
        )
        if broken:
            m.blob(
                s(0, top - 0.05, 0),
                (0.46 * size, 0.2 * size, 0.46 * size),
                near(colour),
                B,
                shape=lambda n: (n[0], n[1] * (1 + 0.9 * math.sin(n[0] * 5 + x)), n[2]),
                around=8,
                down=4,
                smooth=False,
            )
        else:
            m.loft(
                [ring(s(0, top + h, 0), r * size) for h, r in ((-0.5, 0.5), (-0.2, 0.74), (0, 0.78))],
                [mul(colour, 0.85), colour, colour],
                B,
                sides=10,
                smooth=False,
            )

    def arch(self, a, b, rise, thick=0.35, colour=rgb("a9b3b5"), mesh=None, upto=1.0, steps=10):
        """Pointed, from one place to another."""
        path = []
        for i in range(int(steps * upto) + 1):
            t = i / steps
            p = mix(a, b, t)
            path.append(add(p, (0, rise * (1 - abs(2 * t - 1) ** 1.8), 0)))
        side = unit(cross(sub(b, a), (0, 1, 0)))
        (mesh or self.things).tube(
            path,
            [thick] * len(path),
            lambda p: mix(mul(colour, 0.75), colour, step(a[1], a[1] + rise, p[1])),
            B,
            flat=0.8,
            side=side,
            sides=4,
            smooth=False,
        )

    def write(self, folder):
        self.settle()
        self.ground.tri.reverse()  # slabs lie on top: drawn first, they spare what is below them
        self.plants.uv = [
            (max(0, y - self.height(x, z)), 0) for x, y, z in self.plants.pos
        ]  # how far the wind moves them
        for m in self.meshes:
            m.pos, m.nor = [(-x, y, z) for x, y, z in m.pos], [(-x, y, z) for x, y, z in m.nor]
            m.tri = [(a, c, b) for a, b, c in m.tri]
        write(f"{folder}/{self.name}.glb", self.bones, [m for m in self.meshes if m.tri])
        return {m.name: len(m.tri) for m in self.meshes if m.tri}
