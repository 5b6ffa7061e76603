/*
 * Lists approved requests that still have to be carried out and records each as done or as not
 * applicable, with an optional remark. The panel loads one page at a time, chooses between the
 * error, loading and empty views, and shows hints that fit the types on the page. Each row keeps
 * its own remark and saving state and reports through the onFulfil callback that the panel passes
 * down. Neither component edits the loaded rows itself.
 */
import { Check } from 'lucide-react'
import { useState } from 'react'
import type { RequestFulfillment, RequestType } from '../../foundation/backend/schema'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { Outline } from '../../foundation/kit/screens/Outline'
import { cardCls, compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { Pager } from '../../foundation/lists/pages/Pager'
import { useLanguage } from '../../foundation/text/language'
import { shownPerson } from '../../foundation/text/names'
import { formatMoney } from '../../foundation/text/numbers'
import type { ListedRequest, RequestActions } from '../answers'
import { requestName } from '../requestName'
import { PAGE_SIZE, useRequestPage } from '../requestPages'
import { dropQuestion, requestScreenText } from '../screenTexts'

/**
 * Divides the hints about money: advances must not be entered again, while other payments are
 * entered by hand.
 */
const isAdvance = ({ type_code }: ListedRequest) => type_code === 'advance'

interface FulfilmentPanelProps {
  types: RequestType[]
  onOpen: (requestId: string) => void
  /**
   * A truthy result means the outcome was recorded; only then does the row say that it was saved.
   */
  onFulfil: RequestActions['fulfill']
}

/** Approved requests that wait to be carried out by the departments of the person who works. */
export function FulfilmentPanel({ types, onOpen, onFulfil }: FulfilmentPanelProps) {
  const { lang } = useLanguage()
  const { rows, count, page, setPage, error, retry } = useRequestPage({ p_list: 'fulfil' })
  // An error takes over the screen only while no count has ever arrived. With an earlier count at
  // hand the list stays, even if a later load fails.
  if (error && count === null) return <NotLoaded id="fulfil" onRetry={retry} />
  if (count === null) return <Outline />
  if (count === 0) return <EmptyCard testId="fulfil-empty" text={requestScreenText(lang, 'fulfil_empty')} />
  // How many rows lie on the pages before this one, with page counted from 0. If a page held 20
  // rows, page 2 of a list of 45 would give 40, and the pager would read 41–45 / 45.
  const before = page * PAGE_SIZE
  // The hints look only at the rows of the page on show, not at the whole list. One advance is
  // enough for the hint on advances, and one request of another type for the hint on payments.
  return (
    <div className="grid grid-cols-1 gap-2">
      <p className="text-slate-600 text-sm leading-6">
        {requestScreenText(lang, 'fulfil_hint')} {!rows.every(isAdvance) && requestScreenText(lang, 'fulfil_money')}{' '}
        {rows.some(isAdvance) && requestScreenText(lang, 'fulfil_advance')}
      </p>
      <ul className={`${cardCls} divide-y divide-slate-100`}>
        {rows.map(request => (
          <FulfilmentRow
            key={request.id}
            request={request}
            type={requestName(lang, types, request)}
            onOpen={onOpen}
            onFulfil={onFulfil}
          />
        ))}
      </ul>
      {count > PAGE_SIZE && (
        <Pager
          id="fulfil"
          range={`${before + 1}–${before + rows.length} / ${count}`}
          page={page}
          pages={Math.ceil(count / PAGE_SIZE)}
          onPage={setPage}
        />
      )}
    </div>
  )
}

/**
 * Types are left out because the panel looks the name up and hands it down as ready text.
 */
interface FulfilmentRowProps extends Omit<FulfilmentPanelProps, 'types'> {
  request: ListedRequest
  type: string
}

function FulfilmentRow({ request, type, onOpen, onFulfil }: FulfilmentRowProps) {
  const { lang } = useLanguage()
  // Belongs to this row alone. The row is keyed by the request's id, so a remark stays with its
  // request when the order changes.
  const [remark, setRemark] = useState('')
  const [saving, setSaving] = useState(false)
  // Amount is compared with null further down, so an amount of 0 is still printed, and a null
  // currency_code is turned into undefined for formatMoney.
  const { id, number, title, requester_name, amount, currency_code } = request

  // Both buttons share this step. They are disabled from the press until the answer comes, which
  // keeps one row from being recorded twice.
  async function record(outcome: RequestFulfillment['outcome']) {
    setSaving(true)
    const saved = await onFulfil(request, outcome, remark.trim())
    // Released also when nothing was saved, so the user can try again with the remark still in the
    // field.
    setSaving(false)
    if (saved) tellSaved(number)
  }

  // A question exists for types where dropping the request has a consequence, such as leave days
  // that stop counting. With one, the button asks before it records; without one, a single press
  // is enough.
  const question = dropQuestion(lang, request.type_code)
  // Spread into whichever of the two buttons is rendered, so both have the same test id, look and
  // disabled state.
  const notApplicable = {
    ...{ testId: 'fulfil-na', disabled: saving },
    look: `${secondaryBtnCls} ${compactBtnCls} max-sm:grow`,
  }
  // Used twice: as the placeholder, and as the accessible name of a field that has no visible
  // label.
  const remarksLabel = requestScreenText(lang, 'remarks')
  return (
    <AboutRecord>
      <li data-testid="fulfil-row" className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-2.5 text-sm">
        <button
          type="button"
          onClick={() => onOpen(id)}
          className="min-w-0 grow basis-72 cursor-pointer text-start hover:text-brand"
        >
          <strong className="block break-words font-medium">
            <RecordName>
              <bdi>{title}</bdi>
            </RecordName>
          </strong>
          <span className="flex flex-wrap gap-x-1.5 text-slate-600">
            <bdi dir="ltr">{number}</bdi>· <bdi>{type}</bdi>· <bdi>{shownPerson(requester_name, lang)}</bdi>
            {amount !== null && <>· {formatMoney(amount, currency_code ?? undefined)}</>}
          </span>
        </button>
        <input
          value={remark}
          aria-label={remarksLabel}
          placeholder={remarksLabel}
          onChange={({ target }) => setRemark(target.value)}
          className={`${inputCls} w-auto! min-w-0 grow basis-48`}
        />
        <span className="flex gap-2 max-sm:grow">
          <StepButton
            testId="fulfil-done"
            disabled={saving}
            onStep={() => record('done')}
            look={`${secondaryBtnCls} ${compactBtnCls} max-sm:grow`}
          >
            <Check aria-hidden className="size-4 text-emerald-700" />
            {requestScreenText(lang, 'fulfil_done')}
          </StepButton>
          {question ? (
            <RowConfirmButton
              {...notApplicable}
              label={requestScreenText(lang, 'fulfil_na')}
              question={question}
              onConfirm={() => record('not_applicable')}
            />
          ) : (
            <StepButton {...notApplicable} onStep={() => record('not_applicable')}>
              {requestScreenText(lang, 'fulfil_na')}
            </StepButton>
          )}
        </span>
      </li>
    </AboutRecord>
  )
}
