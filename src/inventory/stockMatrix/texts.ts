import { moduleTexts } from '../../foundation/text/moduleTexts'

export const stockMatrixText = moduleTexts({
  unplaced: ['خارج المستودعات', 'Outside warehouses'],
  unplaced_why: [
    'خارج المستودعات: ما بيع أو استُلم أو ما زال في الطريق ولم يُسجَّل على مستودع بعد. يسوّيه استلامه أو الجرد.',
    'Outside warehouses: what was sold, received or is on its way, and isn’t booked to a warehouse yet. Its arrival or a stocktake settles it.',
  ],
  no_match: ['لا أصناف مطابقة', 'No items match'],
})
