/*
 * Lets the user tick the employees of a zone in a list that can be searched. The parent owns the
 * chosen ids and gets a whole new list with each tick, while this component keeps only the search
 * text and the ids that were chosen when it was mounted. Those decide the order, so a form for
 * another zone has to mount it anew.
 */
import { useMemo, useState } from 'react'
import type { Employee } from '../../foundation/backend/schema'
import { CheckField } from '../../foundation/forms/CheckField'
import { ScrollArea } from '../../foundation/kit/screens/ScrollArea'
import { SearchBox } from '../../foundation/lists/filters/SearchBox'
import { calledAmong } from '../../foundation/records/namesakes'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { textSearch } from '../../foundation/text/textSearch'
import { siteText } from './texts'

/** As many as somebody looks through before searching. */
const SHOWN = 60

interface EmployeesOfZoneProps {
  employees: Employee[]
  /**
   * Ids of employees. An empty list puts no limit on who may check in.
   */
  chosen: string[]
  onChange: (chosen: string[]) => void
}

/** Who may check in at a zone; nobody chosen means everybody. */
export function EmployeesOfZone({ employees, chosen, onChange }: EmployeesOfZoneProps) {
  const { lang } = useLanguage()
  const [sought, setSought] = useState('')
  /** Those who were chosen stand first, and nobody moves while he is ticked. */
  const [first] = useState(() => new Set(chosen))

  // Somebody inactive is offered only if he was chosen at the start, as his tick could not be seen
  // or taken away otherwise. A missing active counts as active.
  const offered = useMemo(() => {
    const present = employees.filter(({ id, active }) => active !== false || first.has(id))
    // Keeps the given order within both groups: A, B, C with C chosen becomes C, A, B.
    return [...present.filter(({ id }) => first.has(id)), ...present.filter(({ id }) => !first.has(id))]
  }, [employees, first])
  // Searches the same name that the row shows, followed by the department, so either one finds a
  // person.
  const search = useMemo(
    () => textSearch(offered.map(person => `${calledAmong(offered, person)} ${person.department ?? ''}`)),
    [offered],
  )
  // Holds places in offered, not employees, so it must be read against the same list. With 75
  // found, 60 are drawn and the line below says that 15 more are there. Ticks of people who are
  // not drawn are kept, because onChange adds to or filters chosen itself.
  const found = search(sought, offered.length)

  return (
    <fieldset data-testid="zone-emps" className="mb-4 min-w-0">
      <legend className="mb-1.5 text-sm font-medium text-slate-600">{siteText(lang, 'employees')}</legend>
      {/* Tells the form around of a tick that was only taken away. */}
      <input type="hidden" value={chosen.join()} />
      {offered.length > 8 && (
        <SearchBox
          testId="zone-emps-search"
          value={sought}
          onChange={setSought}
          placeholder={siteText(lang, 'find_employee')}
        />
      )}
      <ScrollArea className="mt-1.5 max-h-44 rounded-lg border border-slate-200 px-3">
        {found.slice(0, SHOWN).map(place => {
          const { id, department } = offered[place]
          return (
            <CheckField
              key={id}
              testId={`zone-emp-${id}`}
              label={
                <>
                  <bdi>{calledAmong(offered, offered[place])}</bdi> <bdi className="text-slate-500">{department}</bdi>
                </>
              }
              checked={chosen.includes(id)}
              onChange={ticked => onChange(ticked ? [...chosen, id] : chosen.filter(other => other !== id))}
              className="py-1!"
            />
          )
        })}
        {found.length > SHOWN && (
          <p className="py-1.5 text-slate-500 text-sm">
            {fillTemplate(siteText(lang, 'more_employees'), { n: found.length - SHOWN })}
          </p>
        )}
      </ScrollArea>
    </fieldset>
  )
}
