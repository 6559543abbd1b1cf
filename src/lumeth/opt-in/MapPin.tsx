/*
 * Lets somebody point at a place by dragging a pin, clicking the map, pressing arrow keys or
 * asking the device where it is. Leaflet works outside React, so createMap builds the map once per
 * mount and returns a small handle that the component keeps in a ref. Each way of moving the pin
 * ends in `report`, which leads to onChange. When not a single tile has loaded, the map is hidden
 * and the parent gets null instead of a point.
 */
import L from 'leaflet'
import 'leaflet/dist/leaflet.css'
import { LocateFixed } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { lookUp } from '#lib/look-up.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useLatest } from '#ui/use-latest.ts'
import type { MapPoint } from '../api/records.ts'

const TEHRAN: MapPoint = { lat: 35.6892, lng: 51.389 }
/**
 * `start` applies to a remembered point as well; only a position from the device zooms in to
 * `located`.
 */
const ZOOM = { start: 12, located: 15, most: 19 }
/**
 * After ten seconds without a position the error callback runs, so a timeout shows the same notice
 * as a refusal.
 */
const LOCATING = { enableHighAccuracy: true, timeout: 10_000 }

/** How far a key moves the pin, in pixels. */
const ARROWS = {
  ArrowLeft: [-16, 0],
  ArrowRight: [16, 0],
  ArrowUp: [0, -16],
  ArrowDown: [0, 16],
} satisfies Record<string, L.PointTuple>

// Small enough to leave the street visible, and large enough around it for a finger.
const PIN = L.divIcon({
  iconSize: [20, 20],
  iconAnchor: [10, 20],
  className: 'qu-hit !absolute',
  html: '<span class="block size-5 -translate-y-1 rotate-45 rounded-pill rounded-br-none border-2 border-on-dark bg-teal shadow-float"></span>',
})

interface MapParts {
  start: MapPoint | null
  label: string
  attribution: string
  onMoved(point: MapPoint): void
  onBlank(isBlank: boolean): void
}

function createMap(box: HTMLElement, { start, label, attribution, onMoved, onBlank }: MapParts) {
  const first = start ?? TEHRAN
  const map = L.map(box, { center: first, zoom: ZOOM.start, zoomControl: false })
  map.attributionControl.setPrefix(false).addAttribution(`<bdi>${attribution}</bdi>`)
  const pin = L.marker(first, { icon: PIN, draggable: true, autoPan: true, title: label }).addTo(
    map,
  )

  // A map that is dragged round the globe counts longitudes beyond 180. `wrap` brings 411.389 back
  // to 51.389 before anybody stores it.
  function report(): void {
    const { lat, lng } = pin.getLatLng().wrap()
    onMoved({ lat, lng })
  }
  // Leaflet fires "dragend" only for a drag, so a pin that is moved by code has to report for
  // itself.
  function moveTo(point: L.LatLngExpression): void {
    pin.setLatLng(point)
    report()
  }
  pin.on('dragend', report)
  map.on('click', ({ latlng }) => moveTo(latlng))
  pin.getElement()?.addEventListener('keydown', (event) => {
    const step = lookUp(ARROWS, event.key)
    if (!step) return
    // Without this the arrow could also scroll the page or reach the map's own key handling.
    L.DomEvent.stop(event)
    // The step is added in pixels at the current zoom, so one press covers more ground when zoomed
    // out. Pixel y grows downwards, which is why ArrowUp has -16.
    moveTo(map.unproject(map.project(pin.getLatLng()).add(step)))
    map.panInside(pin.getLatLng(), { padding: [32, 32] })
  })

  // One tile is enough for the life of this map: it never goes back to false, so tiles that fail
  // later do not hide a map that has been seen.
  let hasTile = false
  L.tileLayer(__MAP_TILE_URL__, { maxZoom: ZOOM.most, referrerPolicy: 'strict-origin' })
    .on('tileload', () => {
      hasTile = true
    })
    // "load" also comes when every tile has failed. A pin on an empty square is nobody's choice.
    .on('load', () => {
      onBlank(!hasTile)
    })
    .addTo(map)

  // The page would take a drag downwards for a pull to refresh.
  const keepTouch = (event: Event) => event.stopPropagation()
  box.addEventListener('touchstart', keepTouch, { passive: true })

  return {
    report,
    show(point: MapPoint): void {
      map.setView(point, ZOOM.located, { animate: false })
      moveTo(point)
    },
    remove(): void {
      // Leaflet takes away only its own listeners, so the one added to `box` has to be removed
      // here.
      box.removeEventListener('touchstart', keepTouch)
      map.remove()
    },
  }
}

