import { matchRoutes, type RouteObject } from 'react-router'
import type { Persona } from '#core/persona/model.ts'
import type { Part } from '#ui/screen/part.ts'

/** Whom pages are for. Those without an audience, such as a shared link's, load only when opened. */
export type Audience = Persona | 'signedIn' | 'newcomer' | 'signedOut'

/** What the route table notes in each route's `handle`. */
export interface RouteNotes {
  parts: readonly Part<unknown>[]
  /** Holds for the routes below, too. */
  audience?: Audience
  /** Fetched only for whoever is at its address. */
  isSeldom?: boolean
}

interface Page extends RouteNotes {
  segments: string[]
}

const segmentsOf = (path = '') => path.split('/').filter(Boolean)

/** The page that these routes draw, one inside the other. */
function pageOf(routes: readonly RouteObject[]): Page {
  const notes = routes.flatMap(({ handle }): RouteNotes[] => (handle ? [handle] : []))
  return {
    segments: routes.flatMap(({ path }) => segmentsOf(path)),
    parts: notes.flatMap(({ parts }) => parts),
    audience: notes.find(({ audience }) => audience)?.audience,
    isSeldom: notes.some(({ isSeldom }) => isSeldom),
  }
}

function pagesOf(routes: readonly RouteObject[], frames: RouteObject[] = []): Page[] {
  return routes.flatMap((route) =>
    route.children ? pagesOf(route.children, [...frames, route]) : pageOf([...frames, route]),
  )
}

/** The steps up from an address and down to a page; much like the taps that lie between them. */
function stepsTo({ segments }: Page, from: readonly string[]): number {
  const fork = from.findIndex((name, at) => segments[at] !== name && segments[at]?.[0] !== ':')
  const shared = fork < 0 ? from.length : fork
  return from.length + segments.length - 2 * shared
}

/**
 * The parts that are worth fetching for somebody of this audience at this address, the most urgent
 * first. The switches need no thought here: the table holds only what they offer.
 */
export function partsInReach(
  routes: RouteObject[],
  who: Exclude<Audience, 'signedIn'>,
  path: string,
): Part<unknown>[] {
  const from = segmentsOf(path)
  const nearestFirst = (audience: Audience) =>
    pagesOf(routes)
      .filter((page) => page.audience === audience && !page.isSeldom)
      .sort((a, b) => stepsTo(a, from) - stepsTo(b, from))

  const shown = pageOf(matchRoutes(routes, path)?.map(({ route }) => route) ?? [])
  const shownTo = (...audiences: Audience[]) =>
    !shown.audience || audiences.includes(shown.audience) ? shown : undefined

  function pages() {
    if (who === 'signedOut') return [shownTo(who)]
    if (who === 'newcomer') return [shownTo(who, 'signedOut'), ...nearestFirst(who)]
    return [shownTo(who, 'signedIn'), ...nearestFirst(who), ...nearestFirst('signedIn')]
  }
  return [...new Set(pages().flatMap((page) => page?.parts ?? []))]
}
