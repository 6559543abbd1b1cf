import { useSyncExternalStore } from 'react'
import { type AnyScreen, lazyScreen } from '#ui/screen/LazyScreen.tsx'
import { createPart } from '#ui/screen/part.ts'

type ScreenName = keyof typeof import('./screen-files.ts').screenFiles

/** What a visitor does without until a number is typed. Every screen that is fetched brings it first. */
export const beyondSignIn = createPart(() => import('./screen-files.ts'))

export const useBeyondSignIn = () => useSyncExternalStore(beyondSignIn.subscribe, beyondSignIn.peek)

const screenOf = (name: ScreenName) =>
  lazyScreen<object>(async () => {
    const { screenFiles } = await beyondSignIn.load()
    return (await screenFiles[name]()) as AnyScreen
  })

/** The screens of screen-files.ts. Their names alone are in the first load, as the route table asks for them. */
export const screens = new Proxy({} as Record<ScreenName, AnyScreen>, {
  get(known, name: ScreenName) {
    known[name] ??= screenOf(name)
    return known[name]
  },
})
