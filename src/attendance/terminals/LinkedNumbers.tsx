/*
 * Lists the numbers that already have a holder, with a search once there are more than ten, and
 * lets each be passed to somebody else. Choosing a person saves nothing yet: it only fills
 * `change`, which opens `HolderDialog` for the date, and that dialog makes the call and reports
 * through `onChanged`. The rows come from the parent, so a new holder appears only once the parent
 * hands down a fresh `linked`.
 */
import { useState } from 'react'
import type { AttDevice } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { cardCls } from '../../foundation/kit/theme'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { GrowingRows } from '../../foundation/lists/table/GrowingRows'
import { PersonInput } from '../../foundation/records/PersonInput'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { plain } from '../../foundation/text/textSearch'
import type { LinkedNumber } from '../storedDays'
import { HolderDialog } from './HolderDialog'
import { terminalText } from './texts'

interface LinkedNumbersProps {
  devices: readonly AttDevice[]
  linked: readonly LinkedNumber[]
  onChanged: () => void
}

/**
 * A number is told apart only together with its terminal: number 7 on devices `a` and `b` gives `a
 * 7` and `b 7`. The same key marks the row that is being typed into.
 */
const keyOf = ({ device_id, device_user_id }: LinkedNumber) => `${device_id} ${device_user_id}`

/** Whose the numbers on the terminals are, also where nobody said so: pay follows from it. */
export function LinkedNumbers({ devices, linked, onChanged }: LinkedNumbersProps) {
  const { lang } = useLanguage()
  const { rows: employees } = useSharedTable('employees')
  const [query, setQuery] = useState('')
  /** The number whose field is being typed into. */
  const [typing, setTyping] = useState('')
  // The handover that waits for its date; null means that no dialog is open.
  const [change, setChange] = useState<{ number: LinkedNumber; id: string; name: string } | null>(null)

  const names = new Map(employees.map(({ id, name }) => [id, name]))
  // The query and the row text both go through `plain`, so they are compared in the same form. An
  // empty query leaves every row in, because every string includes the empty one.
  const sought = plain(query.trim())
  // Number and name are searched as one text. A holder who isn't among the loaded employees can
  // still be found by number.
  const rows = linked.filter(({ device_user_id, employee_id }) =>
    plain(`${device_user_id} ${names.get(employee_id) ?? ''}`).includes(sought),
  )
  const deviceOf = ({ device_id }: LinkedNumber) => devices.find(({ id }) => id === device_id)?.name ?? '—'

  // This has to stay below the hooks, which must run in the same order on each render. It looks at
  // `linked` and not at `rows`, so a search without a match doesn't take the search box away with
  // the list.
  if (linked.length === 0) return null
  return (
    <section className={`${cardCls} lg:col-start-1`}>
      <div className="flex flex-wrap items-center justify-between gap-2 border-slate-200 border-b px-4 py-2">
        <h2 className="font-medium text-sm">{terminalText(lang, 'linked_numbers')}</h2>
        {linked.length > 10 && (
          <SearchBox
            testId="linked-search"
            value={query}
            onChange={setQuery}
            placeholder={terminalText(lang, 'find_number')}
          />
        )}
      </div>
      <table className="w-full text-sm">
        <tbody className="divide-y divide-slate-100">
          <GrowingRows rows={rows} width={2} atOnce={50}>
            {number => (
              <tr key={keyOf(number)}>
                <th scope="row" className="px-4 py-2">
                  <bdi dir="ltr" className="font-medium">
                    #{number.device_user_id}
                  </bdi>
                  <span className="block text-slate-600 text-xs">{deviceOf(number)}</span>
                  {number.from_date && (
                    <span className="block whitespace-nowrap text-slate-600 text-xs">
                      {fillTemplate(terminalText(lang, 'since'), { date: ltr(number.from_date) })}
                    </span>
                  )}
                </th>
                <td className="w-3/5 px-4 py-2">
                  <PersonInput
                    kind="employee"
                    data-testid={`linked-${number.device_user_id}`}
                    aria-label={fillTemplate(terminalText(lang, 'holder'), { number: number.device_user_id })}
                    placeholder={terminalText(lang, 'link')}
                    value={typing === keyOf(number) ? '' : number.employee_id}
                    onChoose={(id, name) => {
                      // An empty id means that nobody is chosen at the moment, so this row's value
                      // becomes empty instead of jumping back to the present holder. Once a person
                      // is chosen, or the field is left, the mark is cleared and the field gets
                      // the stored holder again, also while the dialog is open or after it was
                      // closed without saving.
                      setTyping(id ? '' : keyOf(number))
                      if (id) setChange({ number, id, name })
                    }}
                    onBlur={() => setTyping('')}
                  />
                </td>
              </tr>
            )}
          </GrowingRows>
        </tbody>
      </table>
      {change && (
        <HolderDialog
          {...change}
          device={deviceOf(change.number)}
          onChanged={onChanged}
          onClose={() => setChange(null)}
        />
      )}
    </section>
  )
}
