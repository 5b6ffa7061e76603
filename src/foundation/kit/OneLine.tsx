import { wholeCodes } from '../text/wholeCodes'

/** A text on one line. What doesn't fit is cut at the text's own end, also a Latin name in an Arabic page. */
export const OneLine = ({ text, className = '' }: { text: string; className?: string }) => (
  <span className={`block min-w-0 ${className}`}>
    <span dir="auto" title={text} className="block w-fit max-w-full truncate">
      {wholeCodes(text)}
    </span>
  </span>
)
