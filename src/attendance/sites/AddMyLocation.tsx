/*
 * Adds a work site at the position of the device, under the name typed beside the button. One
 * press asks for the position, checks it, inserts an active site with the default radius, and
 * empties the name once that is done. The button stays locked without a name and while a press is
 * being dealt with.
 */
import { LocateFixed } from 'lucide-react'
import { useState } from 'react'
import { showToast } from '../../foundation/kit/notices/toasts'
import { inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { useShiftTable } from '../shiftTables'
import { SITE_ACCURACY_DEFAULT_M } from '../zoneMath'
import { toCoordinates } from './mapsLink'
import { currentPosition } from './position'
import { siteText } from './texts'

const POSITION_MS = 20_000

/** Makes a site of the place where the user stands. */
export function AddMyLocation() {
  const { lang } = useLanguage()
  const { insertRow } = useShiftTable('work_sites')
  const [name, setName] = useState('')
  const [locating, setLocating] = useState(false)

  async function add() {
    // Locks the button before the first wait, so a second press cannot insert the same place
    // twice.
    setLocating(true)
    const position = await currentPosition(POSITION_MS)
    // Falsy when there is no position, and also when toCoordinates gives nothing for it; both end
    // in the same message.
    const place = position && toCoordinates(position.lat, position.lng)
    if (!place) showToast(siteText(lang, 'no_position'))
    else if (await insertRow({ name: name.trim(), ...place, radius_m: SITE_ACCURACY_DEFAULT_M, active: true })) {
      showToast(siteText(lang, 'added'), 'success')
      // Only after a successful insert: when it is refused, the name stays for another try.
      setName('')
    }
    setLocating(false)
  }

  return (
    <span className="flex min-w-0 items-center gap-1.5 max-sm:w-full">
      <input
        data-testid="sites-my-name"
        aria-label={siteText(lang, 'my_name')}
        placeholder={siteText(lang, 'my_name')}
        value={name}
        onChange={({ target }) => setName(target.value)}
        className={`${inputCls} w-44! min-w-0 max-sm:grow`}
      />
      <button
        type="button"
        data-testid="sites-my-add"
        disabled={!name.trim() || locating}
        onClick={add}
        className={`${secondaryBtnCls} shrink-0`}
      >
        <LocateFixed aria-hidden className="size-4" />
        {siteText(lang, 'add_mine')}
      </button>
    </span>
  )
}
