import { type ComponentType, createElement } from 'react'
import { useTranslation } from 'react-i18next'
import { Skeleton } from '../status/Skeleton.tsx'
import { lazyPart } from './lazy-part.ts'

/**
 * A lazy part that takes the place of a whole screen. Its shape stands there until it comes; when it
 * cannot come, `leave` leads back to where its reader was.
 */
export function lazyScreen<Props extends object>(
  fetchScreen: () => Promise<ComponentType<Props>>,
  leave: (props: NoInfer<Props>) => void,
): ComponentType<Props> {
  return lazyPart(
    fetchScreen,
    (props) => ({ isOpen: true, close: () => leave(props) }),
    createElement(ScreenShape),
  )
}

function ScreenShape() {
  const { t } = useTranslation()
  return createElement(Skeleton, { variant: 'card', 'aria-label': t('states.loading') })
}
