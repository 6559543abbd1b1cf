import type { Config } from 'tailwindcss'
import type { PluginAPI } from 'tailwindcss/types/config.js'

/** Every utility reads a token of src/ui/tokens.css; there is no other colour, size or shadow. */
const token = (name: string) => `var(--qu-${name})`
const family = (prefix: string, ...names: string[]) =>
  Object.fromEntries(names.map((name) => [name, token(prefix + name)]))
const tokens = (...names: string[]) => family('', ...names)

/** Both ends of the twelve gradients that tell the people of a call apart. */
const callTiles = Array.from({ length: 12 }, (_, index) => `call-tile-${index}`).flatMap((tile) => [
  `${tile}-from`,
  `${tile}-to`,
])

const text = (name: string, leading: string): [string, { lineHeight: string }] => [
  token(`type-${name}`),
  { lineHeight: token(`leading-${leading}`) },
]

type Spacing = { theme(path: 'spacing'): Record<string, string> }

/**
 * Whoever reads large letters needs the narrow screen for words: what lies around them, and the marks
 * beside them, stay as they are. Heights grow, for they hold text.
 */
const still = ({ theme }: Spacing) =>
  Object.fromEntries(
    Object.entries(theme('spacing')).map(([name, size]) => [
      name,
      size.endsWith('rem') ? `${Number.parseFloat(size) * 16}px` : size,
    ]),
  )

export default {
  content: ['./index.html', './src/**/*.{ts,tsx}'],
  // A finger leaves the place of its last touch "hovered".
  future: { hoverOnlyWhenSupported: true },
  theme: {
    screens: { small: '640px', medium: '768px', wide: '1024px' },
    colors: {
      transparent: 'transparent',
      current: 'currentColor',
      ...tokens('brand', 'brand-hover', 'cream'),
      ...tokens('page', 'card', 'cream-warm', 'mat', 'hairline', 'input-border', 'scrim'),
      ...tokens('heading', 'text', 'text-secondary', 'text-muted', 'text-faint', 'on-dark'),
      ...tokens('teal', 'teal-bright', 'cta', 'cta-hover'),
      ...tokens('honey', 'honey-wash', 'honey-tint', 'honey-border', 'honey-deep'),
      ...tokens('sage', 'sage-tint', 'sage-border', 'sage-text'),
      ...tokens('info-tint', 'info-border', 'info-text'),
      ...tokens('warning-tint', 'warning-border', 'warning-text'),
      ...tokens('error', 'error-hover', 'error-tint', 'error-border', 'error-text'),
      ...tokens('success', 'success-tint', 'success-text'),
      ...tokens('own', 'own-well', 'own-muted', 'own-seen', 'own-delivered', 'own-error'),
      ...tokens('live-page', 'live-panel', 'live-text', 'live-sub', 'live-micro', 'live-pill'),
      ...tokens('live-pill-hover', 'live-hairline', 'live-danger-text', 'live-danger-tint'),
      ...tokens('live-speaking', 'live-action'),
      ...tokens('live-name-sage', 'live-name-honey', 'live-name-info'),
      ...tokens('call-voice', 'call-video', 'call-glass', 'call-speaking', ...callTiles),
      ...tokens('step-not-yet', 'qr-light', 'qr-dark'),
      // Names of the toolkit, for what looks different on the dark stage.
      primary: 'var(--primary)',
      accent: 'var(--accent)',
    },
    fontFamily: { sans: token('font'), mono: token('font-mono') },
    fontSize: {
      micro: text('micro', 'snug'),
      caption: text('caption', 'snug'),
      small: text('small', 'snug'),
      body: text('body', 'body'),
      lead: text('lead', 'tight'),
      display: text('display', 'tight'),
      title: text('title', 'tight'),
      hero: text('hero', 'tight'),
    },
    lineHeight: family('leading-', 'tight', 'snug', 'body'),
    borderRadius: {
      none: '0',
      ...family('radius-', 'tail', 'sm', 'field', 'card', 'bubble', 'sheet', 'pill'),
    },
    boxShadow: { none: 'none', ...family('shadow-', 'card', 'float', 'sheet') },
    transitionDuration: { fast: token('fast'), base: token('base'), slow: token('slow') },
    transitionTimingFunction: { DEFAULT: token('ease') },
    zIndex: {
      0: '0',
      ...family('z-', 'bar', 'float', 'overlay', 'toaster', 'toast', 'lock', 'splash'),
    },
    extend: {
      spacing: {
        gutter: token('gutter'),
        tap: token('tap'),
        'safe-top': token('safe-top'),
        'safe-bottom': token('safe-bottom'),
      },
      padding: still,
      margin: still,
      gap: still,
      space: still,
      inset: still,
      translate: still,
      size: still,
      width: still,
      minWidth: still,
      height: { screen: token('viewport-h'), tap: '2.75rem' },
      minHeight: (tools: Spacing) => ({ ...still(tools), screen: token('viewport-h') }),
      maxHeight: { screen: token('viewport-h') },
    },
  },
  plugins: [
    ({ addVariant }: PluginAPI) => {
      // A phone on its side.
      addVariant('sideways', '@media (orientation: landscape) and (max-height: 560px)')
      // Little height for the size of the text. Of a keyboard that covers the page, a panel tells by itself.
      addVariant('low', ['@media (max-height: 32rem)', '[data-over-keyboard] &'])
    },
  ],
} satisfies Config
