"""Registers the pictures that `render` paints. The decorators `picture` and `once` add a drawing function to PICTURES."""

PICTURES = {}


class Picture:
    """A picture with its frames. draw(canvas, t, frame) paints one frame; t is the time from 0 to just below 1."""

    def __init__(self, name, width, height, frames, draw, anchor=None, last_empty=False, supersampling=3):
        self.name, self.width, self.height, self.frames, self.draw = name, width, height, frames, draw
        self.x, self.y = anchor or (width / 2, height / 2)
        self.last_empty, self.supersampling = last_empty, supersampling

    def file(self):
        return self.name + (".%d.png" % self.frames if self.frames > 1 else ".png")


def picture(name, width, height, frames=1, anchor=None, supersampling=3, last_empty=False):
    """Registers a still or looping picture. `anchor` is the point (0, 0) of its canvas; the default is the centre."""
    def register(draw):
        PICTURES[name] = Picture(name, width, height, frames, draw, anchor, last_empty, supersampling)
        return draw
    return register


def once(name, width, height, frames, anchor=None):
    """Registers a picture that plays once. Its last frame is never shown and stays empty."""
    return picture(name, width, height, frames, anchor, last_empty=True)
