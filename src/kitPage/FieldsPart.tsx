/*
 * Renders one sample form with text, amount, date, choice, password and checkbox fields. Values
 * that the form itself needs, such as the name and the code, are held in FieldsPart, while fields
 * whose value matters to nobody else go through Kept, which gives each its own state. A few inputs
 * are left uncontrolled. Saving only waits for a moment and sends nothing anywhere.
 */
import { type ComponentType, useState } from 'react'
import { AmountInput } from '../foundation/forms/AmountInput'
import { CheckField } from '../foundation/forms/CheckField'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { DateInput, DateTimeInput, MonthInput, PasswordInput } from '../foundation/forms/fields'
import { SelectOrAddInput } from '../foundation/forms/SelectOrAddInput'
import { cardCls, inputCls } from '../foundation/kit/theme'
import { useLanguage } from '../foundation/text/language'
import { useSay } from './useSay'

/**
 * The shape a component must have to be used in Kept: a string value and a change object of which
 * only target.value is read. A native change event fits it as well, so fields may pass on the
 * event or build a small object.
 */
type Field = ComponentType<{
  value: string
  onChange: (change: { target: { value: string } }) => void
  required?: boolean
}>

/**
 * Field has a capital letter because JSX takes a lower-case tag for an HTML element and would not
 * render the component passed in.
 */
interface KeptProps {
  label: string
  start: string
  Field: Field
  required?: boolean
}

/** A field with the value that it last sent. */
function Kept({ label, start, Field, required }: KeptProps) {
  // The start value is read on the first render only. A later change of start does not reach the
  // field unless the component is mounted anew, for instance with another key.
  const [value, setValue] = useState(start)
  return (
    <FieldLabel label={label}>
      <Field value={value} required={required} onChange={({ target }) => setValue(target.value)} />
    </FieldLabel>
  )
}

/**
 * The code that counts as used already. It is also the field's first value, so the error is
 * visible from the start.
 */
const TAKEN = 'SKU-001'

/** A page's form with every kind of field. "Save" with faults shows how they are told. */
export function FieldsPart() {
  const { t } = useLanguage()
  const say = useSay()
  // Also passed to the form as recordName, so the form's record name changes with each keystroke.
  const [name, setName] = useState('')
  // The comparison with TAKEN is exact: SKU-001 gives the error text, while SKU-0012 or sku-001
  // gives false and thus no error. It runs at each render, so the error goes and returns as the
  // user types.
  const [code, setCode] = useState(TAKEN)
  // Kept as text and not as a number, since AmountInput hands its text straight to the setter
  // through onText.
  const [price, setPrice] = useState('')
  // SelectOrAddInput calls onChange with the value itself, not with an event, so the setter can be
  // passed directly. CheckField does the same with a boolean.
  const [unit, setUnit] = useState('')
  const [taxed, setTaxed] = useState(true)
  // The promise returned by onSave resolves after 800 ms, which leaves time to see the form while
  // a save is under way. It resolves whatever the fields hold and never rejects, so a failed save
  // is not shown here. Codes, emails and invoice numbers are set to dir ltr, so they read from
  // left to right on an Arabic page too.
  return (
    <Form
      id="kit"
      recordName={name}
      onSave={() => new Promise(done => setTimeout(done, 800))}
      className={`${cardCls} p-4 sm:p-5`}
    >
      <div className="grid gap-x-5 sm:grid-cols-2 lg:grid-cols-3">
        <FieldLabel label={t('name')}>
          <input
            required
            data-testid="kit-name"
            value={name}
            onChange={({ target }) => setName(target.value)}
            className={inputCls}
            placeholder={say('اسم العميل كما في السجل', 'As registered')}
          />
        </FieldLabel>
        <FieldLabel
          label={t('code')}
          hint={say('مُولَّد تلقائياً، ويمكن تعديله', 'Made for you, and yours to change')}
          error={code === TAKEN && say('هذا الرمز مستخدم لصنف آخر', 'Another item has this code')}
        >
          <input
            dir="ltr"
            data-testid="kit-code"
            value={code}
            onChange={({ target }) => setCode(target.value)}
            className={inputCls}
          />
        </FieldLabel>
        <FieldLabel label={say('السعر', 'Price')}>
          <AmountInput data-testid="kit-price" required value={price} onText={setPrice} />
        </FieldLabel>
        <Kept label={t('date')} start="2026-10-15" required Field={DateInput} />
        <Kept label={say('تاريخ غير محدد', 'No date yet')} start="" Field={DateInput} />
        <Kept label={t('month')} start="2026-10" Field={MonthInput} />
        <Kept label={say('موعد التسليم', 'Delivery')} start="2026-10-15T14:30" Field={DateTimeInput} />
        <FieldLabel label={t('status')}>
          <select className={inputCls}>
            <option>{say('مستحقة', 'Due')}</option>
            <option>{say('مدفوعة', 'Paid')}</option>
          </select>
        </FieldLabel>
        <FieldLabel label={t('uom_label')}>
          <SelectOrAddInput
            value={unit}
            onChange={setUnit}
            options={[t('uom_piece'), t('uom_box')]}
            addLabel={say('وحدة جديدة', 'New unit')}
            placeholder={t('uom_label')}
          />
        </FieldLabel>
        <FieldLabel label={t('email')}>
          <input type="email" dir="ltr" className={inputCls} placeholder="name@company.com" />
        </FieldLabel>
        <Kept label={t('password')} start="secret" Field={PasswordInput} />
        <FieldLabel label={say('حقل مقفل', 'Disabled')}>
          <input className={inputCls} disabled defaultValue="INV-2026-00042" dir="ltr" />
        </FieldLabel>
        <CheckField
          checked={taxed}
          onChange={setTaxed}
          label={say('السعر شامل الضريبة', 'The price includes VAT')}
          className="mb-4 self-end"
        />
        <FieldLabel label={say('ملاحظات', 'Notes')} className="col-span-full">
          <textarea className={inputCls} rows={2} />
        </FieldLabel>
      </div>
    </Form>
  )
}
