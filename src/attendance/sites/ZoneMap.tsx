/*
 * Draws a zone on a Leaflet map and reports the place that is clicked. One effect builds the map
 * once and tears it down at the end; a second one redraws the shapes whenever the zone changes.
 * They share the map through a ref, and the building effect has to stand first, since effects run
 * in the order they are written. A click moves nothing by itself: the pin follows when the parent
 * passes a new centre.
 */
import 'leaflet/dist/leaflet.css'
import {
  circle,
  divIcon,
  type LatLngTuple,
  type Map as LeafletMap,
  layerGroup,
  map,
  marker,
  polygon,
  tileLayer,
} from 'leaflet'
import { useEffect, useEffectEvent, useRef } from 'react'
import { THEME } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { type Corner, isValidPolygon, type Position, SITE_ACCURACY_DEFAULT_M, sixDecimals } from '../zoneMath'
import { siteText } from './texts'

/**
 * Where the map opens when a zone has no coordinates yet.
 */
const RIYADH: Position = { lat: 24.7136, lng: 46.6753 }
const AMBER = '#d97706'

/**
 * The empty class name keeps Leaflet from drawing its own white box behind the pin. The anchor is
 * the tip of the drawing, at 12 across and 33 down, so the tip marks the place at any zoom.
 */
const PIN = divIcon({
  className: '',
  html: `<svg viewBox="0 0 24 34" width="24" height="34"><path fill="${THEME.navy}" stroke="#fff" stroke-width="1.5" d="M12 33C10 26 1 19 1 11.5a11 11 0 0 1 22 0C23 19 14 26 12 33z"/><circle cx="12" cy="11.5" r="4" fill="#fff"/></svg>`,
  iconSize: [24, 34],
  iconAnchor: [12, 33],
})

interface ZoneMapProps {
  zone: Position
  radius: number
  tempRadius: number
  polygon: Corner[] | null
  onPick: (lat: number, lng: number) => void
}

/** One zone on the streets around it. Without a network the streets stay away, and the zone is there all the same. */
export function ZoneMap({ zone: { lat, lng }, radius, tempRadius, polygon: corners, onPick }: ZoneMapProps) {
  const { lang } = useLanguage()
  const box = useRef<HTMLDivElement>(null)
  const shown = useRef<LeafletMap>(null)
  // Calls the newest onPick without making it a dependency, which would rebuild the map on each
  // render of the parent.
  const pick = useEffectEvent(onPick)
  // Serves only the first view; the effect below moves on to the zone's centre if it is a finite
  // one.
  const start = useEffectEvent((): LatLngTuple => [lat || RIYADH.lat, lng || RIYADH.lng])

  useEffect(() => {
    if (!box.current) return
    const view = map(box.current).setView(start(), 16)
    view.attributionControl.setPrefix(false)
    tileLayer('https://tile.openstreetmap.org/{z}/{x}/{y}.png', {
      maxZoom: 19,
      attribution:
        '<a href="https://www.openstreetmap.org/copyright" target="_blank" rel="noreferrer">© OpenStreetMap</a>',
    }).addTo(view)
    // After the map is dragged once round the world, a click may say 406.6753; wrap brings it back
    // to 46.6753.
    view.on('click', ({ latlng }) => pick(sixDecimals(latlng.lat), sixDecimals(latlng.wrap().lng)))
    // It follows the window by itself, but not a menu that folds beside it.
    const watched = new ResizeObserver(() => view.invalidateSize())
    watched.observe(box.current)
    shown.current = view
    return () => {
      // Stopped first, so that no late change of size reaches a map that has been removed.
      watched.disconnect()
      view.remove()
    }
  }, [])

  useEffect(() => {
    const view = shown.current
    // Leaflet throws on a coordinate that is NaN.
    if (!view || !Number.isFinite(lat) || !Number.isFinite(lng)) return
    const centre: LatLngTuple = [lat, lng]
    // Without interactive: false a click inside the zone would land on the shape and not pick a
    // place.
    const look = { color: THEME.navy, weight: 2, interactive: false }
    const shapes = layerGroup([
      marker(centre, { icon: PIN, interactive: false, keyboard: false }),
      isValidPolygon(corners)
        ? polygon(corners, { ...look, fillOpacity: 0.15 })
        : circle(centre, { ...look, radius: radius || SITE_ACCURACY_DEFAULT_M, fillOpacity: 0.12 }),
    ])
    // A radius of 100 with a temporary 300 gets a dashed ring around it; a temporary 80 would lie
    // inside, and is not drawn.
    if (tempRadius > radius) {
      circle(centre, { ...look, color: AMBER, radius: tempRadius, dashArray: '6 6', fillOpacity: 0.05 }).addTo(shapes)
    }
    shapes.addTo(view)
    // Keeps the zoom that the user has chosen.
    view.setView(centre, view.getZoom())
    return () => {
      shapes.remove()
    }
  }, [lat, lng, radius, tempRadius, corners])

  return (
    // biome-ignore lint/a11y/useSemanticElements: no element is a map
    <div
      ref={box}
      data-testid="zone-map"
      role="region"
      aria-label={siteText(lang, 'map')}
      dir="ltr"
      className="isolate h-80 rounded-xl border border-slate-200 lg:h-full lg:min-h-96"
    />
  )
}
