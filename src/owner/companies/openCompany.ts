import { createStore } from '../../foundation/store'

export const COMPANY_TABS = ['access', 'zatca', 'contact'] as const
export type CompanyTab = (typeof COMPANY_TABS)[number]

/** The company that lies open over the panels. */
export const openedCompany = createStore<{ id: string | null; tab: CompanyTab }>({ id: null, tab: 'access' })

export const openCompany = (id: string, tab: CompanyTab): void => openedCompany.set({ id, tab })
export const closeCompany = (): void => openedCompany.set({ id: null })
