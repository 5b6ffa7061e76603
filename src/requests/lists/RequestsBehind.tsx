/*
 * Opens a window with the requests that a figure counts. It loads them by the question it is
 * given, puts their number in the title and leaves the rows to the table that the lists use too.
 */
import type { RequestType } from '../../foundation/backend/schema'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { useLanguage } from '../../foundation/text/language'
import { formatInt } from '../../foundation/text/numbers'
import { type RequestsQuestion, useRequestPage } from '../requestPages'
import { requestsText } from '../texts'
import { RequestTable } from './RequestTable'

interface RequestsBehindProps {
  /** What the figure is called. */
  title: string
  /**
   * Goes to useRequestPage as it is, so it has to carry the same conditions as the figure;
   * otherwise the number in the title would differ from it.
   */
  question: RequestsQuestion
  types: RequestType[]
  onOpen: (requestId: string) => void
  onClose: () => void
}

/** The requests that a figure counts. */
export function RequestsBehind({ title, question, types, onOpen, onClose }: RequestsBehindProps) {
  const { lang } = useLanguage()
  const requests = useRequestPage(question)
  // Until the count arrives the title says 0, while the table below says that it is loading.
  return (
    <Modal open wide title={`${title} (${formatInt(requests.count ?? 0)})`} onClose={onClose}>
      <div data-testid="kpi-detail">
        <RequestTable
          id="req-behind"
          requests={requests}
          types={types}
          empty={requestsText(lang, 'empty')}
          onOpen={id => {
            // Closing comes first, so where both callbacks set the same state in the parent, the
            // opened request wins.
            onClose()
            onOpen(id)
          }}
        />
      </div>
    </Modal>
  )
}
