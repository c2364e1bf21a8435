import { defineConfig, presetWind3, symbols, type CSSObject, type Rule } from 'unocss'
import { iconFont, iconRule } from './scripts/build/icons'

// xs in a group, sm between parts, md between cards, lg gutter and card padding, xl sheet padding
const spacing = { xs: '8rpx', sm: '16rpx', md: '20rpx', lg: '24rpx', xl: '32rpx' }

const forOldEngines = process.env.UNI_PLATFORM !== 'app-harmony'
/** Web views before Chrome 84 and iOS 14.5, which know no gap between flex items. They can't be asked about it: "inset" came with it on iOS and soon after it in Chrome, "revert" with it in Chrome. */
const WITHOUT_GAP = '@supports (not (inset:0)) and ((not (color:revert)) or (-webkit-touch-callout:none))'

/** The space between the items of a row, a column or a grid; where a flex box can't have it, they keep apart by margins. */
const gap: Rule<{ spacing?: Record<string, string> }> = [/^gap-(?:([xy])-)?(\w+)$/, ([, axis, size = ''], { theme }) => {
  const space = theme.spacing?.[size] ?? (/^\d+(rpx|px)$|^0$/.test(size) ? size : undefined)
  if (!space) return
  const between: CSSObject = { [axis ? `${axis === 'x' ? 'column' : 'row'}-gap` : 'gap']: space }
  const apart = (items: string, margins: CSSObject): CSSObject => ({
    [symbols.parent]: WITHOUT_GAP, [symbols.selector]: (box: string) => box + items, ...margins,
  })
  // A small button reaches out of its place by a margin of its own.
  const near = `calc(${space} - ${spacing.xs})`
  // What stands out of the flow neither keeps apart nor is kept apart from.
  const flowing = ':not(.absolute):not(.fixed)'
  const later = `>${flowing}~${flowing}`
  const ends = (side: string, size: string) => ({ ...(axis !== 'y' && { [`${side}-right`]: size }), ...(axis !== 'x' && { [`${side}-bottom`]: size }) })
  return !forOldEngines ? between : [
    between,
    ...(axis === 'y' ? [] : [[':not(.ml-auto)', space], ['.-m-xs', near]].map(([item, size]) => apart(`:not(.flex-col):not(.flex-wrap):not(.grid):not(.cards)${later}${item}`, { 'margin-left': size }))),
    ...(axis === 'x' ? [] : ['.flex-col', '.cards'].map(column => apart(`${column}${later}:not(.mt-auto)`, { 'margin-top': space }))),
    // Of an icon and a bare text only the icon can keep its distance.
    apart(':not(.flex-col)>[class*=i-ri-]:not([class*=-arrow-]):only-child', { 'margin-right': space }),
    apart('.flex-wrap>*', ends('margin', space)),
    apart('.flex-wrap>.-m-xs', ends('margin', near)),
    // One that is as wide as its frame would grow beyond it.
    apart('.flex-wrap:not(.card):not(.absolute)', ends('margin', `-${space}`)),
    // In another one its own items end with the space already.
    apart('.flex.flex-wrap>.flex.flex-wrap', ends('margin', '0')),
    // A card would grow over what stands beside it.
    apart('.flex-wrap.card', ends('padding', `calc(${spacing.lg} - ${space})`)),
  ]
}]

type Colors = { colors?: Record<string, string | Record<string, string>> }
function colorOf({ colors }: Colors, name: string) {
  const [group = '', shade = 'DEFAULT'] = name.split('-')
  const color = colors?.[group]
  return typeof color === 'object' ? color[shade] : color
}
/** On a ground of a designer's choice, texts take the ink that can be read there (`inkOn` in src/utils/ink.ts). */
const text: Rule<Colors> = [/^text-(ink(?:-\d)?|primary|danger|success|notice-ink|off|white)$/, ([, name = ''], { theme }) =>
  ({ color: /off|white/.test(name) ? colorOf(theme, name) : `var(--ink, ${colorOf(theme, name)})` })]
