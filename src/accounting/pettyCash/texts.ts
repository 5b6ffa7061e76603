import type { PettyCashClaim } from '../../foundation/backend/schema'
import { addRefusals } from '../../foundation/forms/saveMessages'
import type { StatusTable } from '../../foundation/records/statuses'
import { FINANCE_TEXTS } from '../../foundation/text/dictionaries/finance'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const pettyCashText = moduleTexts({
  custodies: ['العُهد', 'Custodies'],
  claims: ['المطالبات', 'Claims'],
  custody_balance: FINANCE_TEXTS.pc_err_balance,
  custody_state: FINANCE_TEXTS.pc_err_state,
})

addRefusals(pettyCashText, 'custody_balance', 'custody_state')

export const CLAIM_STATUSES: StatusTable<PettyCashClaim['status']> = {
  pending: { ar: 'قيد الاعتماد', en: 'Pending', tone: 'warn' },
  approved: { ar: 'معتمدة', en: 'Approved', tone: 'good' },
  rejected: { ar: 'مرفوضة', en: 'Rejected', tone: 'risk' },
}
