import type { ComponentProps, ReactNode } from 'react'
import { useLanguage } from '../../text/language'
import { Modal } from '../dialogs/Modal'
import { cardCls, secondaryBtnCls } from '../theme'
import { FailureBoundary } from './FailureBoundary'

/** Keeps a screen that fails, or whose code can't be fetched, from taking the page around it along. */
export const ScreenBoundary = ({
  children,
  instead = retry => <ScreenFailed onRetry={retry} />,
}: Partial<ComponentProps<typeof FailureBoundary>>) => <FailureBoundary instead={instead}>{children}</FailureBoundary>

interface DialogBoundaryProps {
  children: ReactNode
  open?: boolean
  onClose: () => void
}

/** The same for a dialog of the frame, whose failure shows in its place, above the screen. */
export function DialogBoundary({ children, open = true, onClose }: DialogBoundaryProps) {
  const { t } = useLanguage()
  const instead = (retry: () => void) => (
    <Modal open={open} title={t('screen_failed')} onClose={onClose}>
      <button type="button" data-testid="dialog-retry" onClick={retry} className={secondaryBtnCls}>
        {t('ss_retry')}
      </button>
    </Modal>
  )
  return <FailureBoundary instead={instead}>{children}</FailureBoundary>
}

function ScreenFailed({ onRetry }: { onRetry: () => void }) {
  const { t } = useLanguage()
  return (
    <section
      role="alert"
      data-testid="screen-failed"
      className={`${cardCls} grid min-h-64 place-content-center justify-items-center gap-4 p-8 text-center text-slate-700`}
    >
      {t('screen_failed')}
      <button type="button" onClick={onRetry} className={secondaryBtnCls}>
        {t('ss_retry')}
      </button>
    </section>
  )
}
