/*
 * Copies a given text on a click and swaps its own label while the copy hook reports success.
 */
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useCopy } from '../../foundation/kit/useCopy'
import { useConnectText } from './texts'

interface CopyButtonProps {
  value: string
  testId: string
  label?: string
  /** What stands there for a moment afterwards. */
  done?: string
}

export function CopyButton({ value, testId, label, done }: CopyButtonProps) {
  const text = useConnectText()
  // The label follows copied alone, so each button confirms only its own click. Without label or
  // done the general words stand in.
  const { copied, copy } = useCopy()
  return (
    <button
      type="button"
      data-testid={testId}
      onClick={() => copy(value)}
      className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
    >
      {copied ? (done ?? text('copied')) : (label ?? text('copy'))}
    </button>
  )
}
