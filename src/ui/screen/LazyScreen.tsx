import {
  type ComponentType,
  createElement,
  type Ref,
  useEffect,
  useRef,
  useState,
  useSyncExternalStore,
} from 'react'
import { useTranslation } from 'react-i18next'
import { reloadForMissingPart } from '#core/page/build-freshness.ts'
import { createNextChance } from '#core/page/next-chance.ts'
import { AppButton } from '../controls/AppButton.tsx'
import { loadAnew } from './load-anew.ts'
import { createPart, type Part } from './part.ts'

// biome-ignore lint/suspicious/noExplicitAny: each screen has props of its own.
export type AnyScreen = ComponentType<any>

/** A network that leads nowhere gives no answer for minutes: too long to look at a mere shape. */
const PATIENCE_MS = 15_000

const partsOfScreen = new Map<unknown, readonly Part<unknown>[]>()

/** The parts to fetch before a screen can be drawn; none for what is no screen, or there from the start. */
export const partsOf = (screen: unknown) => partsOfScreen.get(screen) ?? []

/**
 * A screen in a file of its own. Its shape stands there until it comes. What has been fetched before is
 * drawn at once: React's `Suspense` would keep the shape for a third of a second even so.
 */
export function lazyScreen<Props extends object>(
  fetchScreen: () => Promise<ComponentType<Props>>,
): ComponentType<Props> {
  const part = createPart(fetchScreen)
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each screen, at load.
  function LazyScreen(props: Props) {
    const Screen = useSyncExternalStore(part.subscribe, part.peek)
    return Screen ? <Screen {...props} /> : <WaitingForScreen part={part} />
  }
  partsOfScreen.set(LazyScreen, [part])
  return LazyScreen
}

/** The same component with these props. Screens among them are fetched ahead with it. */
export function using(Component: AnyScreen, props: object): AnyScreen {
  const withProps = (rest: object) => createElement(Component, { ...props, ...rest })
  partsOfScreen.set(withProps, [Component, ...Object.values(props)].flatMap(partsOf))
  return withProps
}

/** Stands in the place of a screen until it comes. */
export function ScreenShape({ ref }: { ref?: Ref<HTMLDivElement> }) {
  const { t } = useTranslation()
  return (
    <div
      ref={ref}
      role="status"
      aria-label={t('states.loading')}
      className="flex flex-col gap-4 p-gutter [.px-gutter_&]:p-0"
    >
      <div className="qu-skeleton h-8 w-1/2" />
      <div className="qu-skeleton h-24" />
      <div className="qu-skeleton h-24" />
    </div>
  )
}

const untilShown = (place: Element) =>
  new Promise<void>((resolve) => {
    const sizes = new ResizeObserver(() => {
      if (place.clientWidth === 0) return
      sizes.disconnect()
      resolve()
    })
    sizes.observe(place)
  })

function WaitingForScreen({ part }: { part: Part<unknown> }) {
  const { t } = useTranslation()
  const [isMissing, setMissing] = useState(false)
  const shape = useRef<HTMLDivElement>(null)

  useEffect(() => {
    let isWanted = true
    let patience: ReturnType<typeof setTimeout> | undefined
    async function expectInTime(place: Element) {
      await untilShown(place)
      if (isWanted) patience = setTimeout(setMissing, PATIENCE_MS, true)
    }
    if (shape.current) void expectInTime(shape.current)
    const nextChance = createNextChance()
    async function need() {
      while (isWanted) {
        try {
          await part.load()
          return
        } catch {
          // A phone hides the chat beside the list: nobody misses it there.
          if (shape.current?.clientWidth === 0) {
            await untilShown(shape.current)
            continue
          }
          if (isWanted) setMissing(!(await reloadForMissingPart(() => isWanted)))
        }
        await nextChance()
      }
    }
    void need()
    return () => {
      clearTimeout(patience)
      isWanted = false
    }
  }, [part])

  if (!isMissing) return <ScreenShape ref={shape} />
  return (
    <div role="alert" className="flex flex-col items-center gap-4 px-6 py-14 text-center">
      <h1 className="text-display font-bold text-heading">{t('loadFailed.title')}</h1>
      <p className="max-w-[34ch] text-text-secondary">{t('loadFailed.body')}</p>
      <AppButton variant="brand" onClick={loadAnew}>
        {t('errorPage.reload')}
      </AppButton>
    </div>
  )
}
