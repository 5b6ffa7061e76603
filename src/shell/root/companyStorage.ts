import { isId } from './companyContext'

const PREFIX = 'navo_erp_company_ctx:'

/** The tab's own storage; null where the browser gives none. */
export function tabStorage(): Storage | null {
  try {
    return window.sessionStorage
  } catch {
    return null
  }
}

/** The company that a user chose in this tab. */
export function readChoice(storage: Storage | null, userId: string): string | null {
  try {
    const stored = storage?.getItem(PREFIX + userId)
    return isId(stored) ? stored : null
  } catch {
    return null
  }
}

/** Without a company the user's choice is forgotten. Where nothing can be stored it lasts as long as the page. */
export function keepChoice(storage: Storage | null, userId: string, companyId: string | null): void {
  try {
    if (companyId) storage?.setItem(PREFIX + userId, companyId)
    else storage?.removeItem(PREFIX + userId)
  } catch {}
}

/** Nothing of anybody stays in the tab once somebody signed out. */
export function forgetAllChoices(storage: Storage | null): void {
  try {
    for (const key of Object.keys(storage ?? {})) {
      if (key.startsWith(PREFIX)) storage?.removeItem(key)
    }
  } catch {}
}
