import { moduleTexts } from '../text/moduleTexts'

/** What the hub says of its rows. */
export const hubContentText = moduleTexts({
  vacancy: ['وظيفة شاغرة', 'Job opening'],
  details: ['التفاصيل', 'Details'],
})

export const collaborationText = moduleTexts({
  leave_overlap: [
    'في بعض هذه الأيام إجازة أخرى للموظف نفسه ({days})، ولا يُحسب اليوم مرتين',
    'The same person has other leave on some of these days ({days}). Each day counts once',
  ],
})
