import { useState } from 'react'
import type { PosSale } from '../../foundation/backend/schema'
import { showToast } from '../../foundation/kit/notices/toasts'
import { readLocalJson, writeLocalJson } from '../../foundation/remember'
import { useLanguage } from '../../foundation/text/language'
import type { ReceiptModel } from '../offlineOutbox/receipt'
import { printPosReceipt } from '../offlineOutbox/receiptHtml'
import type { OpenTill } from './openTill'
import { screenText } from './texts'
import type { TillLog } from './useTillLog'

const AUTO_PRINT_KEY = 'navo_pos_autoprint'

/** The receipt that was shown last, and the ways to print it and those before. */
export function useReceipts({ sales }: OpenTill, { logPosEvent }: TillLog, logo: string | null | undefined) {
  const { lang } = useLanguage()
  const [last, setLast] = useState<ReceiptModel | null>(null)
  const [autoPrint, setAutoPrint] = useState(() => readLocalJson<unknown>(AUTO_PRINT_KEY, false) === true)
  const print = (receipt: ReceiptModel) => printPosReceipt(receipt, { lang, logo })

  function reprintReceipt(receipt: ReceiptModel | null | undefined, number = receipt?.number) {
    if (!receipt) return showToast(screenText(lang, 'no_receipt'), 'info')
    print(receipt)
    logPosEvent({ kind: 'receipt_reprint', invoice_number: number, outcome: 'command_sent' })
  }

  return {
    last,
    autoPrint,
    setAutoPrint(on: boolean) {
      writeLocalJson(AUTO_PRINT_KEY, on)
      setAutoPrint(on)
    },
    printLast: () => last && print(last),
    /** Shows the receipt of a sale that has just ended. */
    show(receipt: ReceiptModel) {
      setLast(receipt)
      if (autoPrint) print(receipt)
    },
    reprintLast: () => reprintReceipt(last ?? sales.rows?.find(({ receipt }) => receipt)?.receipt),
    reprintSale({ receipt, invoice_number }: PosSale) {
      setLast(receipt)
      reprintReceipt(receipt, invoice_number)
    },
  }
}
