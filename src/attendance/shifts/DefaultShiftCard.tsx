/*
 * Shows the company-wide assignment that holds today and lets another shift be put in its place.
 * The assignments give the current row, and the shifts or the rotations give its name. Applying a
 * choice inserts a new assignment; as the rows come from a shared table, the card then shows the
 * new default without keeping a copy of its own.
 */
import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ChoiceOption } from '../../foundation/forms/ChoiceOption'
import { StepButton } from '../../foundation/forms/StepButton'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { iconBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { shiftChoice } from '../registers'
import { useShiftTable } from '../shiftTables'
import { companyDefault } from './assignmentRules'
import { shiftText } from './texts'

interface DefaultShiftCardProps {
  /**
   * Serves both to find the current default and as the first day of a new one. It has to be
   * written like 2026-10-01, since days of assignments are compared as text.
   */
  today: string
  /** What else concerns everybody's shift. */
  children?: ReactNode
}

/** The shift of everybody for whom no closer one is set. Another takes its place from today on. */
export function DefaultShiftCard({ today, children }: DefaultShiftCardProps) {
  const { t, lang } = useLanguage()
  const { rows: shifts } = useShiftTable('work_shifts')
  const { rows: rotations } = useShiftTable('shift_rotations')
  const { rows: assignments, insertRow } = useShiftTable('shift_assignments')
  // The id of the shift picked in the list. Empty means none, and keeps the apply button disabled.
  const [chosen, setChosen] = useState('')
  /** The list below comes first: each line begins short. */
  const [open, setOpen] = useState(false)

  const current = companyDefault(assignments, today)
  // A rotation goes before a shift, as in resolveShift. The search covers switched-off shifts too,
  // so a default that is no longer offered in the list keeps its name; if no row is found, a dash
  // is shown.
  const named = current?.rotation_id
    ? rotations.find(({ id }) => id === current.rotation_id)
    : shifts.find(({ id }) => id === current?.shift_id)

  // Adds a row and leaves the old one as it is, so earlier days keep their shift. With company
  // rows from 1 October and from 20 October, the first still holds on the 19th and the later one
  // wins from the 20th.
  async function apply() {
    const saved = await insertRow({ scope: 'company', shift_id: chosen, from_date: today })
    // When nothing was saved, the choice stays in the list and can be applied again.
    if (!saved) return
    tellSaved(shiftText(lang, 'company_default'))
    // Emptying the choice disables the button, so another press doesn't insert the same default
    // twice.
    setChosen('')
  }

  // On a narrow screen the list and its button are hidden until the card is opened; on a wider one
  // they are in view either way, and opening only shows the sentence in full. The data-open
  // attribute turns the arrow through the group class, so the two belong together. The children
  // show whether or not the card is open.
  return (
    <section
      data-testid="company-default"
      data-open={open}
      className="group rounded-xl border border-slate-200 bg-white px-3.5 py-1 text-sm leading-6"
    >
      <div className="flex items-center gap-x-3 max-sm:flex-wrap">
        <h3 className="shrink-0 grow font-semibold text-slate-900 sm:grow-0">{shiftText(lang, 'company_default')}</h3>
        <p className={`min-w-0 grow text-slate-600 max-sm:order-1 max-sm:basis-full ${open ? '' : 'truncate'}`}>
          {current ? (
            <>
              {shiftText(lang, 'current')}: <b data-testid="company-default-name">{named?.name ?? '—'}</b>{' '}
              {fillTemplate(shiftText(lang, 'since'), { date: ltr(current.from_date) })}.{' '}
              {shiftText(lang, 'change_default')}
            </>
          ) : (
            shiftText(lang, 'no_default')
          )}
        </p>
        <div className={`flex min-w-0 items-center gap-2 max-sm:order-2 max-sm:w-full ${open ? '' : 'max-sm:hidden'}`}>
          <select
            data-testid="company-default-shift"
            aria-label={shiftText(lang, 'shift')}
            value={chosen}
            onChange={({ target }) => setChosen(target.value)}
            className={`${inputCls} w-56! min-w-0 py-1! max-sm:grow`}
          >
            <option value="">—</option>
            {shifts
              .filter(({ active }) => active)
              .map(shift => (
                <ChoiceOption key={shift.id} value={shift.id} text={shiftChoice(shift, lang)} />
              ))}
          </select>
          <StepButton
            testId="company-default-apply"
            disabled={!chosen}
            onStep={apply}
            look={`${secondaryBtnCls} shrink-0 py-1!`}
          >
            {shiftText(lang, 'apply_to_all')}
          </StepButton>
        </div>
        <button
          type="button"
          data-testid="company-default-more"
          aria-expanded={open}
          aria-label={t('ss_more')}
          onClick={() => setOpen(!open)}
          className={`${iconBtnCls} -me-1.5 size-6! pointer-coarse:size-10!`}
        >
          <ChevronDown aria-hidden className="size-4 transition-transform group-data-[open=true]:rotate-180" />
        </button>
      </div>
      {children}
    </section>
  )
}
