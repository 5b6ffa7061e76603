import { useMemo, useState } from 'react'
import type { Appointment } from '../../foundation/backend/schema'
import { useKeptTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { DateInput } from '../../foundation/forms/fields'
import { Notice } from '../../foundation/kit/notices/Notice'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import type { CrudRowAction } from '../../foundation/lists/crud/CrudRowActions'
import { PagedList } from '../../foundation/lists/pages/PagedList'
import { useRereadLists } from '../../foundation/lists/pages/useRereadLists'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { canMove, statusColumn } from '../../foundation/records/statuses'
import { todayISO } from '../../foundation/text/dates'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { useCanEdit } from '../frame/sectors'
import { BookingForm } from './BookingForm'
import {
  appointmentPages,
  bookAppointment,
  deleteAppointment,
  doctorTable,
  moveAppointment,
  serviceTable,
} from './clinicSteps'
import { APPOINTMENT_MOVES, clinicText } from './texts'
import { VisitPayment } from './VisitPayment'

/** Who comes when: today's at first. */
export function AppointmentsTab() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('clinic')
  const [day, setDay] = useState(todayISO)
  const pages = useMemo(() => appointmentPages(day), [day])
  const columns = useMemo(() => appointmentColumns(lang), [lang])
  const { version, take } = useRereadLists()
  const [booking, setBooking] = useState(false)
  const [paying, setPaying] = useState<Appointment>()
  const text = (key: Parameters<typeof clinicText>[1]) => clinicText(lang, key)
  const registers = [useKeptTable(doctorTable), useKeptTable(serviceTable)] as const
  const doctors = registers[0].rows.filter(({ active }) => active)
  const services = registers[1].rows.filter(({ active }) => active)
  const { figures: patients } = useFigures('patients_page', { p_sums: true })
  const lacksRecords = doctors.length === 0 || services.length === 0 || patients?.count === 0

  const move = (status: Appointment['status']): Pick<CrudRowAction<Appointment>, 'show' | 'onClick'> => ({
    show: visit => canEdit && canMove(APPOINTMENT_MOVES, visit.status, status),
    onClick: visit => take(moveAppointment(visit, status)),
  })

  return (
    <>
      <PagedList
        id="ap-list"
        title={text('appointments')}
        pages={pages}
        version={version}
        columns={columns}
        actions={[
          { key: 'arrive', label: text('arrive'), ...move('arrived') },
          { key: 'complete', label: text('complete'), ...move('completed'), onClick: setPaying },
          { key: 'noshow', label: APPOINTMENT_MOVES.no_show, more: true, ...move('no_show') },
          { key: 'cancel', label: text('cancel_appt'), more: true, ...move('cancelled') },
        ]}
        onDelete={canEdit ? visit => take(deleteAppointment(visit)) : undefined}
        canDelete={({ status }) => status !== 'arrived' && status !== 'completed'}
        searchHint={text('search')}
        filters={
          <>
            <DateInput
              data-testid="ap-day"
              aria-label={text('filter_date')}
              value={day}
              onChange={({ target }) => setDay(target.value)}
              className="w-40"
            />
            <button
              type="button"
              data-testid="ap-all-days"
              disabled={!day}
              onClick={() => setDay('')}
              className={secondaryBtnCls}
            >
              {text('all_days')}
            </button>
          </>
        }
        empty={text('none')}
        onNew={canEdit && !lacksRecords ? () => setBooking(true) : undefined}
        newLabel={text('new_appt')}
        notices={
          lacksRecords &&
          patients &&
          registers.every(({ connected, loading }) => connected && !loading) && (
            <Notice tone="info" testId="ap-hint">
              {text('hint_flow')}
            </Notice>
          )
        }
        foot={text('note')}
      />
      {booking && (
        <BookingForm
          doctors={doctors}
          services={services}
          day={day}
          onBook={booked => take(bookAppointment(booked))}
          onClose={() => setBooking(false)}
        />
      )}
      {paying && (
        <VisitPayment
          visit={paying}
          onPay={method => take(moveAppointment(paying, 'completed', method))}
          onClose={() => setPaying(undefined)}
        />
      )}
    </>
  )
}

const appointmentColumns = (lang: Lang): ReportColumn<Appointment>[] => [
  { key: 'start_time', label: clinicText(lang, 'time'), ltr: true },
  { key: 'appt_date', label: clinicText(lang, 'date'), type: 'date', ltr: true },
  { key: 'patient_name', label: clinicText(lang, 'patient'), strong: true, card: 'name' },
  { key: 'doctor_name', label: clinicText(lang, 'doctor') },
  { key: 'service_name', label: clinicText(lang, 'service') },
  { key: 'total', label: clinicText(lang, 'total'), type: 'money', card: 'figure' },
  { ...statusColumn(APPOINTMENT_MOVES, lang), card: 'plain' },
]
