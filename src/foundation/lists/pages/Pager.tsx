/*
 * Draws the range of records, the place among the pages and two arrow buttons. It keeps no page of
 * its own: a click hands the wanted number to `onPage`, and the caller gives the new `page` back,
 * as `usePages` does.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { iconBtnCls } from '../../kit/theme'
import { useLanguage } from '../../text/language'
import { reportText } from '../texts'

interface PagerProps {
  /**
   * Start of the test ids; without it the parts bear none.
   */
  id?: string
  range: string
  /**
   * Counted from 0 but shown from 1, so page 0 of 3 reads "1 / 3".
   */
  page: number
  /**
   * At least 1, also for an empty list: with 0, the next button would stay enabled on page 0.
   */
  pages: number
  onPage: (page: number) => void
}

/** Tells which part of a long list is shown, and leads to the others. */
export function Pager({ id, range, page, pages, onPage }: PagerProps) {
  const { lang } = useLanguage()
  return (
    <div
      data-testid={id && `${id}-pager`}
      className="flex items-center justify-end gap-2 text-sm text-slate-600 tabular-nums"
    >
      <bdi dir="ltr">{range}</bdi>
      <span className="grow" />
      <button
        type="button"
        data-testid={id && `${id}-prev`}
        aria-label={reportText(lang, 'previous')}
        disabled={page === 0}
        onClick={() => onPage(page - 1)}
        className={iconBtnCls}
      >
        <ChevronLeft aria-hidden className="size-5 rtl:rotate-180" />
      </button>
      <bdi dir="ltr">
        {page + 1} / {pages}
      </bdi>
      <button
        type="button"
        data-testid={id && `${id}-next`}
        aria-label={reportText(lang, 'next')}
        disabled={page === pages - 1}
        onClick={() => onPage(page + 1)}
        className={iconBtnCls}
      >
        <ChevronRight aria-hidden className="size-5 rtl:rotate-180" />
      </button>
    </div>
  )
}
