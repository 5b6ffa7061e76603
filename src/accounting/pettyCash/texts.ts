import { addRefusals } from '../../foundation/forms/saveMessages'
import { FINANCE_TEXTS } from '../../foundation/text/dictionaries/finance'
import { moduleTexts } from '../../foundation/text/moduleTexts'

export const pettyCashText = moduleTexts({
  custodies: ['العُهد', 'Custodies'],
  claims: ['المطالبات', 'Claims'],
  pending: ['قيد الاعتماد', 'Pending'],
  approved: ['معتمدة', 'Approved'],
  rejected: ['مرفوضة', 'Rejected'],
  custody_balance: FINANCE_TEXTS.pc_err_balance,
  custody_state: FINANCE_TEXTS.pc_err_state,
})

addRefusals(pettyCashText, 'custody_balance', 'custody_state')
