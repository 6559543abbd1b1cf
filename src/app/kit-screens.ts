import { NotFoundPage } from '#ui/errors/NotFoundPage.tsx'
import { lazyScreen } from '#ui/screen/LazyScreen.tsx'

/** A build for the public knows neither page. "vite build --mode test" keeps them. */
const isForPublic = import.meta.env.MODE === 'production'

export const kitScreens = () => ({
  KitPage: isForPublic
    ? NotFoundPage
    : lazyScreen(() => import('#kit/KitPage.tsx').then((file) => file.KitPage)),

  /** The same screen inside each layout, for what only a layout can show. */
  KitScreen: isForPublic
    ? NotFoundPage
    : lazyScreen(() => import('#kit/KitScreen.tsx').then((file) => file.KitScreen)),
})
