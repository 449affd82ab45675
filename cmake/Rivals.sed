# Turns the drawing of a figure into that of an opponent's: the line around it, what it wears and its iron have other
# colours. They differ from the player's in brightness and from yellow to blue too, for those who can't tell red from
# green.
s/flood-color="#38211a"/flood-color="#6a1aa8"/
s/slope="6"/slope="9"/
/<linearGradient id="\(cloth\|hood\|scarf\|red\|cap\|rag\|deep\|hide\|moss\|green\|fur\|slab\|dark\|leaves\)"/s|>.*|><stop offset="0" stop-color="#b45cf0"/><stop offset="1" stop-color="#5a1f9a"/></linearGradient>|
/<linearGradient id="\(plume\|crest\)"/s|>.*|><stop offset="0" stop-color="#e08cff"/><stop offset="1" stop-color="#8a35c8"/></linearGradient>|
/<linearGradient id="\(dark_\)\?iron"/s|>.*|><stop offset="0" stop-color="#a9a3c4"/><stop offset="0.5" stop-color="#5d5775"/><stop offset="1" stop-color="#35304a"/></linearGradient>|
