/*
 * Shows the profit and loss statement in a dialog and sends it to the printer on request. The
 * dialog renders `StatementTable`, while `print` turns the same labels and rows into the columns
 * and keyed records that `printTable` takes. The screen and the paper therefore share one source,
 * but each lays it out itself.
 */
import { Printer } from 'lucide-react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { dialogBarCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { printTable } from '../printTable'
import type { StatementRow } from './plStatement'
import { StatementTable } from './StatementTable'

interface PlPrintPreviewProps {
  heading: string
  /** What stands above the statement on paper. */
  title: string
  /** What the net profit is, below it. */
  note: string
  labels: readonly string[]
  /**
   * Each row's `amounts` follow the order of `labels`, since both the table and `print` pair them
   * by position.
   */
  rows: readonly StatementRow[]
  onClose: () => void
}

export function PlPrintPreview({ heading, title, note, labels, rows, onClose }: PlPrintPreviewProps) {
  const { t, dir } = useLanguage()

  function print() {
    const amount = (key: string, label: string) => ({ key, label, type: 'money' as const, total: false as const })
    // A period's label is also the key of its cell, so labels must differ from each other and from
    // `label` and `__total`; a repeated one would overwrite an amount. With quarters, `Q2` is at
    // position 1 and takes `amounts[1]`.
    printTable(
      title,
      [
        { key: 'label', label: '', type: 'text' },
        ...labels.map(label => amount(label, label)),
        amount('__total', t('total')),
      ],
      rows.map(({ key, amounts, total }) => ({
        label: t(key),
        ...Object.fromEntries(labels.map((label, at) => [label, amounts[at]])),
        __total: total,
      })),
      dir,
      undefined,
      { notes: [note] },
    )
  }

  return (
    <Modal open wide title={t('print_preview')} onClose={onClose}>
      <h3 className="mb-3 font-semibold text-slate-900">{heading}</h3>
      <StatementTable labels={labels} rows={rows} />
      <div className={dialogBarCls}>
        <button type="button" data-testid="pl-print" onClick={print} className={primaryBtnCls}>
          <Printer aria-hidden className="size-4" />
          {t('print')}
        </button>
        <button type="button" onClick={onClose} className={secondaryBtnCls}>
          {t('close')}
        </button>
      </div>
    </Modal>
  )
}
