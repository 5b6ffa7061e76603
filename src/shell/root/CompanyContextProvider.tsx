import { type ReactNode, useEffect, useMemo, useRef } from 'react'
import { answersInOrder } from '../../foundation/backend/answersInOrder'
import type { supabase } from '../../foundation/backend/client'
import { createStore, useStore } from '../../foundation/store'
import {
  type CompanyChoice,
  CompanyContext,
  type CompanyContextValue,
  chooseCompany,
  eligibleCompanies,
  isId,
  NOTHING_CHOSEN,
} from './companyContext'
import { forgetAllChoices, keepChoice, readChoice, tabStorage } from './companyStorage'

type Client = typeof supabase

/** One user's companies, and which of them is selected. */
function createChoice(userId: string, client: Client, storage: Storage | null) {
  const choice = createStore<CompanyChoice>({ ...NOTHING_CHOSEN, status: 'LOADING' })
  const answers = answersInOrder()

  async function load() {
    const counts = answers.ask()
    if (choice.get().status === 'ERROR') choice.set({ status: 'LOADING' })
    const [memberships, companies] = await Promise.all([
      client.from('company_members').select('company_id, user_id, status, is_company_admin').eq('user_id', userId),
      client.from('companies').select('id, code, legal_name, trade_name, status').eq('status', 'active'),
    ])
    const failed = memberships.error !== null || companies.error !== null
    if (!counts(failed)) return
    if (failed) {
      choice.set({ ...NOTHING_CHOSEN, status: 'ERROR', error: 'company_context_query_failed' })
      return
    }
    const next = chooseCompany(
      eligibleCompanies(userId, companies.data, memberships.data),
      choice.get().selectedCompanyId,
      readChoice(storage, userId),
    )
    keepChoice(storage, userId, next.selectedCompanyId)
    choice.set(next)
  }

  return {
    choice,
    load,
    forgetAnswers: answers.forget,
    select(id: string): boolean {
      if (!choice.get().companies.some(company => company.id === id)) return false
      keepChoice(storage, userId, id)
      choice.set({ status: 'READY', selectedCompanyId: id, error: null })
      return true
    },
  }
}

const INERT = createStore(NOTHING_CHOSEN)
const watchedClients = new WeakSet<Client>()

interface CompanyContextProviderProps {
  session: { user: { id: string } } | null
  client: Client
  enabled?: boolean
  /** Null keeps choices in memory only. */
  storage?: Storage | null
  children: ReactNode
}

/** Finds the companies that the signed-in user may work in, and remembers the chosen one in this tab. */
export function CompanyContextProvider({
  session,
  client,
  enabled = true,
  storage = tabStorage(),
  children,
}: CompanyContextProviderProps) {
  const userId = isId(session?.user.id) ? session.user.id : null
  const previousUser = useRef(userId)
  const choice = useMemo(
    () => (enabled && userId ? createChoice(userId, client, storage) : null),
    [enabled, userId, client, storage],
  )

  useEffect(() => {
    if (watchedClients.has(client)) return
    watchedClients.add(client)
    client.auth.onAuthStateChange(event => {
      if (event === 'SIGNED_OUT') forgetAllChoices(storage)
    })
  }, [client, storage])

  useEffect(() => {
    if (previousUser.current && previousUser.current !== userId) keepChoice(storage, previousUser.current, null)
    previousUser.current = userId
  }, [userId, storage])

  useEffect(() => {
    if (!choice) return
    const whenSeenAgain = () => {
      if (document.visibilityState === 'visible') choice.load()
    }
    choice.load()
    document.addEventListener('visibilitychange', whenSeenAgain)
    return () => {
      choice.forgetAnswers()
      document.removeEventListener('visibilitychange', whenSeenAgain)
    }
  }, [choice])

  const state = useStore(choice?.choice ?? INERT, current => current)
  const value = useMemo(
    (): CompanyContextValue => ({
      ...state,
      selectedCompany: state.companies.find(({ id }) => id === state.selectedCompanyId) ?? null,
      select: id => choice?.select(id) ?? false,
      refresh: () => void choice?.load(),
    }),
    [state, choice],
  )
  return <CompanyContext value={value}>{children}</CompanyContext>
}
