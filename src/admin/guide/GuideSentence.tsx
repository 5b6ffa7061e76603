import type { ViewKey } from '../../foundation/access/views'
import { Badge } from '../../foundation/kit/Badge'
import { useLanguage } from '../../foundation/text/language'
import type { GuideLine } from './catalogue'

interface GuideSentenceProps {
  line: GuideLine
  isBuilt: (view: ViewKey) => boolean
}

/** A sentence of the guide, and what of it is still to come. */
export function GuideSentence({ line, isBuilt }: GuideSentenceProps) {
  const { t, lang } = useLanguage()
  return (
    <>
      {line[lang]}
      {line.at && !isBuilt(line.at) && (
        <>
          {' '}
          <Badge tone="none" text={`${t(`nav_${line.at}`)}: ${t('coming_soon')}`} />
        </>
      )}
    </>
  )
}
