import { type ComponentType, useState } from 'react'
import { FieldLabel } from '../foundation/kit/FieldLabel'
import { DateInput, DateTimeInput, MonthInput, PasswordInput } from '../foundation/kit/fields'
import { inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { useSay } from './useSay'

type Field = ComponentType<{ value: string; onChange: (change: { target: { value: string } }) => void }>

/** A field with the value that it last sent. */
function Kept({ label, start, Field }: { label: string; start: string; Field: Field }) {
  const [value, setValue] = useState(start)
  return (
    <FieldLabel label={label}>
      <Field value={value} onChange={({ target }) => setValue(target.value)} />
    </FieldLabel>
  )
}

export function FieldsPart() {
  const { t } = useLanguage()
  const say = useSay()
  return (
    <form className="grid gap-x-5 sm:grid-cols-2 lg:grid-cols-3" onSubmit={event => event.preventDefault()}>
      <FieldLabel label={t('name')}>
        <input className={inputCls} placeholder={say('اسم العميل كما في السجل', 'As registered')} />
      </FieldLabel>
      <FieldLabel label={t('phone')}>
        <input className={inputCls} dir="ltr" inputMode="tel" defaultValue="+966 55 123 4567" />
      </FieldLabel>
      <FieldLabel label={t('status')}>
        <select className={inputCls}>
          <option>{say('مستحقة', 'Due')}</option>
          <option>{say('مدفوعة', 'Paid')}</option>
        </select>
      </FieldLabel>
      <Kept label={t('date')} start="2026-10-15" Field={DateInput} />
      <Kept label={t('month')} start="2026-10" Field={MonthInput} />
      <Kept label={say('موعد التسليم', 'Delivery')} start="2026-10-15T14:30" Field={DateTimeInput} />
      <Kept label={say('تاريخ غير محدد', 'No date yet')} start="" Field={DateInput} />
      <Kept label={t('password')} start="secret" Field={PasswordInput} />
      <FieldLabel label={say('حقل مقفل', 'Disabled')}>
        <input className={inputCls} disabled defaultValue="INV-2026-00042" dir="ltr" />
      </FieldLabel>
      <FieldLabel label={say('قيمة غير صحيحة', 'Wrong value')}>
        <input className={inputCls} aria-invalid defaultValue="3000" dir="ltr" />
      </FieldLabel>
      <FieldLabel label={say('ملاحظات', 'Notes')}>
        <textarea className={inputCls} rows={2} />
      </FieldLabel>
    </form>
  )
}
