import { ARABIC, hasParts } from '../text/ltr'
import { wholeCodes } from '../text/wholeCodes'

/**
 * A text on one line. What doesn't fit is cut at the text's own end, also a Latin name in an Arabic page. An Arabic name
 * with its code or position follows the page, as nothing else tells which of them comes first.
 */
export const OneLine = ({ text, className = '' }: { text: string; className?: string }) => (
  <span className={`block min-w-0 ${className}`}>
    <span
      dir={hasParts(text) && ARABIC.test(text) ? undefined : 'auto'}
      title={text}
      className="block w-fit max-w-full truncate"
    >
      {wholeCodes(text)}
    </span>
  </span>
)
