/*
 * Loads a request by its id and shows it in a wide modal. `useRequestDetails` can bring two
 * shapes, a departmental request that is only tracked or one with full details, and each has its
 * own view.
 */
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { EmptyState } from '../../foundation/kit/notices/EmptyState'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Outline } from '../../foundation/kit/screens/Outline'
import { typeLabel } from '../../foundation/reference/requestTypes'
import { useLanguage } from '../../foundation/text/language'
import { coded } from '../../foundation/text/ltr'
import { TrackedRequest } from '../hub/RequestTrackingCard'
import { useRequestDetails } from '../requestPages'
import { requestScreenText } from '../screenTexts'
import { requestsText } from '../texts'
import { RequestDetail } from './RequestDetail'

/**
 * `details` and `onDone` are supplied here: being done with the request closes the modal.
 */
interface OpenedRequestProps extends Omit<Parameters<typeof RequestDetail>[0], 'details' | 'onDone'> {
  id: string
  onClose: () => void
}

/** A request by its id, which a list, the bell or another screen named. */
export function OpenedRequest({ id, onClose, ...props }: OpenedRequestProps) {
  const { lang, t } = useLanguage()
  const { details, failed, retry } = useRequestDetails(id)
  // `in` throws on null and undefined, hence the check before it.
  const departmental = details && 'departmental' in details ? details.departmental : null
  const request = details && 'request' in details ? details.request : null
  const title = request
    ? coded(request.number, request.title)
    : departmental
      ? typeLabel(t, departmental.type)
      : requestsText(lang, 'title')
  // The order matters: loaded details win over a failure, and a failure is asked about before
  // undefined details, which would otherwise show the loading outline with no way to retry.
  // Whatever remains, such as null, counts as not found.
  return (
    <Modal open wide title={title} onClose={onClose}>
      {departmental ? (
        <TrackedRequest request={departmental} />
      ) : details && 'request' in details ? (
        <RequestDetail details={details} {...props} onDone={onClose} />
      ) : failed ? (
        <NotLoaded id="req-detail" onRetry={retry} />
      ) : details === undefined ? (
        <Outline />
      ) : (
        <EmptyState text={requestScreenText(lang, 'not_found')} />
      )}
    </Modal>
  )
}
