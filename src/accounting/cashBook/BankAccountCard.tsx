import { Pencil, Trash2 } from 'lucide-react'
import type { BankAccount } from '../../foundation/backend/schema'
import { Sparkline } from '../../foundation/charts/Sparkline'
import { cardCls, iconBtnCls } from '../../foundation/kit/theme'
import { groupIban } from '../../foundation/reference/banks'
import { useLanguage } from '../../foundation/text/language'
import { SAR } from '../../foundation/text/numbers'
import { cashBookText } from './texts'
import type { AccountFigures } from './treasury'

interface BankAccountCardProps {
  account: BankAccount
  /** Undefined until they are known. */
  figures: AccountFigures | undefined
  monthlySpending: number
  onEdit: () => void
  onDelete: () => void
}

/** A bank account: what stands on it, what moved, and for how long it lasts. */
export function BankAccountCard({ account, figures, monthlySpending, onEdit, onDelete }: BankAccountCardProps) {
  const { t, lang } = useLanguage()
  const { bank_name, iban, swift_code } = account
  const money = (amount: number | undefined) => (amount === undefined ? '—' : SAR(amount))
  const editLabel = `${t('edit')}: ${bank_name}`
  const deleteLabel = `${t('delete')}: ${bank_name}`
  const stats = [
    [t('debit_total'), money(figures?.incoming)],
    [t('credit_total'), money(figures && -figures.outgoing)],
    [cashBookText(lang, 'last_movement'), figures?.last_date ?? '-'],
    [t('needs_review_count'), figures?.unreconciled ?? '—'],
  ]
  return (
    <li className={`${cardCls} grid min-w-0 content-start gap-3 p-4`}>
      <div className="flex items-start gap-2">
        <div className="min-w-0 grow">
          <h3 className="break-words font-semibold text-slate-900 leading-6">
            <bdi>{bank_name}</bdi>
          </h3>
          <p className="flex flex-wrap gap-x-4 text-slate-600 text-xs leading-5">
            <bdi dir="ltr">{groupIban(iban) || '-'}</bdi>
            <bdi dir="ltr">{swift_code || '-'}</bdi>
          </p>
        </div>
        <button
          type="button"
          data-testid="bank-edit"
          title={editLabel}
          aria-label={editLabel}
          onClick={onEdit}
          className={iconBtnCls}
        >
          <Pencil aria-hidden className="size-4" />
        </button>
        <button
          type="button"
          data-testid="bank-delete-btn"
          title={deleteLabel}
          aria-label={deleteLabel}
          onClick={onDelete}
          className={iconBtnCls}
        >
          <Trash2 aria-hidden className="size-4" />
        </button>
      </div>
      <p className={`font-semibold text-2xl leading-8 ${Number(figures?.balance) < 0 ? 'text-rose-700' : ''}`}>
        {money(figures?.balance)}
      </p>
      <dl data-testid="bank-card-stats" className="grid grid-cols-2 gap-x-4 gap-y-2 text-sm">
        {stats.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="text-slate-600 text-xs leading-5">{label}</dt>
            <dd className="text-slate-900">
              <bdi dir="ltr">{value}</bdi>
            </dd>
          </div>
        ))}
      </dl>
      <div
        title={t('cash_reserve_ratio_note')}
        className="flex items-center gap-3 border-slate-100 border-t pt-3 text-slate-600 text-xs leading-5"
      >
        <span className="min-w-0 grow">{t('cash_reserve_ratio')}</span>
        <strong dir="ltr" data-testid="bank-cover" className="font-semibold text-slate-900 text-sm">
          {figures && monthlySpending > 0 ? (figures.balance / monthlySpending).toFixed(1) : '-'}
        </strong>
        {figures && <Sparkline data={figures.activity} />}
      </div>
    </li>
  )
}