interface MapPinProps {
  /** Where the pin was when the map was last shown. */
  start: MapPoint | null
  /** Null when there is no map to point at. */
  onChange: (point: MapPoint | null) => void
}

export function MapPin({ start, onChange }: MapPinProps) {
  const { t } = useTranslation('lumeth')
  const box = useRef<HTMLDivElement>(null)
  const map = useRef<ReturnType<typeof createMap> | null>(null)
  const [isBlank, setBlank] = useState(false)
  const [locating, setLocating] = useState<'idle' | 'locating' | 'denied'>('idle')
  // The map is created once but its callbacks run many renders later. They read this ref to reach
  // the current onChange and isBlank, which as dependencies would rebuild the map.
  const latest = useLatest({ start, onChange, isBlank, t })

  useEffect(() => {
    if (!box.current) return
    const { start, t } = latest.current
    const created = createMap(box.current, {
      start,
      label: t('address.dragHint'),
      attribution: t('address.mapAttribution'),
      // Moves are dropped while the map is blank. A position that the device delivers after the
      // tiles have failed would otherwise replace the null sent below.
      onMoved: (point) => latest.current.isBlank || latest.current.onChange(point),
      onBlank: setBlank,
    })
    map.current = created
    return () => {
      map.current = null
      created.remove()
    }
  }, [latest])

  // Has to stand after the effect that creates the map, as effects run in order and the first pass
  // needs map.current. That pass reports the starting point before anybody has moved the pin.
  useEffect(() => {
    if (isBlank) latest.current.onChange(null)
    else map.current?.report()
  }, [isBlank, latest])

  function locate(): void {
    // Where the browser has no geolocation, the optional call below does nothing and neither
    // callback runs. Set to "locating", the button would then stay busy for good.
    setLocating(navigator.geolocation ? 'locating' : 'denied')
    navigator.geolocation?.getCurrentPosition(
      ({ coords }) => {
        setLocating('idle')
        map.current?.show({ lat: coords.latitude, lng: coords.longitude })
      },
      () => setLocating('denied'),
      LOCATING,
    )
  }

  return (
    <div className="flex flex-col gap-2">
      <div
        className={`isolate overflow-hidden rounded-card border border-input-border ${isBlank ? 'hidden' : ''}`}
      >
        <div
          ref={box}
          dir="ltr"
          role="application"
          aria-label={t('address.byMap')}
          className="h-64 !bg-cream-warm ![font-family:inherit] -outline-offset-2"
        />
      </div>
      {isBlank ? (
        <Notice tone="error" role="alert">
          {t('address.mapFailed')}
        </Notice>
      ) : (
        <MutedText className="px-1">{t('address.dragHint')}</MutedText>
      )}
      <AppButton busy={locating === 'locating'} disabled={isBlank} onClick={locate}>
        {locating !== 'locating' && <LocateFixed aria-hidden="true" size={20} />}
        {t(locating === 'locating' ? 'address.locating' : 'address.useGps')}
      </AppButton>
      {locating === 'denied' && (
        <Notice tone="warning" role="status">
          {t('address.gpsDenied')}
        </Notice>
      )}
    </div>
  )
}
