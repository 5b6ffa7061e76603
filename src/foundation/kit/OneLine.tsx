import { hasParts } from '../text/ltr'
import { wholeCodes } from '../text/wholeCodes'

/**
 * A text on one line. What doesn't fit is cut at the text's own end, also a Latin name in an Arabic page; a name with its
 * code or its position follows the page.
 */
export const OneLine = ({ text, className = '' }: { text: string; className?: string }) => (
  <span className={`block min-w-0 ${className}`}>
    <span dir={hasParts(text) ? undefined : 'auto'} title={text} className="block w-fit max-w-full truncate">
      {wholeCodes(text)}
    </span>
  </span>
)
