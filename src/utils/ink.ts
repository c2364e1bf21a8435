/** How light a colour is, from 0 to 1; nothing when that can't be told, or when what lies below shows through. */
function lightness(color = '') {
  const hex = /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.exec(color)?.[1]
  const [red = 0, green = 0, blue = 0, alpha = 1] = hex
    ? (hex.length < 6 ? hex.replace(/./g, '$&$&') : hex).match(/../g)!.map((part, place) => parseInt(part, 16) / (place < 3 ? 1 : 255))
    : (/^rgba?\((.+)\)$/.exec(color)?.[1] ?? '0 0 0 0').split(/[ ,/]+/).map(Number)
  return alpha < 0.5 ? undefined : [red, green, blue].reduce((sum, part, place) => sum + [0.2126, 0.7152, 0.0722][place]! * (part / 255) ** 2.2, 0)
}

/** The ground, of the accent and its tint, that words in a colour of their own can be read on. */
export const groundFor = (ink: string) => ((lightness(ink) ?? 0) > 0.4 ? 'var(--primary-color, #2F6DB5)' : 'var(--primary-color-light, #E9F1F8)')

export const INK = '#26323F'
/** With how light they are. White is for strong colours, black for those in the middle. */
const INKS: [string, number][] = [[INK, 0.03], ['#FFFFFF', 1], ['#000000', 0]]
/** The app's own colours can be read on grounds as pale as this. */
const PALE = 0.85
/** On these a white field can't be seen. */
const WHITE = 0.94
/** Pictures are chosen for them, too. */
export const OWN = { '--ink': 'initial', '--line': 'initial', '--well': 'initial' }

/** What makes the texts on these grounds readable, unless they have a colour of their own. Nothing when there are none, or what lies below shows through. */
export function inkOn(...grounds: (string | undefined)[]): Record<string, string> {
  const light = grounds.flatMap(color => lightness(color) ?? [])
  if (!light.length) return {}
  if (Math.min(...light) > PALE) return { ...OWN, '--well': Math.min(...light) > WHITE ? '#F6F6F6' : 'initial' }
  const contrast = ([, own]: [string, number]) => Math.min(...light.map(ground => (Math.max(ground, own) + 0.05) / (Math.min(ground, own) + 0.05)))
  const [ink] = INKS.find(candidate => contrast(candidate) >= 4.5) ?? [...INKS].sort((one, other) => contrast(other) - contrast(one))[0]!
  return { ...OWN, '--ink': ink, '--line': ink === '#FFFFFF' ? 'rgba(255,255,255,.25)' : 'rgba(0,0,0,.1)', '--on-card': INK }
}
