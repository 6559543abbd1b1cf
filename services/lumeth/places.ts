/*
 * Keeps a rough location for each child and serves the routes that set and delete it. A request
 * brings either a neighbourhood, which stands for its centre, or a point, and both ways end in
 * `settle`, which finds the nearest neighbourhood and stores rounded coordinates. Both routes that
 * name a child pass through `store.ownChild` first, and only the id it returns is written or
 * deleted.
 */
import { Malformed, oneOf, optional, type Rule } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID } from '../journey/store.ts'
import { NEIGHBOURHOODS } from './seed/neighbourhoods.ts'
import { createLumethStore } from './store.ts'

/**
 * Holds for latitude. `kmBetween` shrinks longitude by the cosine of the latitude, so at 35.7
 * degrees north one degree east is about 90 km.
 */
const KM_A_DEGREE = 111.2
const CITY_EDGE_KM = 25

interface Point {
  lat: number
  lng: number
}

export type Place = Point & { neighbourhoodKey: string }

/**
 * Checks the type alone, so fractions and negatives pass; limits are left to the caller, as in
 * `checkListing`.
 */
export const anyNumber: Rule<number> = (value, name) => {
  if (typeof value !== 'number') throw new Malformed(name, 'must be a number')
  return value
}

/** A city is small enough to count as flat. */
export const kmBetween = (one: Point, other: Point) =>
  KM_A_DEGREE *
  Math.hypot(one.lat - other.lat, (one.lng - other.lng) * Math.cos((one.lat * Math.PI) / 180))

/** About a kilometre: nothing finer is ever written down. */
const onGrid = (degrees: number) => Math.round(degrees * 100) / 100

/** Where families live, roughly. */
export function createPlaces(ground: Ground) {
  const { db } = ground
  const store = createLumethStore(ground)

  function settle(personId: string, point: Point) {
    // `toSorted` works on a copy, which matters because the list is shared and is also what the
    // neighbourhoods route returns.
    const [nearest] = NEIGHBOURHOODS.toSorted((a, b) => kmBetween(a, point) - kmBetween(b, point))
    if (!nearest || kmBetween(nearest, point) > CITY_EDGE_KM) {
      throw new Refusal(422, 'Only Tehran is served', { code: 'outside_city' })
    }
    // Rounding comes after the search, so the neighbourhood is chosen by the exact point.
    const [lat, lng] = [onGrid(point.lat), onGrid(point.lng)]
    db.put('peerPlaces', { personId, neighbourhoodKey: nearest.key, lat, lng })
    return { neighbourhood: nearest.name, city: 'tehran', gridLat: lat, gridLng: lng }
  }

  function settleIn(personId: string, key: string) {
    const centre = NEIGHBOURHOODS.find((one) => one.key === key)
    if (!centre) throw new Malformed('neighbourhoodKey', 'is not in the list')
    return settle(personId, centre)
  }

  const placeOf = (personId: string) =>
    db.get<Place>('SELECT neighbourhoodKey, lat, lng FROM peerPlaces WHERE personId = ?', personId)

  const forget = (personId: string) =>
    void db.run('DELETE FROM peerPlaces WHERE personId = ?', personId)

  const location = '/v1/persons/:id/location'
  const routes = [
    route(
      'GET',
      '/v1/geo/neighbourhoods',
      { bearer: true, query: { city: oneOf('tehran') } },
      () => NEIGHBOURHOODS,
    ),

    route(
      'PUT',
      location,
      {
        ...BY_ID,
        body: {
          neighbourhoodKey: optional(oneOf(...NEIGHBOURHOODS.map(({ key }) => key))),
          lat: optional(anyNumber),
          lng: optional(anyNumber),
        },
      },
      ({ caller, params, body: { neighbourhoodKey: key, lat, lng } }) => {
        const { id } = store.ownChild(caller, params.id)
        if (key && lat === undefined && lng === undefined) return settleIn(id, key)
        if (!key && lat !== undefined && lng !== undefined) return settle(id, { lat, lng })
        // Reached with neither, with both, or with half a point, such as `lat` without `lng`.
        throw new Malformed('body', 'must hold either a neighbourhood or a point')
      },
    ),

    route('DELETE', location, BY_ID, ({ caller, params }) =>
      forget(store.ownChild(caller, params.id).id),
    ),
  ]

  return { routes, placeOf, settleIn, forget }
}
