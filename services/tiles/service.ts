/*
 * Serves one fixed SVG picture for any tile address that passes the checks, so a map can be drawn
 * without an outside tile server.
 */
import { numeral, text } from '../ground/fields.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'

/**
 * The streets run from edge to edge at fixed heights and widths, so they meet those of the
 * neighbouring tiles.
 */
const TILE = `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256">
<path fill="#f1ede4" d="M0 0h256v256H0z"/>
<path fill="#d5e5cc" d="M150 24h64v52h-64z"/>
<path stroke="#fff" stroke-width="4" d="M0 24h256M0 200h256M40 0v256M214 0v256"/>
<path stroke="#fff" stroke-width="10" d="M0 110h256M128 0v256"/>
</svg>`

/**
 * The row may end in ".png", as in "12.png", though the answer is SVG.
 */
const params = { z: numeral(0, 20), x: numeral(0), y: text(/^\d+(\.png)?$/, 'must be a row') }

/** A map of nowhere, on the page's own origin: every tile shows the same streets. */
export const createTiles = () =>
  ({
    base: '/api/tiles',
    routes: [
      route(
        'GET',
        '/:z/:x/:y',
        { params },
        () => new Response(TILE, { headers: { 'Content-Type': 'image/svg+xml' } }),
      ),
    ],
  }) satisfies Service
