import { Plus } from 'lucide-react'
import { useEffect } from 'react'
import { secondaryBtnCls } from '../../foundation/kit/theme'
import type { TextKey } from '../../foundation/text/dictionary'
import { useLanguage } from '../../foundation/text/language'
import { DocumentLineRow, type LineColumns, lineGrid } from './DocumentLineRow'
import { type DocumentLine, isBlankLine } from './draftLines'
import type { LineEditor } from './lineEditor'

interface DocumentLinesProps {
  /** Begins the test ids. */
  id: string
  lines: DocumentLine[]
  /** The same object each time, or every line is drawn again. */
  columns: LineColumns
  currency: string
  editor: LineEditor
}

/** The lines of a document that is being written. */
export function DocumentLines({ id, lines, columns, currency, editor }: DocumentLinesProps) {
  const { t } = useLanguage()
  useEffect(() => {
    editor.learnItems()
  }, [editor])
  const filled = lines.filter(line => !isBlankLine(line))
  // Figures stand under the right end of their names, in Arabic too.
  const heads: (false | undefined | [label: TextKey, look: string])[] = [
    ['item_code', 'text-start'],
    ['description', 'text-start'],
    ['qty', 'pr-2 text-right'],
    [columns.price, 'pr-2 text-right'],
    columns.discount && ['discount', 'text-start'],
    columns.vat !== undefined && ['tax_rate', 'text-start'],
    ['line_total', 'text-right'],
  ]
  return (
    <>
      <table className="mb-3 block text-sm">
        <thead className="block border-b border-slate-200 pb-2 text-xs text-slate-600 max-lg:hidden">
          <tr className={lineGrid(columns)}>
            {heads.map(
              head =>
                head && (
                  <th key={head[0]} scope="col" className={`font-medium ${head[1]}`}>
                    {t(head[0])}
                  </th>
                ),
            )}
          </tr>
        </thead>
        <tbody className="grid max-lg:gap-3">
          {lines.map((line, at) => (
            <DocumentLineRow
              key={line.id}
              id={id}
              line={line}
              at={at}
              columns={columns}
              currency={currency}
              editor={editor}
              only={lines.length === 1}
              required={filled.includes(line) || (filled.length === 0 && at === 0)}
              hasSerials={editor.hasSerials(line)}
              inStock={editor.tooFew(line)}
            />
          ))}
        </tbody>
      </table>
      <button type="button" data-testid={`${id}-add-line`} onClick={editor.addLine} className={secondaryBtnCls}>
        <Plus aria-hidden className="size-4" />
        {t('add_item')}
      </button>
    </>
  )
}
