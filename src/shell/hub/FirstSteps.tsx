import { Banknote, BookOpenText, Building2, Check, FilePlus2, type LucideIcon, Package, Sparkles } from 'lucide-react'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { Workspace } from '../../foundation/workspace'
import { hubText } from './texts'

interface FirstStepsProps {
  done: { company: boolean; item: boolean; invoice: boolean; books: boolean; samples?: boolean }
  nav: Pick<Workspace['navigation'], 'goTo' | 'goTab'>
}

/**
 * What the owner of a new company does first: while there is nothing yet, he looks around in a sample company. The server
 * says how long it stays.
 */
export function FirstSteps({ done, nav }: FirstStepsProps) {
  const { lang } = useLanguage()
  const isEmpty = !done.item && !done.invoice && !done.books

  const step = (
    key: 'company' | 'item' | 'invoice' | 'books' | 'wages' | 'samples',
    Icon: LucideIcon,
    onClick: () => void,
    isDone = false,
  ) => (
    <li className="grid">
      <button
        type="button"
        data-testid={`first-${key}`}
        onClick={onClick}
        className="flex cursor-pointer items-start gap-3 rounded-lg border border-slate-200 p-3 text-start transition-colors hover:border-brand hover:bg-brand-tint"
      >
        <span
          className={`grid size-9 shrink-0 place-content-center rounded-lg ${isDone ? 'bg-emerald-50 text-emerald-800' : 'bg-brand-soft text-brand'}`}
        >
          {isDone ? <Check aria-hidden className="size-5" /> : <Icon aria-hidden className="size-5" />}
        </span>
        <span className="min-w-0">
          <span className="block font-medium text-slate-900">
            {hubText(lang, key)}
            {isDone && <span className="sr-only"> ({hubText(lang, 'done')})</span>}
          </span>
          <span className="block text-slate-600 text-sm">{hubText(lang, `${key}_hint`)}</span>
        </span>
      </button>
    </li>
  )

  const samples = step('samples', Sparkles, () => nav.goTab('settings', { tab: 'demo-data' }), done.samples)

  return (
    <section data-testid="first-steps" className={`${cardCls} p-4`}>
      <h2 className="mb-3 font-semibold text-slate-900">{hubText(lang, 'start')}</h2>
      <ol className="grid gap-3 sm:grid-cols-2 xl:grid-cols-3">
        {isEmpty && samples}
        {step('company', Building2, () => nav.goTab('settings', { tab: 'company' }), done.company)}
        {step('item', Package, () => nav.goTab('inventory', { tab: 'items', openForm: true }), done.item)}
        {step('invoice', FilePlus2, () => nav.goTo('invoices', { openForm: true }), done.invoice)}
        {step('books', BookOpenText, () => nav.goTab('journal', { tab: 'journal', openId: 'opening' }), done.books)}
        {step('wages', Banknote, () => nav.goTab('hr', { tab: 'payroll' }))}
        {!isEmpty && samples}
      </ol>
    </section>
  )
}
