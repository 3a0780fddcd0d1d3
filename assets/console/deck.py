"""Steel that fills the window beside and below the layout, and gaps in some layouts."""
from functools import partial

from tracing import DECK, traced

PICTURES = {
    "Window_Side": partial(traced, "Side_(256,912)", 256, 912, files=DECK),
    "Window_Foot": partial(traced, "Foot_(1280,320)", 1280, 320, files=DECK),
    "Battle_Lintel": partial(traced, "Lintel_(1024,35)", 1024, 35, files=DECK),
}
