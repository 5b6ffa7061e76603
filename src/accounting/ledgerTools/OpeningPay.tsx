import { AmountInput } from '../../foundation/forms/AmountInput'
import { inputCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { PAY_DEBTS, type PayDebt } from './openingLines'
import { ledgerToolText } from './texts'

interface OpeningPayProps {
  owed: Record<PayDebt, string>
  onChange: (owed: Record<PayDebt, string>) => void
}

/** Rows for the pay that the company still owed when the books began: whoever pays it then makes no second cost. */
export function OpeningPay({ owed, onChange }: OpeningPayProps) {
  const { lang } = useLanguage()
  return (
    <>
      {PAY_DEBTS.map(kind => (
        <tr key={kind}>
          <th scope="row" colSpan={2} className="py-1 ps-3 pe-2 text-start font-normal text-slate-600 sm:ps-6">
            {ledgerToolText(lang, `ob_${kind}`)}
          </th>
          <td className="w-28 py-1 ps-2 sm:w-36">
            <AmountInput
              data-testid={`jt-ob-${kind}`}
              aria-label={ledgerToolText(lang, `ob_${kind}`)}
              value={owed[kind]}
              onText={text => onChange({ ...owed, [kind]: text })}
              className={`${inputCls} px-2!`}
            />
          </td>
        </tr>
      ))}
      <tr>
        <td colSpan={3} className="ps-3 pb-3 text-slate-600 text-sm leading-6 sm:ps-6">
          {ledgerToolText(lang, 'ob_unpaid')}
        </td>
      </tr>
    </>
  )
}
