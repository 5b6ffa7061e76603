import type { SupabaseClient } from '@supabase/supabase-js'
import type { Page } from 'playwright-core'
import type { App } from './app'

export const GATE = { latitude: 24.7136, longitude: 46.6753, accuracy: 10 }

interface PhoneOptions {
  /** Where it lies; null where no satellite is seen, and nothing where its owner doesn't let pages know. */
  at?: typeof GATE | null
}

/** A new employee's phone, on which his code from the office was typed. */
export async function openPhone(
  app: App,
  office: SupabaseClient,
  values: { name: string; [column: string]: unknown },
  { at = GATE }: PhoneOptions = {},
): Promise<{ phone: Page; employee: string }> {
  const employee_code = crypto.randomUUID().slice(0, 8)
  const hired = office.from('employees').insert({ employee_code, ...values })
  const { id } = (await hired.select('id').single().throwOnError()).data
  const phone = await app.open({ lang: 'ar', width: 390 })
  await phone.context().grantPermissions(['geolocation'])
  await phone.context().setGeolocation(at)
  await phone.goto(`${app.backend.url}/m/`)
  await activatePhone(phone, office, id)
  return { phone, employee: id }
}

/** Makes a phone that is nobody's an employee's. */
export async function activatePhone(phone: Page, office: SupabaseClient, employee: string): Promise<void> {
  const { data: hired } = await office
    .from('employees')
    .select('employee_code')
    .eq('id', employee)
    .single()
    .throwOnError()
  const issued = await office.rpc('device_hr_generate_code', { p_employee_id: employee }).throwOnError()
  await phone.getByTestId('activation-employee').fill(hired.employee_code)
  await phone.getByTestId('activation-code').fill(issued.data.code)
  await phone.getByTestId('activation-submit').click()
  await phone.getByTestId('check-button').waitFor({ state: 'attached' })
}
