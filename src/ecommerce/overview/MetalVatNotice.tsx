import { useState } from 'react'
import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { recall, remember } from '../../foundation/remember'
import { priceWithVat } from '../../foundation/tax/invoiceMaths'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { SAR } from '../../foundation/text/numbers'
import { useOverviewText } from './texts'

const EXAMPLE = 1000

/** Tells jewelers that their stores began to add VAT, until they have read it. Each update of that kind is told anew. */
export function MetalVatNotice({ since }: { since: string }) {
  const text = useOverviewText()
  const key = `navo_metal_vat_${since}`
  const [isRead, setRead] = useState(() => recall(key) !== null)
  if (isRead) return null

  function close() {
    remember(key, 'read')
    setRead(true)
  }

  return (
    <Notice
      tone="warn"
      testId="ecom-metal-vat"
      action={
        <button
          type="button"
          data-testid="ecom-metal-vat-read"
          onClick={close}
          className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
        >
          {text('understood')}
        </button>
      }
    >
      {fillTemplate(text('metals_with_vat'), { before: SAR(EXAMPLE), now: SAR(priceWithVat(EXAMPLE)) })}
    </Notice>
  )
}
