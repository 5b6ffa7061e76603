import type { Page } from 'playwright-core'
import { type App, PASSWORD } from './app'

/** Signs in to the operator's console. */
export async function signConsole(page: Page, email: string, password = PASSWORD): Promise<void> {
  await page.getByTestId('login-email').fill(email)
  await page.getByTestId('login-password').fill(password)
  await page.getByTestId('login-submit').click()
}

/** The operator has told who he is: without that nothing is issued in his name. */
export const ownSeller = ({ backend }: App) =>
  backend.db.exec(`insert into platform_settings (id, publisher_info)
    values ('main', '{"cr_number": "7012345678", "vat_number": "310000000000003"}')`)
