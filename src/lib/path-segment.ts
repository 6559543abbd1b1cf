/**
 * An id as exactly one segment of a path. No encoding keeps "." and ".." from being resolved, and an
 * empty id leaves the path of the whole collection: the request would reach another endpoint with the
 * user's token. These throw, so call it inside the async function whose failure the caller handles.
 */
export function pathSegment(id: string): string {
  if (!isPathSegment(id)) throw new RangeError(`"${id}" cannot be a segment of a path`)
  return encodeURIComponent(id)
}

/** Whether `pathSegment` takes the id. A screen that draws a link to it has to ask first. */
export function isPathSegment(id: string): boolean {
  return id !== '' && id !== '.' && id !== '..'
}

/** The address of a screen about one thing. It never throws, and is not for requests. */
export function joinPathId(base: string, id: string): string {
  return `${base}/${encodeURIComponent(id)}`
}
