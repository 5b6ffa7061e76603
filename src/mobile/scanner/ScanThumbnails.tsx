/*
 * Lays the pages out in a grid, with buttons to remove or turn one only if the caller passes a
 * handler for it. Handlers get the zero-based place, while the text for screen readers counts from
 * one.
 */
import { RotateCw, X } from 'lucide-react'
import { StepButton } from '../../foundation/forms/StepButton'
import { useObjectUrl } from '../useObjectUrl'

interface ScanThumbnailsProps {
  pages: readonly Blob[]
  onRemove?: (page: number) => void
  onRotate?: (page: number) => void
}

/**
 * Its absolute position is relative to the list item; each button adds its own corner.
 */
const CONTROL = 'absolute grid size-11 place-content-center rounded-full border border-slate-200 bg-white/95 shadow'

export const ScanThumbnails = ({ pages, onRemove, onRotate }: ScanThumbnailsProps) => (
  <ul className="grid grid-cols-[repeat(auto-fill,minmax(8rem,1fr))] gap-3">
    {pages.map((page, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a page has nothing else that tells it from others
      <li key={place} data-testid="scan-page" className="relative">
        <Thumbnail page={page} number={place + 1} />
        {onRemove && (
          <StepButton name="حذف الصفحة" onStep={() => onRemove(place)} look={`${CONTROL} end-1 top-1 text-rose-700`}>
            <X aria-hidden className="size-5" />
          </StepButton>
        )}
        {onRotate && (
          <button
            type="button"
            aria-label="تدوير الصفحة"
            onClick={() => onRotate(place)}
            className={`${CONTROL} end-1 bottom-1 text-brand-dark`}
          >
            <RotateCw aria-hidden className="size-5" />
          </button>
        )}
      </li>
    ))}
  </ul>
)

/**
 * A component of its own because useObjectUrl is a hook: called inside the map, the number of hook
 * calls would change with the number of pages.
 */
const Thumbnail = ({ page, number }: { page: Blob; number: number }) => (
  <img
    src={useObjectUrl(page)}
    alt={`صفحة ${number}`}
    className="aspect-3/4 w-full rounded-xl border border-slate-300 bg-white object-contain"
  />
)
