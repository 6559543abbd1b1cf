import i18next from 'i18next'
import { type ComponentType, createElement, lazy, Suspense, useEffect } from 'react'
import { reloadForMissingPart } from '#core/page/build-freshness.ts'
import { untilFetched } from '#core/page/next-chance.ts'
import { toast } from '../toast.ts'
import { useLatest } from '../use-latest.ts'
import { loadAnew } from './load-anew.ts'

/** Whether somebody is waiting for a part, and how it is closed when it cannot come. */
interface Wish {
  isOpen: boolean
  close(): void
}

/** The wish as the kit's sheets tell it in their props; a part without these is never waited for. */
function wishInProps(props: { open?: boolean; onOpenChange?(open: boolean): void }): Wish {
  return { isOpen: props.open === true, close: () => props.onOpenChange?.(false) }
}

export function sayNotLoaded(): void {
  toast.error(i18next.t('loadFailed.title'), {
    id: 'missing-part',
    action: { label: i18next.t('errorPage.reload'), onClick: loadAnew },
  })
}

/**
 * A part of the page in a file of its own. React's `lazy` fails for good when the file does not come
 * at once; this one asks again, quietly. Once somebody opens the part and it still does not come, the
 * page is loaded anew, or says so. `useWish` is for parts that are not opened by an `open` prop, and
 * `Shape` for those whose place would be empty meanwhile.
 */
export function lazyPart<Props extends object>(
  fetchPart: () => Promise<ComponentType<Props>>,
  useWish: (props: NoInfer<Props>) => Wish = wishInProps,
  Shape?: ComponentType,
): ComponentType<Props> {
  let arrive: (part: ComponentType<Props>) => void
  const arrival = new Promise<ComponentType<Props>>((resolve) => {
    arrive = resolve
  })
  const Part = lazy(async () => {
    void untilFetched(fetchPart).then(arrive)
    return { default: await arrival }
  })

  function NotHereYet(props: Props) {
    const { isOpen, close } = useWish(props)
    const latestClose = useLatest(close)
    useEffect(() => {
      if (!isOpen) return
      let isWanted = true
      // Asked for again at once: a moment without a network may have cost the file.
      fetchPart()
        .catch(fetchPart)
        .then(arrive, async () => {
          if ((await reloadForMissingPart(() => isWanted)) || !isWanted) return
          sayNotLoaded()
          // A part left open would spring up whenever its file comes, and the next press would do nothing.
          latestClose.current()
        })
      return () => {
        isWanted = false
      }
    }, [isOpen, latestClose])
    return Shape ? createElement(Shape) : null
  }

  return (props) =>
    createElement(
      Suspense,
      { fallback: createElement(NotHereYet, props) },
      createElement(Part as ComponentType<Props>, props),
    )
}
