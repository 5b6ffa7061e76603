/*
 * Adds a person to the targets of the report's month by name. The typed name is trimmed and
 * compared with the people already in the report; a free one goes to onSave with an amount and a
 * rate of zero, which are then changed in the table. The field is emptied once the save has
 * succeeded.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { CheckedForm } from '../../foundation/forms/CheckedForm'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { ColleagueInput } from '../../foundation/records/ColleagueInput'
import { useLanguage } from '../../foundation/text/language'
import { nameKey } from '../../foundation/text/names'
import type { SalesTargetsReport } from './jsonColumns'
import { personOf, type TargetValues } from './salesTargets'
import { targetText } from './texts'

interface NewSalespersonProps {
  report: SalesTargetsReport
  onSave: (target: TargetValues) => Promise<boolean>
}

/** Gives somebody a target who has yet to sell anything in the month. */
export function NewSalesperson({ report, onSave }: NewSalespersonProps) {
  const { lang } = useLanguage()
  const [name, setName] = useState('')
  // The parent may reload the report before onSave resolves, so the new name can be listed while
  // it still stands in the field. The flag holds back the error for that time.
  const [saving, setSaving] = useState(false)

  // Names are compared as the rows show them, so " Ali " matches the row of Ali, and the label of
  // a row without an owner counts as listed too.
  const owner_name = name.trim()
  // A second target would stand in the way of the first.
  const isListed = owner_name !== '' && report.rows.some(row => nameKey(personOf(row, lang)) === nameKey(owner_name))

  async function add() {
    if (!owner_name || isListed || saving) return
    setSaving(true)
    // A null id makes this a new target. On false the name stays in the field for another try.
    if (await onSave({ id: null, period: report.period, owner_name, target_amount: 0, commission_pct: 0 })) {
      tellSaved(owner_name)
      setName('')
    }
    setSaving(false)
  }

  return (
    <CheckedForm onSend={add} className="flex flex-wrap items-end gap-2">
      <FieldLabel
        label={targetText(lang, 'new_name')}
        error={isListed && !saving && targetText(lang, 'already_listed')}
        className="mb-0! w-full sm:w-72"
      >
        <ColleagueInput data-testid="target-new-name" value={name} onText={setName} />
      </FieldLabel>
      <button
        type="submit"
        data-testid="target-add"
        disabled={!owner_name || isListed || saving}
        className={secondaryBtnCls}
      >
        <Plus aria-hidden className="size-4" />
        {targetText(lang, 'add_person')}
      </button>
    </CheckedForm>
  )
}
