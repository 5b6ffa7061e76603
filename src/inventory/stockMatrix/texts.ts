/*
 * Holds the matrix's own wording, read by `stockMatrixText(lang, key)`.
 */
import { moduleTexts } from '../../foundation/text/moduleTexts'

/**
 * Arabic stands first and English second in each pair. `{places}` is filled in by the panel and
 * must keep its name in both.
 */
export const stockMatrixText = moduleTexts({
  unplaced: ['خارج المستودعات', 'Outside warehouses'],
  unplaced_why: [
    'خارج المستودعات: ما هو في الطريق بين الفروع، وما بيع قبل أن يُستلم. يسوّيه استلامه أو الجرد.',
    'Outside warehouses: what is on its way between branches, and what was sold before it was received. Its arrival or a stocktake settles it.',
  ],
  lacking: [
    'بيع من {places} أكثر مما وصل: تنقصه مناقلة، أو تأكيد استلامها.',
    'More was sold from {places} than had come: a transfer is missing, or its receipt isn’t confirmed.',
  ],
  no_match: ['لا أصناف مطابقة', 'No items match'],
})
