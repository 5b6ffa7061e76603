import { Check } from 'lucide-react'
import type { InventoryItem } from '../foundation/backend/schema'
import { StepButton } from '../foundation/forms/StepButton'
import { compactBtnCls, secondaryBtnCls } from '../foundation/kit/theme'
import { createStore, useStore } from '../foundation/store'
import { todayISO } from '../foundation/text/dates'

/** The items that this page asked for, and when: lists are paged and screens left, and nobody should ask twice. */
const asked = createStore<Record<string, string | undefined>>({})

interface ReorderButtonProps {
  item: InventoryItem
  label: string
  testId: string
  /** Asks purchasing for the item; answers whether the request was filed. */
  onRequestReorder: (item: InventoryItem) => Promise<boolean>
}

/** Files a purchase request for an item, once a day. */
export function ReorderButton({ item, label, testId, onRequestReorder }: ReorderButtonProps) {
  const state = useStore(asked, states => states[item.id])
  const sent = state === todayISO()

  async function send() {
    asked.set({ [item.id]: 'sending' })
    const filed = await onRequestReorder(item)
    asked.set({ [item.id]: filed ? todayISO() : undefined })
  }

  return (
    <StepButton
      testId={testId}
      disabled={sent || state === 'sending'}
      onStep={send}
      look={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
    >
      {sent && <Check aria-hidden className="size-3.5" />}
      {label}
    </StepButton>
  )
}
