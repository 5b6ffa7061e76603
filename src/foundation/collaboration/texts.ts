import { moduleTexts } from '../text/moduleTexts'

/** What the hub says of its rows. */
export const hubContentText = moduleTexts({
  vacancy: ['وظيفة شاغرة', 'Job opening'],
  details: ['التفاصيل', 'Details'],
})
