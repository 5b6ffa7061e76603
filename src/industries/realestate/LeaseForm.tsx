import { useMemo, useState } from 'react'
import type { Lease, RentalUnit } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { CheckField } from '../../foundation/forms/CheckField'
import { ChoiceSelect } from '../../foundation/forms/ChoiceSelect'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { FindInput } from '../../foundation/forms/FindInput'
import { Form } from '../../foundation/forms/Form'
import { DateInput } from '../../foundation/forms/fields'
import { useNewDay } from '../../foundation/forms/newDay'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { findIn } from '../../foundation/lists/pages/useRegisterPages'
import { todayISO } from '../../foundation/text/dates'
import { fillCounts } from '../../foundation/text/fillCounts'
import { useLanguage } from '../../foundation/text/language'
import { num, SAR } from '../../foundation/text/numbers'
import { uid } from '../../foundation/text/uid'
import type { EnteredLease, ListedUnit } from './jsonColumns'
import { activeUnitPages, renterName, renterPages, unitName } from './realEstateSteps'
import { leaseInstalmentCount, rentSchedule } from './rentSchedule'
import { FREQUENCY_NAMES, realEstateText } from './texts'

/** What is let with VAT, unless somebody decides otherwise. */
const VAT_UNIT_KINDS: readonly RentalUnit['kind'][] = ['shop', 'office', 'warehouse']

const findRenters = findIn(renterPages, renterName, { key: 'created_at', dir: 'desc' })

interface LeaseFormProps {
  /** Null tells that it wasn't saved, which the user knows by then. */
  onSave: (lease: EnteredLease) => Promise<Lease | null>
  onClose: () => void
}

/** Lets a unit, and shows before what will be due when. */
export function LeaseForm({ onSave, onClose }: LeaseFormProps) {
  const { lang } = useLanguage()
  const text = (key: Parameters<typeof realEstateText>[1]) => realEstateText(lang, key)
  const [lease, setLease] = useState<EnteredLease>(() => ({
    id: uid(),
    unit_id: '',
    renter_id: '',
    start_date: todayISO(),
    months: '12',
    monthly_rent: '',
    frequency: 'monthly',
    deposit: '',
    vat_applies: false,
  }))
  const enter = (changes: Partial<EnteredLease>) => setLease({ ...lease, ...changes })
  useNewDay(start_date => enter({ start_date }))
  const [units] = useState(() => new Map<string, ListedUnit>())
  const findUnits = useMemo(() => findIn(activeUnitPages, unitName, { key: 'unit_no', dir: 'asc' }, units), [units])

  const terms = { ...lease, months: num(lease.months), monthly_rent: num(lease.monthly_rent) }
  const schedule = rentSchedule(terms)
  const total = schedule.reduce((sum, instalment) => sum + instalment.total, 0)

  function chooseUnit(unit_id: string) {
    const unit = units.get(unit_id)
    enter({
      unit_id,
      ...(unit && { vat_applies: VAT_UNIT_KINDS.includes(unit.kind) }),
      ...(unit && unit.list_rent > 0 && { monthly_rent: String(unit.list_rent) }),
    })
  }

  return (
    <Modal open wide title={text('new_lease')} onClose={onClose}>
      <Form
        id="ls"
        onSave={() => onSave({ ...terms, deposit: num(lease.deposit) })}
        check={() => {
          const fault = checkLease(terms, num(lease.deposit))
          return fault && text(fault)
        }}
        recordName={saved => {
          const { unit_label, renter_name } = saved as Lease
          return `${unit_label} — ${renter_name}`
        }}
      >
        <div className="grid gap-x-4 sm:grid-cols-2">
          <FieldLabel label={text('unit')}>
            <FindInput data-testid="ls-unit" required value={lease.unit_id} find={findUnits} onFound={chooseUnit} />
          </FieldLabel>
          <FieldLabel label={text('renter')}>
            <FindInput
              data-testid="ls-renter"
              required
              value={lease.renter_id}
              find={findRenters}
              onFound={renter_id => enter({ renter_id })}
            />
          </FieldLabel>
          <FieldLabel label={text('start')}>
            <DateInput
              data-testid="ls-start"
              required
              value={lease.start_date}
              onChange={({ target }) => enter({ start_date: target.value })}
            />
          </FieldLabel>
          <FieldLabel label={text('months')}>
            <AmountInput data-testid="ls-months" required value={lease.months} onText={months => enter({ months })} />
          </FieldLabel>
          <FieldLabel label={text('monthly_rent')}>
            <AmountInput
              data-testid="ls-rent"
              required
              value={lease.monthly_rent}
              onText={monthly_rent => enter({ monthly_rent })}
            />
          </FieldLabel>
          <FieldLabel label={text('frequency')}>
            <ChoiceSelect
              data-testid="ls-freq"
              choices={FREQUENCY_NAMES}
              value={lease.frequency}
              onChoose={frequency => enter({ frequency })}
            />
          </FieldLabel>
          <FieldLabel label={text('deposit')}>
            <AmountInput data-testid="ls-deposit" value={lease.deposit} onText={deposit => enter({ deposit })} />
          </FieldLabel>
          <CheckField
            testId="ls-vat"
            label={text('vat_applies')}
            checked={lease.vat_applies}
            onChange={vat_applies => enter({ vat_applies })}
            className="self-center"
          />
        </div>
        <p data-testid="ls-preview" className="rounded-lg bg-slate-50 p-3 text-sm">
          {[
            `${text('schedule_preview')}: ${fillCounts(text('instalments'), { n: schedule.length })}`,
            `${text('contract_total')}: ${SAR(total)}`,
            ...schedule.slice(0, 1).map(({ due_date }) => `${text('due_date')}: ${due_date}`),
          ].join(' · ')}
        </p>
      </Form>
    </Modal>
  )
}

/** The first thing that is wrong with the terms; whether the unit is free then, only the server knows. */
function checkLease(
  { months, monthly_rent, frequency }: Pick<Lease, 'months' | 'monthly_rent' | 'frequency'>,
  deposit: number,
) {
  if (!Number.isInteger(months) || months < 1 || months > 120) return 'bad_months'
  if (!(monthly_rent > 0)) return 'bad_rent'
  if (deposit < 0) return 'bad_deposit'
  return leaseInstalmentCount(months, frequency) > 0 ? null : 'lease_uneven'
}
