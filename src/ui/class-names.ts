/*
 * Joins class lists and drops an earlier Tailwind utility when a later one sets the same thing.
 * clsx flattens the values into one string, then the merge sorts each class into a group by its
 * name and reads from the last class back, leaving out those whose group is already taken or
 * overruled. Exact words are matched before the value checks, and checks on one prefix run in the
 * order of the table, so narrow groups stand above those that take anything. A class that fits no
 * group is kept, so a new utility needs an entry here to be merged.
 */
import { type ClassValue, clsx } from 'clsx'
import { createTailwindMerge } from 'tailwind-merge'

/**
 * Takes whatever value is left, so its group has to come after its narrower neighbours. A new font
 * size that is not listed under "font-size" would count as a text colour: "text-huge" would push
 * out an earlier "text-error-text" and leave an earlier "text-small".
 */
const any = () => true
/**
 * A digit, or a bracket that opens with a digit or a point: "border-2" and "border-[1.5px]" are
 * widths, while "border-error" falls through to the colour, so both kinds can stand together.
 */
const isWidth = (value: string) => /^(\d|\[[\d.])/.test(value)
/**
 * Needs a letter after the number, or the "length:" hint: "text-[14px]" is a size, "text-[#333]" a
 * colour.
 */
const isLength = (value: string) => /^\[(length:|[\d.]+[a-z])/.test(value)
/**
 * The repeated part lets through longer names, such as "[repeating-linear-gradient(…)]" beside
 * "[linear-gradient(…)]".
 */
const isImage = (value: string) => /^\[\w+(-\w+)*-gradient/.test(value)

/** Each of these sets one thing, whatever stands behind its name. */
const NAMES =
  `p px py ps pe pt pr pb pl m mx my ms me mt mr mb ml scroll-m scroll-mx scroll-my scroll-ms
  scroll-me scroll-mt scroll-mr scroll-mb scroll-ml w h size min-w min-h max-w max-h gap gap-x gap-y space-x
  space-y inset inset-x inset-y start end top right bottom left z order basis grow shrink col-span row-span
  grid-cols grid-rows grid-flow auto-cols auto-rows items justify justify-items justify-self self
  place-content place-items place-self rounded rounded-s rounded-e rounded-t rounded-r rounded-b rounded-l
  rounded-ss rounded-se rounded-ee rounded-es rounded-tl rounded-tr rounded-br rounded-bl overflow overflow-x
  overflow-y overscroll overscroll-x overscroll-y leading tracking underline-offset line-clamp list align
  whitespace object aspect opacity shadow blur backdrop-blur fill accent from via to transition duration
  delay ease animate scale scale-x scale-y rotate translate-x translate-y origin will-change cursor select
  resize touch pointer-events appearance columns break-inside forced-color-adjust divide-x divide-y
  ring-offset outline-offset space-x-reverse`.split(/\s+/)

/**
 * The empty entry stands for the whole border and has to stay first: insideSides cuts off the
 * first entry and lists the rest as its parts.
 */
const SIDES = ['', '-x', '-y', '-s', '-e', '-t', '-r', '-b', '-l']
/**
 * From "border-width" with "-r" and "-l" come "border-width-r" and "border-width-l".
 */
const sidesOf = (name: string, ...sides: string[]) => sides.map((side) => name + side)

/** Where the smaller of two goes once the larger one follows: "px-2" after "p-4" stays, before it not. */
const insideSides = (name: string) => ({
  [name]: sidesOf(name, ...SIDES.slice(1)),
  [`${name}-x`]: sidesOf(name, '-r', '-l'),
  [`${name}-y`]: sidesOf(name, '-t', '-b'),
})
/**
 * The same for names that take the side without a hyphen. "px" overrules "pr" and "pl", so "pr-1
 * px-2" becomes "px-2", while "px-2 pr-1" keeps both.
 */
const spacing = (name: string) => ({
  [name]: ['x', 'y', 's', 'e', 't', 'r', 'b', 'l'].map((side) => name + side),
  [`${name}x`]: [`${name}r`, `${name}l`],
  [`${name}y`]: [`${name}t`, `${name}b`],
})

/**
 * The utilities of tailwind.config.ts, by what they set. The table that comes with the merge knows all that
 * there are, and would be a tenth of the time and of the size that the sign-in page has.
 */
const merge = createTailwindMerge(() => ({
  cacheSize: 500,
  separator: ':',
  theme: {},
  classGroups: {
    ...Object.fromEntries(NAMES.map((name) => [name, [{ [name]: ['', any] }]])),
    ...Object.fromEntries(
      SIDES.flatMap((side) => [
        [`border-width${side}`, [{ [`border${side}`]: ['', isWidth] }]],
        [`border-color${side}`, [{ [`border${side}`]: [any] }]],
      ]),
    ),
    display:
      'block inline-block inline flex inline-flex grid inline-grid table flow-root contents hidden'.split(
        ' ',
      ),
    position: ['static', 'fixed', 'absolute', 'relative', 'sticky'],
    visibility: ['visible', 'invisible', 'collapse'],
    isolation: ['isolate'],
    screenReaders: ['sr-only', 'not-sr-only'],
    transform: ['transform', 'transform-none'],
    'flex-direction': [{ flex: ['row', 'row-reverse', 'col', 'col-reverse'] }],
    'flex-wrap': [{ flex: ['wrap', 'nowrap'] }],
    flex: [{ flex: [any] }],
    'align-content': [{ content: ['center', 'start', 'end', 'between'] }],
    content: [{ content: [any] }],
    'text-align': [{ text: ['left', 'center', 'right', 'start', 'end'] }],
    'font-size': [
      { text: ['micro', 'caption', 'small', 'body', 'lead', 'display', 'title', 'hero', isLength] },
    ],
    'text-color': [{ text: [any] }],
    'text-overflow': ['truncate'],
    'text-decoration': ['underline', 'overline', 'line-through', 'no-underline'],
    'text-transform': ['uppercase', 'lowercase', 'capitalize', 'normal-case'],
    'decoration-thickness': [{ decoration: [isWidth] }],
    'decoration-color': [{ decoration: [any] }],
    'font-weight': [{ font: ['normal', 'medium', 'semibold', 'bold'] }],
    'font-family': [{ font: ['sans', 'mono'] }],
    'font-style': ['italic', 'not-italic'],
    'number-spacing': ['tabular-nums', 'proportional-nums'],
    'word-break': ['break-normal', 'break-words', 'break-all'],
    'bg-repeat': [{ bg: ['repeat', 'no-repeat'] }],
    'bg-position': [{ bg: ['center', 'top', 'right', 'bottom', 'left'] }],
    'bg-size': [{ bg: ['auto', 'cover', 'contain', isLength] }],
    'bg-image': [{ bg: ['none', { 'gradient-to': [any] }, isImage] }],
    'bg-color': [{ bg: [any] }],
    'border-style': [{ border: ['solid', 'dashed', 'dotted', 'none'] }],
    'divide-color': [{ divide: [any] }],
    'ring-width': [{ ring: ['', isWidth] }],
    'ring-inset': ['ring-inset'],
    'ring-color': [{ ring: [any] }],
    'outline-style': [{ outline: ['', 'none', 'dashed'] }],
    'outline-width': [{ outline: [isWidth] }],
    'outline-color': [{ outline: [any] }],
    'stroke-width': [{ stroke: [isWidth] }],
    'stroke-color': [{ stroke: [any] }],
  },
  conflictingClassGroups: {
    ...spacing('p'),
    ...spacing('m'),
    ...spacing('scroll-m'),
    ...insideSides('border-width'),
    ...insideSides('border-color'),
    inset: ['inset-x', 'inset-y', 'start', 'end', 'top', 'right', 'bottom', 'left'],
    'inset-x': ['right', 'left'],
    'inset-y': ['top', 'bottom'],
    gap: ['gap-x', 'gap-y'],
    size: ['w', 'h'],
    flex: ['basis', 'grow', 'shrink'],
    overflow: ['overflow-x', 'overflow-y'],
    overscroll: ['overscroll-x', 'overscroll-y'],
    'font-size': ['leading'],
    'line-clamp': ['display', 'overflow'],
    rounded: NAMES.filter((name) => name.startsWith('rounded-')),
    'rounded-s': ['rounded-ss', 'rounded-es'],
    'rounded-e': ['rounded-se', 'rounded-ee'],
    'rounded-t': ['rounded-tl', 'rounded-tr'],
    'rounded-r': ['rounded-tr', 'rounded-br'],
    'rounded-b': ['rounded-br', 'rounded-bl'],
    'rounded-l': ['rounded-tl', 'rounded-bl'],
  },
  conflictingClassGroupModifiers: { 'font-size': ['leading'] },
}))

/** One class list; of two utilities that set the same property, the later one stays. */
export function mergeClassNames(...values: ClassValue[]): string {
  // The order of the values decides, so a component passes its own classes first and the given
  // ones last. Utilities compete only under the same variants: "hover:bg-cta" leaves "bg-error"
  // standing.
  return merge(clsx(values))
}
