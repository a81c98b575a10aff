"""What the models of this folder are made with: rings of points that become skins, painted with soft strips of colour."""

import math
import os
from contextlib import contextmanager

import bmesh
import bpy
from mathutils import Quaternion, Vector

# Each colour is a strip of the models' one texture, from its dark end to its light one.
COLORS = {
    "coat": ("#241a4c", "#4b4093"),
    "trim": ("#c9783f", "#ffd88a"),
    "cream": ("#c3a6cc", "#fff1dc"),
    "red": ("#8e2f52", "#ee7272"),
    "skin": ("#d97a74", "#ffcfa8"),
    "boot": ("#35203f", "#8a4c58"),
    "nose": ("#c9606a", "#f9a58e"),
    "dark": ("#1a1638", "#2b2350"),
    "white": ("#e9dcff", "#fffaf0"),
    "plank": ("#5f4238", "#cfa078"),
    "plank2": ("#573d38", "#be9070"),
    "beam": ("#41302f", "#8a6650"),
    "stone": ("#484b62", "#a3a7ba"),
    "stone2": ("#505369", "#b4b6c4"),
    "iron": ("#20223e", "#5c6488"),
    "rope": ("#8a6a52", "#e8c89c"),
}
STRIP, LONG = 4, 64  # pixels
EDGE = 8  # of them at both ends, which are the same: from afar, a strip's ends mix with what is beyond


class Shape:
    """A mesh in the making. Points know their bones, and how light they are from 0 to 1."""

    def __init__(self):
        self.points, self.bones, self.lights, self.faces = [], [], [], []
        self.changes = {}  # of blend shapes: a name, then new places by point

    def point(self, place, light=0.5, bones=None):
        self.points.append(Vector(place))
        self.lights.append(light)
        self.bones.append(dict(bones or {}))
        return len(self.points) - 1

    def face(self, points, color):
        self.faces.append((list(points), color))

    def skin(self, rings, color, ends=(True, True)):
        """Joins rings of as many points each, and closes the ends that are seen. `color` is a name, or tells one by ring
        and place in it."""
        pick = color if callable(color) else lambda ring, place: color
        count = len(rings[0])
        for row, (low, high) in enumerate(zip(rings, rings[1:])):
            for i in range(count):
                self.face((low[i], low[(i + 1) % count], high[(i + 1) % count], high[i]), pick(row, i))
        if ends[0]:
            self.face(rings[0], pick(0, 0))
        if ends[1]:
            self.face(rings[-1], pick(len(rings) - 2, 0))

    def tube(self, stations, color, count=8, ends=(False, True)):
        """Along a way. Each station has a place, half of its width and depth, its light, and its bones."""
        places = [Vector(station[0]) for station in stations]
        rings = []
        for i, (place, size, light, bones) in enumerate(stations):
            along = places[min(i + 1, len(places) - 1)] - places[max(i - 1, 0)]
            turn = Vector((0, 0, 1)).rotation_difference(along)
            rings.append(self.ring(place, size, light, bones, count, turn))
        self.skin(rings, color, ends)

    def ring(self, middle, size, light=0.5, bones=None, count=8, turn=None):
        """An ellipse across the z axis, which `turn` can lay otherwise."""
        points = []
        for i in range(count):
            angle = (i + 0.5) * math.tau / count
            place = Vector((math.sin(angle) * size[0], -math.cos(angle) * size[1], 0))
            points.append(self.point(Vector(middle) + (turn @ place if turn else place), light, bones))
        return points

    def box(self, middle, size, color, turn=None, lights=(0.25, 0.8), taper=(1, 1)):
        """`lights` are its lower and its upper end's, and `taper` says how much narrower the upper one is."""
        turn = turn or Quaternion()
        rings = []
        for z, light, (wide, deep) in ((-0.5, lights[0], (1, 1)), (0.5, lights[1], taper)):
            rings.append(
                [
                    self.point(
                        Vector(middle) + turn @ Vector((x * size[0] * wide, y * size[1] * deep, z * size[2])), light
                    )
                    for x, y in ((-0.5, -0.5), (0.5, -0.5), (0.5, 0.5), (-0.5, 0.5))
                ]
            )
        self.skin(rings, color)

    def mirror(self, first, rename):
        """Adds all from that count of points and faces on once more, on the other side of x = 0."""
        points, faces = first
        count = len(self.points)
        for i in range(points, count):
            place = self.points[i]
            self.point(
                (-place.x, place.y, place.z),
                self.lights[i],
                {rename(bone): weight for bone, weight in self.bones[i].items()},
            )
        for change in self.changes.values():
            for i, place in list(change.items()):
                if points <= i < count:
                    change[i - points + count] = Vector((-place.x, place.y, place.z))
        for corners, color in self.faces[faces:]:
            self.face([i - points + count for i in reversed(corners)], color)

    def mark(self):
        return len(self.points), len(self.faces)

    def change(self, name, point, place):
        self.changes.setdefault(name, {})[point] = Vector(place)

    def build(self, name, materials, smooth=55, looks=None):
        """`materials` by colour; None is for all others. The first of the looks that their palette has is the usual one."""
        looks = looks or (COLORS,)  # the chart has its own
        mesh = bpy.data.meshes.new(name)
        mesh.from_pydata(self.points, [], [corners for corners, _ in self.faces])
        outward = bmesh.new()
        outward.from_mesh(mesh)
        bmesh.ops.recalc_face_normals(outward, faces=outward.faces)
        outward.to_mesh(mesh)
        slots = list(dict.fromkeys(materials.values()))
        for material in slots:
            mesh.materials.append(material)
        strips = {color: (i + 0.5) / len(looks[0]) for i, color in enumerate(looks[0])}
        layer = mesh.uv_layers.new(name="UVMap")
        for polygon, (_, color) in zip(mesh.polygons, self.faces):
            polygon.use_smooth = True
            polygon.material_index = slots.index(materials.get(color, materials[None]))
            for loop in polygon.loop_indices:
                light = min(max(self.lights[mesh.loops[loop].vertex_index], 0), 1) * (1 - 2 * EDGE / LONG) + EDGE / LONG
                layer.data[loop].uv = (strips.get(color, 0), light / len(looks))
        mesh.use_auto_smooth = True
        mesh.auto_smooth_angle = math.radians(smooth)
        mesh.validate()
        thing = bpy.data.objects.new(name, mesh)
        bpy.context.collection.objects.link(thing)
        for bone in sorted({bone for bones in self.bones for bone in bones}):
            group = thing.vertex_groups.new(name=bone)
            for i, bones in enumerate(self.bones):
                if bones.get(bone, 0) > 0:
                    group.add([i], bones[bone] / sum(bones.values()), "REPLACE")
        if self.changes:
            thing.shape_key_add(name="Basis")
            for shape, places in self.changes.items():
                key = thing.shape_key_add(name=shape)
                for i, place in places.items():
                    key.data[i].co = place
        return thing