/** The app's own pale grounds have its own colours on them, also there. Elsewhere `--on-card` is unknown, and the colour that of what stands around. */
const ground: Rule<Colors> = [/^bg-(card|ground|white|well|sand|notice|(?:primary|danger)-light)$/, ([, name = ''], { theme, rawSelector }) => ({
  'background-color': colorOf(theme, name),
  // With "!" it would take the element's own text colour away.
  ...(!rawSelector.includes('!') && { color: 'var(--on-card)' }),
  '--ink': 'initial',
  '--line': 'initial',
})]

// The look of the app in one place. Lengths are rpx: 750 to the screen's width.
export default defineConfig({
  presets: [presetWind3({ preflight: 'on-demand' })],
  rules: [iconRule, gap, ground, text],

  theme: {
    colors: {
      primary: { DEFAULT: 'var(--primary-color, #2F6DB5)', light: 'var(--primary-color-light, #E9F1F8)' },
      ink: { DEFAULT: '#26323F', 2: '#56616D', 3: '#636E79' },
      off: '#B4BCC4',
      ground: '#F6F6F6',
      card: '#FFFFFF',
      // A search field, which has to be seen on a white ground, too.
      well: 'var(--well, #FFFFFF)',
      line: 'var(--line, #EEF0F2)',
      edge: '#CBD2D9',
      danger: { DEFAULT: '#C4382B', light: '#FCEEEC' },
      success: '#297A4F',
      notice: { DEFAULT: '#FBF3E2', ink: '#876114' },
      sand: '#F4E6CB',
      mask: 'rgba(38,50,63,.5)',
    },
    fontSize: {
      tag: ['22rpx', '30rpx'],
      note: ['24rpx', '36rpx'],
      body: ['28rpx', '42rpx'],
      title: ['32rpx', '44rpx'],
      name: ['36rpx', '48rpx'],
    },
    spacing,
    height: { screen: 'var(--screen-height)' },
    minHeight: { screen: 'var(--screen-height)' },
    borderRadius: { tag: '8rpx', picture: '16rpx', card: '24rpx', sheet: '32rpx', full: '999rpx' },
  },

  preflights: [iconFont],

  // Buttons, bars, sheets and form rows are components: src/components.
  shortcuts: {
    // Page
    'page-ground': 'min-h-full bg-ground text-ink text-body',
    'safe-bottom': 'pb-[var(--bottom-inset)]',
    // What brings a ground of its own reaches below the home line, where a page keeps room.
    'ground-to-end': 'safe-bottom -mb-[var(--bottom-inset)]',

    // Parts of a page
    card: 'bg-card rounded-card p-lg',
    'card-title': 'text-title font-600 text-ink',
    cards: 'flex flex-col gap-md px-lg',
    row: 'min-h-84rpx flex items-center justify-between gap-sm',
    'row-line': 'border-b-1px border-b-solid border-line',
    tag: 'inline-flex items-center box-border max-w-full h-36rpx px-xs rounded-tag bg-primary-light text-primary text-tag whitespace-nowrap',
    badge: 'min-w-36rpx h-36rpx px-6rpx rounded-full bg-primary text-white text-tag leading-32rpx text-center border-2rpx border-solid border-card',
    chip: 'inline-flex items-center justify-center min-h-80rpx px-lg rounded-picture bg-ground text-ink border-1.5px border-solid border-transparent',
    'chip-on': 'bg-primary-light! text-primary! border-primary! font-600',
    'chip-off': 'text-off!',
    // A field that takes text outside of a form's rows.
    field: 'h-88rpx px-lg rounded-picture bg-ground text-body',
    picture: 'block rounded-picture bg-ground',
    // At the right edge of a picture, leading on.
    'side-tab': 'absolute right-0 h-80rpx pl-md pr-lg flex items-center rounded-l-full bg-white/90 text-note',
    touch: 'min-w-80rpx min-h-80rpx inline-flex items-center justify-center',
  },

  content: {
    pipeline: { include: [/\.(vue|ts)($|\?)/], exclude: [/node_modules/, /\/demo\//, /\/test\//] },
  },
})
