import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { tellHeight } from '../../foundation/kit/screens/tellHeight'
import { useLanguage } from '../../foundation/text/language'

const makeRoom = tellHeight('--foot-bar')

/** Holds what a cashier has to hear of, whatever he is doing. Screens and dialogs leave it room. */
export function TillFoot({ children }: { children: ReactNode }) {
  const { dir } = useLanguage()
  return createPortal(
    <div
      ref={makeRoom}
      dir={dir}
      className="fixed bottom-0 left-1/2 z-[110] grid w-max max-w-[96vw] -translate-x-1/2 justify-items-center gap-2 py-2 empty:hidden"
    >
      {children}
    </div>,
    // No part of the screen around, and no dialog, can cover it there.
    document.body,
  )
}
