/*
 * Lists the salespeople of a month and lets targets and rates be typed straight into the rows.
 * Typed text is kept apart from the report, under a key made of the row's stored values, and lies
 * over them until it is saved. A row whose text differs gets a save button, which sends both
 * values to onSave. As long as any row differs, the screen counts as unsaved, and leaving the
 * month asks first.
 */
import { useState } from 'react'
import { PercentBar } from '../../foundation/dashboard/PercentBar'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { formText } from '../../foundation/forms/formTexts'
import { StepButton } from '../../foundation/forms/StepButton'
import { useDirtyForm } from '../../foundation/forms/unsavedGuard'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { PageHeading } from '../../foundation/kit/screens/PageHeading'
import { compactBtnCls, inputCls, primaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { formatAmount, formatInt, num } from '../../foundation/text/numbers'
import type { SalesTargetFigures, SalesTargetsReport } from './jsonColumns'
import { personOf, type TargetValues } from './salesTargets'
import { targetText } from './texts'

interface SalesTargetsTableProps {
  report: SalesTargetsReport
  canEdit: boolean
  isMe: (name: string) => boolean
  onSave: (target: TargetValues) => Promise<boolean>
}

/**
 * The raw text of a row's fields. A missing field hasn't been touched, whereas an empty string was
 * typed and is kept as such.
 */
interface Typed {
  target?: string
  rate?: string
}

/** The salespeople of a month. Their targets and rates are changed where they stand. */
export function SalesTargetsTable({ report, canEdit, isMe, onSave }: SalesTargetsTableProps) {
  const { lang } = useLanguage()
  const { period, rows } = report
  // Ali with 1000 and 2 in April has the key "2026-04,1000,2,Ali". Once a reload brings 5000, his
  // key is another one, and the old text is no longer found. The owner comes last because a name
  // may contain commas and the other parts don't.
  const [typed, setTyped] = useState<Record<string, Typed>>({})
  // The owner whose row is being saved. It is compared with undefined rather than tested for
  // truth, as the owner may be an empty string.
  const [saving, setSaving] = useState<string>()
  const isEditable = ({ owner }: SalesTargetFigures) => canEdit && !isMe(owner)

  // What was typed belongs to the stored values that it was to change: with others, those show again.
  const keyOf = ({ owner, target, commissionPct }: SalesTargetFigures) => [period, target, commissionPct, owner].join()
  const typedFor = (row: SalesTargetFigures) => typed[keyOf(row)] ?? {}
  // Starts from the latest state, so typing a rate keeps the target already typed in the same row.
  const type = (row: SalesTargetFigures, changes: Typed) =>
    setTyped(before => ({ ...before, [keyOf(row)]: { ...before[keyOf(row)], ...changes } }))

  // The values to save: typed text where there is some, stored values otherwise. The rate is
  // capped here and not in the field, so 150 is saved as 100.
  const valuesOf = (row: SalesTargetFigures) => {
    const { target = row.target, rate = row.commissionPct } = typedFor(row)
    return { target_amount: num(target), commission_pct: Math.min(100, num(rate)) }
  }
  // Compares with the rate before it is capped. With 100 stored, a typed 150 therefore counts as a
  // change, although 100 is what would be saved.
  const isChanged = (row: SalesTargetFigures) => {
    const { target = row.target, rate = row.commissionPct } = typedFor(row)
    return num(target) !== row.target || num(rate) !== row.commissionPct
  }
  // Holds back a save while a text isn't a number yet, such as a lone "-" or ".". An emptied field
  // passes, as Number('') is 0.
  const isReadable = (row: SalesTargetFigures) =>
    Object.values(typedFor(row)).every(text => Number.isFinite(Number(text)))
  // Covers all rows of the month, since changing the month gives up the typed text of every one of
  // them.
  useDirtyForm(rows.some(isChanged), formText(lang, 'unsaved'))

  async function save(row: SalesTargetFigures) {
    setSaving(row.owner)
    // Both values go along even when one was typed; the id is null for somebody who has no target
    // yet.
    const saved = await onSave({ id: row.targetId, period, owner_name: row.owner, ...valuesOf(row) })
    if (saved) {
      // Needed where saving leaves the stored values as they were: with 100 stored and 150 typed,
      // the key stays the same, and the 150 would go on showing with its save button. After a
      // failed save the text is kept.
      setTyped(before => ({ ...before, [keyOf(row)]: {} }))
      tellSaved(personOf(row, lang))
    }
    setSaving(undefined)
  }

  // The field name serves twice, as the key of the typed text and as the key of its label, so
  // "target" and "rate" must exist in both. During a save the fields of that row are locked, and
  // other rows can still be typed in.
  const entry = (row: SalesTargetFigures, field: keyof Typed, stored: number, testId: string) => (
    <AmountInput
      data-testid={testId}
      aria-label={`${targetText(lang, field)}: ${personOf(row, lang)}`}
      disabled={saving === row.owner}
      value={typedFor(row)[field] ?? stored}
      onText={text => type(row, { [field]: text })}
      className={`${inputCls} py-1! ${field === 'rate' ? 'w-20!' : 'w-32!'}`}
    />
  )
  const columns: ReportColumn<SalesTargetFigures>[] = [
    { key: 'owner', label: targetText(lang, 'salesperson'), strong: true, text: row => personOf(row, lang) },
    { key: 'count', label: targetText(lang, 'invoices'), type: 'num' },
    { key: 'actual', label: targetText(lang, 'sales'), type: 'money' },
    {
      key: 'target',
      label: targetText(lang, 'target'),
      type: 'money',
      value: row => row.target,
      // The stored number is handed over as the fallback, so clearing the typed text brings it
      // back into the field.
      render: row => (isEditable(row) ? entry(row, 'target', row.target, 'target-input') : formatAmount(row.target)),
    },
    {
      key: 'pct',
      label: targetText(lang, 'achieved'),
      type: 'pct',
      value: row => row.pct,
      render: row => <Achievement pct={row.pct} lang={lang} />,
    },
    {
      key: 'commissionPct',
      label: targetText(lang, 'rate'),
      type: 'pct',
      value: row => row.commissionPct,
      render: row =>
        isEditable(row)
          ? entry(row, 'rate', row.commissionPct, 'commission-input')
          : `${formatInt(row.commissionPct)}%`,
    },
    { key: 'commission', label: targetText(lang, 'commission'), type: 'money', strong: true },
  ]

  // All save buttons wait while one row is being saved, which keeps saves one at a time. The
  // user's own row has no fields to type in and so gets no button.
  return (
    <section className="grid grid-cols-1 gap-3">
      <PageHeading title={targetText(lang, 'by_person')} subtitle={targetText(lang, 'by_person_hint')} />
      <ReportTable
        id="targets"
        noExport
        noOptions
        rowKey="owner"
        rowTestId="target-row"
        columns={columns}
        rows={rows}
        empty={targetText(lang, 'no_data')}
        rowActions={
          canEdit
            ? row =>
                isChanged(row) && (
                  <StepButton
                    testId="target-save"
                    disabled={saving !== undefined || !isReadable(row)}
                    onStep={() => save(row)}
                    look={`${primaryBtnCls} ${compactBtnCls}`}
                  >
                    {targetText(lang, 'save')}
                  </StepButton>
                )
            : undefined
        }
      />
    </section>
  )
}

/** How much of a target is reached. */
function Achievement({ pct, lang }: { pct: number | null; lang: Lang }) {
  // Has to come before the comparison: null >= 100 is false, so a person without a target would be
  // shown as having missed it.
  if (pct === null) return '—'
  // Exactly 100 is met; 99.9 is not, and reads "99.9% · Not met".
  const met = pct >= 100
  return (
    <PercentBar
      percent={pct}
      colour={met ? 'bg-emerald-600' : 'bg-amber-500'}
      more={` · ${targetText(lang, met ? 'met' : 'not_met')}`}
      width="w-36"
    />
  )
}
