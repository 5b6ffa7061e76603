import type { Page } from 'playwright-core'
import { PASSWORD } from './app'

/** Signs in to the operator's console. */
export async function signConsole(page: Page, email: string, password = PASSWORD): Promise<void> {
  await page.getByTestId('login-email').fill(email)
  await page.getByTestId('login-password').fill(password)
  await page.getByTestId('login-submit').click()
}
