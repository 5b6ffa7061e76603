import { useState } from 'react'
import type { FixedAsset } from '../../foundation/backend/schema'
import { AmountInput } from '../../foundation/forms/AmountInput'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { num } from '../../foundation/text/numbers'
import { fixedAssetText } from './texts'

/** What an asset was sold for. */
export interface AssetSale {
  amount: number
  method: 'cash' | 'bank'
}

interface DisposalFormProps {
  asset: FixedAsset
  /** Without a sale it was thrown away. Null when nothing was saved. */
  onDispose: (asset: FixedAsset, sale: AssetSale | null) => Promise<unknown>
}

/** Takes an asset out of use. */
export function DisposalForm({ asset, onDispose }: DisposalFormProps) {
  const { t, lang } = useLanguage()
  const [amount, setAmount] = useState('')
  const [method, setMethod] = useState<AssetSale['method']>('cash')
  const { id, name } = asset
  return (
    <Form
      danger
      id="dispose"
      recordName={name}
      saveLabel={t('confirm')}
      saveTestId={`dispose-confirm-${id}`}
      onSave={() => onDispose(asset, num(amount) > 0 ? { amount: num(amount), method } : null)}
    >
      <p className="mb-4 text-slate-700">{fixedAssetText(lang, 'dispose_note')}</p>
      <div className="grid gap-x-4 sm:grid-cols-2">
        <FieldLabel label={t('fa_sale_amount')}>
          <AmountInput data-testid={`dispose-amount-${id}`} value={amount} onText={setAmount} />
        </FieldLabel>
        <FieldLabel label={t('payment_method')}>
          <select
            data-testid={`dispose-method-${id}`}
            value={method}
            onChange={({ target }) => setMethod(target.value === 'bank' ? 'bank' : 'cash')}
            className={inputCls}
          >
            <option value="cash">{t('fa_pay_cash')}</option>
            <option value="bank">{t('fa_pay_bank')}</option>
          </select>
        </FieldLabel>
      </div>
    </Form>
  )
}
