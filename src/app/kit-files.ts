import { NotFoundPage } from '#ui/errors/NotFoundPage.tsx'

/** A build for the public knows neither page. "vite build --mode test" keeps them. */
const isForPublic = import.meta.env.MODE === 'production'

export const kitFiles = {
  KitPage: isForPublic
    ? async () => NotFoundPage
    : () => import('#kit/KitPage.tsx').then((file) => file.KitPage),

  /** The same screen inside each layout, for what only a layout can show. */
  KitScreen: isForPublic
    ? async () => NotFoundPage
    : () => import('#kit/KitScreen.tsx').then((file) => file.KitScreen),
}
