import { Store } from 'lucide-react'
import type { Branch } from '../../foundation/backend/schema'
import { Notice } from '../../foundation/kit/notices/Notice'
import { cardCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import type { RegisterGrant } from '../backOffice/access/registerGrants'
import { screenText } from './texts'

interface RegisterChoiceProps {
  grants: readonly RegisterGrant[]
  branches: readonly Branch[]
  onChoose: (id: string) => void
}

export function RegisterChoice({ grants, branches, onChoose }: RegisterChoiceProps) {
  const { lang } = useLanguage()
  return (
    <section data-testid="pos-pick-register" className={`${cardCls} mx-auto mt-6 max-w-xl p-5 sm:mt-12 sm:p-7`}>
      <h2 className="mb-4 text-center font-semibold text-slate-900 text-xl">{screenText(lang, 'choose_register')}</h2>
      {grants.length === 0 && (
        <Notice tone="warn" testId="pos-no-access">
          {screenText(lang, 'no_access')}
        </Notice>
      )}
      <div className="grid gap-2.5">
        {grants.map(({ reg }) => (
          <button
            key={reg.id}
            type="button"
            data-testid={`pick-${reg.code}`}
            onClick={() => onChoose(reg.id)}
            className="flex min-h-16 cursor-pointer items-center gap-3.5 rounded-xl border border-slate-300 px-4 py-2.5 text-start transition-colors hover:border-brand hover:bg-brand-tint"
          >
            <Store aria-hidden className="size-6 shrink-0 text-brand" />
            <span className="min-w-0">
              <b className="block font-semibold text-slate-900">
                <bdi dir="ltr">{reg.code}</bdi> · <bdi>{reg.name}</bdi>
              </b>
              <span className="block text-slate-600 text-sm">
                <bdi>{branches.find(({ id }) => id === reg.branch_id)?.name}</bdi>
              </span>
            </span>
          </button>
        ))}
      </div>
    </section>
  )
}
