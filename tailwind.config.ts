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
      height: { screen: token('viewport-h') },
      minHeight: { screen: token('viewport-h') },
      maxHeight: { screen: token('viewport-h') },
    },
  },
  plugins: [
    // A phone on its side.
    ({ addVariant }: PluginAPI) =>
      addVariant('sideways', '@media (orientation: landscape) and (max-height: 560px)'),
  ],
} satisfies Config
