import { THEME } from '../kit/theme'

const WHITE = 'fill="#fff"'
const LIGHT = 'fill="#D9D1FF"'
const BRAND = `fill="${THEME.royal}"`
const GOLD = 'fill="#FFC857"'

/** What each picture shows, on a field of 64 by 64. All stand on the same disc and have the same outline. */
const SHAPES = {
  'announcements/announcement': `<path ${WHITE} d="M16 28h9l17-9v26l-17-9h-9z"/><path ${BRAND} d="M42 18h5v28h-5z"/><path ${LIGHT} d="M20 36h6l3 11h-6z"/><path d="M52 26l3-2M53 32h4M52 38l3 2"/>`,
  'celebrations/celebration': `<path ${WHITE} d="M17 32h30v18H17z"/><path ${LIGHT} d="M14 25h36v7H14z"/><path ${BRAND} d="M29 25h6v25h-6z"/><path ${GOLD} d="M32 25c-4-10-14-8-12-3 1 3 8 3 12 3zm0 0c4-10 14-8 12-3-1 3-8 3-12 3z"/><path d="M14 13v4M12 15h4M49 11v4M47 13h4"/>`,
  'decisions/decision': `<path ${WHITE} d="M18 12h20l8 8v31H18z"/><path ${LIGHT} d="M38 12v8h8z"/><path d="M24 26h15M24 32h12M24 38h7"/><path ${BRAND} d="M37 45v9l4-2 4 2v-9"/><circle ${GOLD} cx="41" cy="41" r="6"/>`,
  'directory/phone-directory': `<path ${WHITE} d="M19 13h27a3 3 0 0 1 3 3v32a3 3 0 0 1-3 3H19z"/><path ${BRAND} d="M15 13h7v38h-7z"/><circle ${GOLD} cx="35" cy="26" r="5"/><path ${LIGHT} d="M26 42c0-7 4-9 9-9s9 2 9 9z"/><path d="M49 21h3M49 32h3M49 43h3"/>`,
  'documents/document': `<path ${WHITE} d="M17 12h21l9 9v31H17z"/><path ${BRAND} d="M38 12v9h9z"/><path d="M24 29h16M24 36h16M24 43h9"/>`,
  'empty/empty': `<path ${WHITE} d="M14 34l6-13h24l6 13v15H14z"/><path ${LIGHT} d="M14 34h11l2 5h10l2-5h11v15H14z"/><path d="M32 9v5M21 11l2 4M43 11l-2 4"/>`,
  'hero/shared-services': `<path d="M32 32V16M32 32L16 44M32 32l16 12"/><circle ${GOLD} cx="32" cy="32" r="6"/><circle ${WHITE} cx="32" cy="14" r="7"/><circle ${WHITE} cx="15" cy="45" r="7"/><circle ${BRAND} cx="49" cy="45" r="7"/><path d="M29 14l2 2 4-4M12 43h6M12 47h4"/><path stroke="#fff" d="M46 45h6M49 42v6"/>`,
  'jobs/jobs': `<path ${LIGHT} d="M25 23v-6h14v6"/><path ${WHITE} d="M12 23h40v25H12z"/><path ${BRAND} d="M12 23h40v9l-20 5-20-5z"/><path ${GOLD} d="M29 33h6v7h-6z"/>`,
  'meetings/meeting': `<path d="M32 43v7M23 51h18"/><path ${WHITE} d="M11 15h42v28H11z"/><circle ${GOLD} cx="24" cy="25" r="4"/><path ${LIGHT} d="M17 38c0-5 3-7 7-7s7 2 7 7z"/><circle ${GOLD} cx="40" cy="25" r="4"/><path ${BRAND} d="M33 38c0-5 3-7 7-7s7 2 7 7z"/>`,
  'requests/advance': `<path ${WHITE} d="M11 19h38v21H11z"/><circle ${LIGHT} cx="30" cy="29.500" r="5"/><path d="M17 25v9M43 25v4"/><path ${GOLD} d="M36 42v8c0 2 4 4 9 4s9-2 9-4v-8"/><ellipse ${GOLD} cx="45" cy="42" rx="9" ry="4"/><path d="M36 46c0 2 4 4 9 4s9-2 9-4"/>`,
  'requests/leave': `<circle ${GOLD} cx="49" cy="17" r="5"/><path d="M31 18l5 32"/><path ${BRAND} d="M12 36c1-12 9-20 19-19 10 0 17 6 18 15-4-3-9-3-12 0-3-3-9-3-12 1-3-2-9-2-13 3z"/><path ${WHITE} d="M12 52c4-4 9-4 13-1 4-3 10-3 14 0 4-3 9-3 13 1z"/>`,
  'requests/stationery': `<path ${WHITE} d="M14 16h22v34H14z"/><path d="M20 24h10M20 30h10M20 36h6"/><path ${GOLD} d="M41 42V20l4-8 4 8v22z"/><path ${BRAND} d="M41 42h8v8h-8z"/><path d="M41 20h8"/>`,
  'requests/pantry': `<path d="M42 31h4a5 5 0 0 1 0 10h-4"/><path ${WHITE} d="M16 27h26v13a9 9 0 0 1-9 9h-8a9 9 0 0 1-9-9z"/><path ${GOLD} d="M16 27h26v6H16z"/><path d="M23 21c-3-3 2-5 0-8M29 21c-3-3 2-5 0-8M35 21c-3-3 2-5 0-8"/><path ${BRAND} d="M12 49h34v4H12z"/>`,
  'requests/cleaning': `<path ${WHITE} d="M24 28h12l5 8v16H19V36z"/><path ${LIGHT} d="M19 39h22v8H19z"/><path ${BRAND} d="M23 14h15l3 6h-7v8h-8v-8h-3z"/><path d="M46 14h.01M50 11h.01M50 17h.01M54 14h.01M54 20h.01"/>`,
  'requests/iqama_card': `<rect ${WHITE} x="10" y="18" width="44" height="29" rx="3"/><path ${BRAND} d="M10 21a3 3 0 0 1 3-3h38a3 3 0 0 1 3 3v4H10z"/><circle ${GOLD} cx="21" cy="33" r="3.500"/><path ${LIGHT} d="M15 43c0-4 3-5 6-5s6 1 6 5z"/><path d="M33 32h14M33 38h9"/>`,
  'requests/maintenance': `<path d="M39 11v30M24 26h30M28.400 15.400l21.200 21.200M49.600 15.400L28.400 36.600" stroke-width="5"/><circle ${LIGHT} cx="39" cy="26" r="11"/><circle ${WHITE} cx="39" cy="26" r="4"/><path ${GOLD} d="M11 49l15-15 5 5-15 15a3.500 3.500 0 0 1-5-5z"/>`,
  'requests/vehicle': `<path ${WHITE} d="M8 20h27v24H8z"/><path ${BRAND} d="M35 27h11l9 9v8H35z"/><path ${LIGHT} d="M39 31h5l5 5H39z"/><circle ${GOLD} cx="19" cy="45" r="5"/><circle ${GOLD} cx="45" cy="45" r="5"/>`,
  'tracking/request-tracking': `<path ${WHITE} d="M16 15h32v37H16z"/><path ${BRAND} d="M26 11h12v8H26z"/><path d="M25 27v18"/><circle ${GOLD} cx="25" cy="27" r="3"/><circle ${GOLD} cx="25" cy="36" r="3"/><circle ${LIGHT} cx="25" cy="45" r="3"/><path d="M32 27h10M32 36h10M32 45h6"/>`,
}
export type ArtKey = keyof typeof SHAPES
export const ART_KEYS = Object.keys(SHAPES) as ArtKey[]

const isArt = (key: string): key is ArtKey => key in SHAPES

/** One of the hub's pictures, as the address of an image; nothing for a key that has none. */
export function hubArt(key: string): string | undefined {
  if (!isArt(key)) return undefined
  const drawing =
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 64 64"><circle cx="32" cy="32" r="31" fill="#EFEBFF"/>` +
    `<g fill="none" stroke="${THEME.navyDark}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">${SHAPES[key]}</g></svg>`
  return `data:image/svg+xml,${encodeURIComponent(drawing)}`
}
