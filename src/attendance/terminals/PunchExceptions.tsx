/*
 * Shows the numbers that belong to nobody, the terminals that fell silent and, below them, the
 * numbers already linked. A number without an earlier holder is linked as soon as a person is
 * chosen; one that had a holder goes through `HolderDialog`, which asks for the date first. Both
 * ways, and a change made in `LinkedNumbers`, end in `renew`, which refreshes the parent's lists
 * and the linked figures loaded here.
 */
import { useMemo, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { thenShow, untilAnswered } from '../../foundation/backend/lostAnswers'
import type { AttDevice } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { tellFailure } from '../../foundation/forms/saveMessages'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { cardCls } from '../../foundation/kit/theme'
import { GrowingRows } from '../../foundation/lists/table/GrowingRows'
import { PersonInput } from '../../foundation/records/PersonInput'
import { addDays, riyadhTimestamp } from '../../foundation/text/dates'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import type { FreeNumber } from '../storedDays'
import type { ShiftsInForce } from '../useShiftsInForce'
import { HolderDialog } from './HolderDialog'
import { LinkedNumbers } from './LinkedNumbers'
import { terminalText } from './texts'

/** So many days after his last one a terminal's number is still known as a leaver's (app.punchers). */
const LEAVERS_DAYS = 91

interface PunchExceptionsProps {
  devices: readonly AttDevice[]
  silent: readonly AttDevice[]
  unlinked: FreeNumber[]
  staffSince: ShiftsInForce['staffSince']
  onLinked: () => void
}

/** What needs somebody's eye: whose the numbers on the terminals are, if anybody's, and terminals that fell silent. */
export function PunchExceptions({ devices, silent, unlinked, staffSince, onLinked }: PunchExceptionsProps) {
  const { lang } = useLanguage()
  // Disables the person field in each unlinked row while a direct link is under way, so a second
  // one can't be started from this list meanwhile.
  const [linking, setLinking] = useState(false)
  // A number that had a holder before, with the person chosen for it; it waits here until the
  // dialog is closed.
  const [change, setChange] = useState<{ number: FreeNumber; id: string; name: string } | null>(null)
  // Loaded here and not inside `LinkedNumbers`, so that `renew` can also ask for it again after a
  // link made from the unlinked list.
  const linked = useFigures('att_linked', {})
  // A log can come in after somebody has left, and his number with it.
  const staff = useMemo(() => staffSince(addDays(-LEAVERS_DAYS)).map(row => ({ ...row, active: true })), [staffSince])
  const deviceOf = ({ device_id }: FreeNumber) => devices.find(({ id }) => id === device_id)?.name ?? '—'

  // Linking moves a number from one list to the other, and the two have different owners: the
  // unlinked ones come from the parent, the linked ones from the figures above. Renewing only one
  // would show the number twice or not at all.
  function renew() {
    onLinked()
    linked.retry()
  }
  async function link(number: FreeNumber, p_employee: string, name: string) {
    // The field also reports an empty id when nobody is chosen, and then there is nothing to link.
    if (!p_employee) return
    // With an earlier holder the date matters, since it divides the punches between the two
    // people. The dialog takes over here, and nothing is sent until it is saved.
    if (number.had) return setChange({ number, id: p_employee, name })
    const { device_id, device_user_id } = number
    setLinking(true)
    // Unlike the call in `HolderDialog`, this one carries no `p_since`: nobody had the number
    // before, so there is no date to divide at.
    const sent = { p_device: device_id, p_number: device_user_id, p_employee }
    const { error } = await thenShow(
      untilAnswered(() => supabase.rpc('att_link_number', sent)),
      renew,
    )
    // Comes before the look at `error`, so that the fields open again after a refused link too.
    setLinking(false)
    if (error) tellFailure(error)
    else tellSaved(fillTemplate(terminalText(lang, 'linked'), { name, number: device_user_id }))
  }

  // One element serves both sections; each shows it by its own list's length, so one can be empty
  // while the other has rows.
  const none = <p className="px-4 py-3 text-slate-600 text-sm">{terminalText(lang, 'none')}</p>
  return (
    <div data-testid="punch-exceptions" className="grid gap-4 lg:grid-cols-2 lg:items-start">
      <section className={cardCls}>
        <h2 className="border-slate-200 border-b px-4 py-2 font-medium text-sm">{terminalText(lang, 'unlinked')}</h2>
        {unlinked.length === 0 && none}
        <table className="w-full text-sm">
          <tbody className="divide-y divide-slate-100">
            <GrowingRows rows={unlinked} width={2} atOnce={50}>
              {number => (
                <tr key={`${number.device_id} ${number.device_user_id}`}>
                  <th scope="row" className="px-4 py-2">
                    <bdi dir="ltr" className="font-medium">
                      #{number.device_user_id}
                    </bdi>
                    <span className="block text-slate-600 text-xs">{deviceOf(number)}</span>
                  </th>
                  <td className="w-3/5 px-4 py-2">
                    <PersonInput
                      kind="employee"
                      among={staff}
                      data-testid={`map-${number.device_user_id}`}
                      aria-label={`${terminalText(lang, 'link')} #${number.device_user_id}`}
                      placeholder={terminalText(lang, 'link')}
                      disabled={linking}
                      value=""
                      onChoose={(id, name) => link(number, id, name)}
                    />
                  </td>
                </tr>
              )}
            </GrowingRows>
          </tbody>
        </table>
      </section>
      <section className={cardCls}>
        <h2 className="border-slate-200 border-b px-4 py-2 font-medium text-sm">{terminalText(lang, 'silent')}</h2>
        {silent.length === 0 && none}
        <ul className="divide-y divide-slate-100">
          {silent.map(({ id, name, last_seen }) => (
            <li key={id} data-testid={`offline-${id}`} className="px-4 py-2 text-sm">
              {name} —{' '}
              {last_seen ? <bdi dir="ltr">{riyadhTimestamp(last_seen).slice(0, 16)}</bdi> : terminalText(lang, 'never')}
            </li>
          ))}
        </ul>
      </section>
      {change && (
        <HolderDialog {...change} device={deviceOf(change.number)} onChanged={renew} onClose={() => setChange(null)} />
      )}
      <LinkedNumbers devices={devices} linked={linked.figures ?? []} onChanged={renew} />
    </div>
  )
}
