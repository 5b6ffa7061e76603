import { useRef, useState } from 'react'
import type { ClinicService, Doctor, Patient } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { listState } from '../../foundation/backend/useTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { CrudListScreen } from '../../foundation/lists/crud/CrudListScreen'
import type { CrudField, FormValues } from '../../foundation/lists/crud/crudSpec'
import { useRegisterPages } from '../../foundation/lists/pages/useRegisterPages'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { type Bilingual, useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { ACTIVE, dimmed, editing, isNamed, NAME, NO_DATA, PHONE, tick } from '../frame/registers'
import { useCanEdit } from '../frame/sectors'
import { addPatient, changePatient, deletePatient, doctorTable, patientPages, serviceTable } from './clinicSteps'
import { clinicText } from './texts'

const DUPLICATE = { ar: 'الاسم أو رقم الملف مكرر', en: 'Duplicate name or file number' }

export function DoctorsTab() {
  const canEdit = useCanEdit('clinic')
  const { rows, ...source } = useKeptTable(doctorTable)
  return (
    <CrudListScreen
      id="dr"
      title={{ ar: 'الأطباء', en: 'Doctors' }}
      newLabel={{ ar: 'طبيب جديد', en: 'New doctor' }}
      {...listState(source)}
      canCreate={canEdit}
      fields={DOCTOR_FIELDS}
      validate={(entered, row) => (isNamed(entered.name, rows, row?.id) ? DUPLICATE : null)}
      rows={rows}
      columns={DOCTOR_COLUMNS}
      searchKeys={['name', 'specialty']}
      rowClass={dimmed}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(doctor, row) => (row ? source.updateRow(row.id, doctor) : source.insertRow(doctor))}
      onDelete={canEdit ? ({ id }) => source.deleteRow(id) : undefined}
    />
  )
}

const DOCTOR_FIELDS = [
  { key: 'name', label: NAME, required: true },
  { key: 'specialty', label: { ar: 'التخصص', en: 'Specialty' } },
  { key: 'active', label: ACTIVE, type: 'yes_no', default: true },
] satisfies CrudField<Doctor>[]

const DOCTOR_COLUMNS: ReportColumn<Doctor>[] = [
  { key: 'name', label: NAME, strong: true },
  { key: 'specialty', label: { ar: 'التخصص', en: 'Specialty' }, text: ({ specialty }) => specialty || '—' },
  { key: 'active', label: ACTIVE, text: ({ active }) => tick(active) },
]

export function ServicesTab() {
  const canEdit = useCanEdit('clinic')
  const { rows, ...source } = useKeptTable(serviceTable)
  return (
    <CrudListScreen
      id="sv"
      title={{ ar: 'الخدمات', en: 'Services' }}
      newLabel={{ ar: 'خدمة جديدة', en: 'New service' }}
      {...listState(source)}
      canCreate={canEdit}
      fields={SERVICE_FIELDS}
      validate={(entered, row) => checkService(entered) ?? (isNamed(entered.name, rows, row?.id) ? DUPLICATE : null)}
      rows={rows}
      columns={SERVICE_COLUMNS}
      searchKeys={['name']}
      rowClass={dimmed}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(service, row) => (row ? source.updateRow(row.id, service) : source.insertRow(service))}
      onDelete={canEdit ? ({ id }) => source.deleteRow(id) : undefined}
    />
  )
}

function checkService({ price, duration_min }: FormValues): Bilingual | null {
  if (num(price) < 0) return { ar: 'سعر غير صالح', en: 'Invalid price' }
  const isLength = num(duration_min) >= 5 && num(duration_min) <= 480 && Number.isInteger(num(duration_min))
  return isLength ? null : { ar: 'المدة من 5 إلى 480 دقيقة', en: 'Duration must be 5 to 480 minutes' }
}

const PRICE = { ar: 'السعر (قبل الضريبة)', en: 'Price (before VAT)' }
const DURATION = { ar: 'المدة (دقيقة)', en: 'Duration (min)' }
const EXEMPT = { ar: 'معفى من الضريبة', en: 'VAT exempt' }

const SERVICE_FIELDS = [
  { key: 'name', label: NAME, required: true },
  { key: 'price', label: PRICE, type: 'number', required: true },
  { key: 'duration_min', label: DURATION, type: 'number', required: true, default: 15 },
  { key: 'vat_exempt', label: EXEMPT, type: 'yes_no' },
  { key: 'active', label: ACTIVE, type: 'yes_no', default: true },
] satisfies CrudField<ClinicService>[]

const SERVICE_COLUMNS: ReportColumn<ClinicService>[] = [
  { key: 'name', label: NAME, strong: true },
  { key: 'price', label: PRICE, type: 'money', card: 'figure' },
  { key: 'duration_min', label: DURATION, type: 'num' },
  { key: 'vat_exempt', label: EXEMPT, text: ({ vat_exempt }) => tick(vat_exempt) },
]

/** Who comes to the clinic: administrative data only. */
export function PatientsTab() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('clinic')
  const { register, summary, take } = useRegisterPages(patientPages)
  /** The latest number that the server named as the next one: the list is asked again also while a form is open. */
  const [next, setNext] = useState('')
  if (summary && summary.next !== next) setNext(summary.next)
  const offered = useRef('')
  return (
    <CrudListScreen
      id="pt"
      title={{ ar: 'المرضى', en: 'Patients' }}
      newLabel={{ ar: 'مريض جديد', en: 'New patient' }}
      {...register}
      canCreate={canEdit && next !== ''}
      banner={
        <Notice tone="info" testId="pt-privacy">
          {clinicText(lang, 'privacy')}
        </Notice>
      }
      fields={PATIENT_FIELDS}
      prefill={() => {
        offered.current = next
        return { file_no: next }
      }}
      columns={PATIENT_COLUMNS}
      searchKeys={['file_no', 'name', 'phone']}
      emptyText={NO_DATA}
      rowActions={editing(canEdit)}
      onSave={(patient, row) => {
        if (row) return take<unknown>(changePatient(row.id, patient))
        // A colleague may have registered somebody meanwhile: the server gives the number that is next by then.
        return take(addPatient(patient.file_no === offered.current ? { ...patient, file_no: '' } : patient))
      }}
      onDelete={canEdit ? ({ id }) => take(deletePatient(id)) : undefined}
    />
  )
}

const FILE_NO = { ar: 'رقم الملف', en: 'File no.' }

const PATIENT_FIELDS = [
  { key: 'file_no', label: FILE_NO, required: true },
  { key: 'name', label: NAME, required: true },
  { key: 'phone', label: PHONE, type: 'tel' },
  { key: 'notes', label: { ar: 'ملاحظات إدارية', en: 'Administrative notes' }, type: 'textarea' },
] satisfies CrudField<Patient>[]

const PATIENT_COLUMNS: ReportColumn<Patient>[] = [
  { key: 'file_no', label: FILE_NO, ltr: true },
  { key: 'name', label: NAME, strong: true, card: 'name' },
  { key: 'phone', label: PHONE, ltr: true, text: ({ phone }) => phone || '—' },
]