def from_hex(text):
    return [int(text[i : i + 2], 16) / 255 for i in (1, 3, 5)]


def palette(looks=None):
    """The texture, as a material that shows it. It has the looks one above the other. What has no colours isn't seen."""
    looks = looks or (COLORS,)
    picture = bpy.data.images.new("Palette", STRIP * len(looks[0]), LONG * len(looks), alpha=True)
    pixels = []
    for look in looks:
        for row in range(LONG):
            for colors in look.values():
                part = min(max((row + 0.5 - EDGE) / (LONG - 2 * EDGE), 0), 1)
                ends = [from_hex(text) for text in colors or ("#000000", "#000000")]
                color = [a + (b - a) * part for a, b in zip(*ends)]
                pixels += (color + [1 if colors else 0]) * STRIP
    picture.pixels = pixels
    picture.pack()
    material = bpy.data.materials.new("Palette")
    material.use_nodes = True
    shader = material.node_tree.nodes["Principled BSDF"]
    shader.inputs["Roughness"].default_value = 1
    shader.inputs["Specular"].default_value = 0
    texture = material.node_tree.nodes.new("ShaderNodeTexImage")
    texture.image = picture
    texture.extension = "EXTEND"
    material.node_tree.links.new(texture.outputs["Color"], shader.inputs["Base Color"])
    material.use_backface_culling = True
    if any(None in look.values() for look in looks):
        material.blend_method, material.alpha_threshold = "CLIP", 0.9  # what mixes with others isn't seen either
        material.node_tree.links.new(texture.outputs["Alpha"], shader.inputs["Alpha"])
    return material


def glowing(name, color):
    """A material that shines by itself."""
    material = bpy.data.materials.new(name)
    material.use_nodes = True
    material.use_backface_culling = True
    linear = [value**2.2 for value in from_hex(color)] + [1]
    shader = material.node_tree.nodes["Principled BSDF"]
    shader.inputs["Base Color"].default_value = (0, 0, 0, 1)
    shader.inputs["Emission"].default_value = linear
    return material


@contextmanager
def rigged(mesh, name):
    """Hangs the mesh on an armature, its parent from then on, whose bones are added meanwhile."""
    bpy.ops.object.armature_add()
    rig = bpy.context.object
    rig.name = rig.data.name = name
    bpy.ops.object.mode_set(mode="EDIT")
    bones = rig.data.edit_bones
    bones.remove(bones[0])
    yield bones
    bpy.ops.object.mode_set(mode="OBJECT")
    mesh.parent = rig
    mesh.modifiers.new("Bones", "ARMATURE").object = rig


def clear():
    bpy.ops.wm.read_factory_settings(use_empty=True)


def export(name):
    """To where the game has its models."""
    folder = os.path.dirname(os.path.abspath(__file__))
    file = os.path.join(folder, "../../Assets/GameResources/Models", name + ".glb")
    os.makedirs(os.path.dirname(file), exist_ok=True)
    bpy.ops.export_scene.gltf(
        filepath=os.path.normpath(file), export_morph_normal=False, export_optimize_animation_size=True
    )
    triangles = sum(len(polygon.vertices) - 2 for mesh in bpy.data.meshes for polygon in mesh.polygons)
    print(f"{name}: {triangles} triangles, {os.path.getsize(file)} bytes")
