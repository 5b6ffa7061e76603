import { useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import { isNotEnabled } from '../../foundation/backend/notEnabled'
import type { CompanySettings, PosShift } from '../../foundation/backend/schema'
import { failureReason } from '../../foundation/forms/saveMessages'
import { showToast } from '../../foundation/kit/notices/toasts'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import { sellerDataIssues } from '../../foundation/tax/taxDataIssues'
import { useLanguage } from '../../foundation/text/language'
import { uid } from '../../foundation/text/uid'
import { DataIssues } from '../../sales/DataIssues'
import { salesText } from '../../sales/texts'
import { useScanner } from '../devices/useScanner'
import { SQL_POS, SQL_SHIFTS } from '../pieces/texts'
import { OpenShiftForm } from '../shifts/OpenShiftForm'
import { OpenShiftNotice } from './OpenShiftNotice'
import { screenText } from './texts'

interface ShiftOpeningProps {
  cashier: string
  /** What the register is called on its shifts. */
  label: string
  registerId: string | null
  /** Those that are open here. */
  shifts: readonly PosShift[]
  notEnabled: boolean
  /** Null until they are known. */
  settings: Partial<CompanySettings> | null
  onOpened: (shift: PosShift) => void
  /** Something stands in the way that isn't shown yet. */
  onRefused: () => void
  /** Only for managers, who close what others left open. */
  onCloseOther?: (shift: PosShift) => void
  onChangeRegister?: () => void
}

/** Stands in place of the till until its cashier has an open shift. */
export function ShiftOpening(props: ShiftOpeningProps) {
  const { cashier, label, registerId, shifts, notEnabled, settings, onCloseOther, onChangeRegister } = props
  const { lang } = useLanguage()
  /** Sent again with it, a shift is opened once. */
  const [id] = useState(uid)
  const [isOpening, setOpening] = useState(false)
  const [lacksProcedure, setLacksProcedure] = useState(false)
  // A scan is no opening cash, and nothing is sold yet. Once the shift is being opened, scans are for its first customer.
  useScanner(() => {}, !isOpening)
  /** His own, which he can't sell in here. */
  const isByPin = ({ employee_id, cashier_name }: PosShift) => !employee_id && cashier_name === cashier
  // Without registers each cashier has a till of his own.
  const taken = registerId ? shifts[0] : shifts.find(isByPin)

  async function openShift(cash: number) {
    const asked = { p_id: id, p_cashier: cashier, p_opening_cash: cash, p_register_id: registerId }
    setOpening(true)
    const { data: shift, error } = await supabase.rpc('pos_open_shift', asked)
    if (!error) return props.onOpened(shift)
    setOpening(false)
    if (isNotEnabled(error)) {
      setLacksProcedure(true)
      return false
    }
    showToast(failureReason(error, lang))
    props.onRefused()
    return false
  }

  return (
    <>
      {settings && (
        <DataIssues
          issues={sellerDataIssues(settings)}
          title={salesText(lang, 'seller_incomplete')}
          testId="pos-seller-warning"
          className="mx-auto mt-6 max-w-xl"
        />
      )}
      {taken && <OpenShiftNotice shift={taken} reason={isByPin(taken) ? 'by_pin' : 'taken'} onClose={onCloseOther} />}
      <OpenShiftForm
        cashier={cashier}
        register={label}
        shifts={shifts}
        notEnabled={notEnabled || lacksProcedure}
        missing={notEnabled ? SQL_POS : SQL_SHIFTS}
        onOpen={openShift}
      />
      {onChangeRegister && (
        <p className="mt-4 text-center">
          <button
            type="button"
            data-testid="pos-change-register"
            onClick={onChangeRegister}
            className={secondaryBtnCls}
          >
            {screenText(lang, 'change_register')}
          </button>
        </p>
      )}
    </>
  )
}
