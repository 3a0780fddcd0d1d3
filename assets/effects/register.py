"""The register of all pictures that are painted here."""

PICTURES = {}


class Picture:
    """One sheet: `draw(canvas, t, frame)` paints a frame, t from 0 to just below 1."""

    def __init__(self, name, width, height, frames, draw, anchor=None, last_empty=False, fine=3):
        self.name, self.width, self.height, self.frames, self.draw = name, width, height, frames, draw
        self.x, self.y = anchor or (width / 2, height / 2)
        self.last_empty, self.fine = last_empty, fine

    def file(self):
        return self.name + (".%d.png" % self.frames if self.frames > 1 else ".png")


def picture(name, width, height, frames=1, anchor=None, fine=3, last_empty=False):
    """Registers a picture that stands or loops."""
    def register(draw):
        PICTURES[name] = Picture(name, width, height, frames, draw, anchor, last_empty, fine)
        return draw
    return register


def once(name, width, height, frames, anchor=None):
    """Registers a picture that plays once: its last frame is never seen and stays empty."""
    return picture(name, width, height, frames, anchor, last_empty=True)
