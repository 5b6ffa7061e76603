/*
 * Shows a warning that names the file this installation still needs. The hook supplies the file
 * name, which passes through `ltr` before it fills the `f` placeholder of the translated text.
 */
import { Notice } from '../foundation/kit/notices/Notice'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { useMissingFile } from './marketingTables'
import { marketingText } from './texts'

/** Stands in place of a screen whose tables this installation lacks. */
export function MarketingNotice({ testId }: { testId: string }) {
  const { lang } = useLanguage()
  const file = useMissingFile()
  return (
    <Notice missing tone="warn" testId={testId}>
      {fillTemplate(marketingText(lang, 'not_ready'), { f: ltr(file) })}
    </Notice>
  )
}
