import { type FormEvent, useState } from 'react'
import type { TakeStep } from '../../foundation/backend/lostAnswers'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { StepButton } from '../../foundation/forms/StepButton'
import { beginStep } from '../../foundation/kit/presses/meantPress'
import { useAboutRecord } from '../../foundation/kit/presses/recordAround'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { type Collection, collectInstallment } from './installmentSteps'
import type { DueInstallment } from './jsonColumns'
import { installmentText } from './texts'

interface CollectFormProps {
  due: DueInstallment
  /** Takes a step, and shows what came of it. */
  take: TakeStep
  /** Takes a receipt back, where the user may. */
  onTakeBack?: (receipt: string) => Promise<unknown>
}

const fieldCls = `${inputCls} py-1! text-xs! pointer-coarse:min-h-9!`

/** Takes the money for an instalment. It starts anew once something was collected. */
export function CollectForm({ due, take, onTakeBack }: CollectFormProps) {
  const { lang } = useLanguage()
  const [collection, setCollection] = useState<Collection>(() => ({ id: uid(), amount: due.remaining, method: 'cash' }))
  const [busy, setBusy] = useState(false)
  const about = useAboutRecord()

  async function collect(event: FormEvent) {
    event.preventDefault()
    const end = beginStep()
    setBusy(true)
    const wayBack = onTakeBack && ((receipt: string) => take(onTakeBack(receipt)))
    const collected = await take(collectInstallment(due, collection, wayBack))
    // Otherwise it waits for what is left now.
    if (!collected) setBusy(false)
    end()
  }

  return (
    <form noValidate onSubmit={collect} className="flex items-center justify-end gap-1.5">
      <div className="w-24">
        <AmountInput
          {...about('amount')}
          signed // Whoever means to give money back is refused.
          data-testid={`inst-amt-${due.id}`}
          aria-label={installmentText(lang, 'amount')}
          disabled={busy}
          value={collection.amount}
          onText={amount => setCollection({ ...collection, amount })}
          className={fieldCls}
        />
      </div>
      <div className="w-24">
        <select
          {...about('method')}
          data-testid={`inst-method-${due.id}`}
          aria-label={installmentText(lang, 'method')}
          disabled={busy}
          value={collection.method}
          onChange={({ target }) => setCollection({ ...collection, method: target.value === 'bank' ? 'bank' : 'cash' })}
          className={fieldCls}
        >
          <option value="cash">{installmentText(lang, 'cash')}</option>
          <option value="bank">{installmentText(lang, 'bank')}</option>
        </select>
      </div>
      <StepButton testId={`inst-collect-${due.id}`} disabled={busy}>
        {installmentText(lang, 'collect')}
      </StepButton>
    </form>
  )
}
