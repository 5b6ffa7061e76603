/*
 * Shows the deals as columns, one for each stage, and lets a card move to the next stage, be
 * marked as lost or get a contact noted. A press runs from DealCard through StageColumn to the
 * board, which saves it by the functions it was given. Nothing is moved ahead of the answer: a
 * card changes its column when the deals prop brings the new stage. The board itself keeps just
 * the deal whose contact is being noted and the id of the one moved last.
 */
import { useId, useMemo, useState } from 'react'
import type { Customer, Deal, NewRow } from '../../foundation/backend/schema'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { RowConfirmButton } from '../../foundation/forms/RowConfirmButton'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { AboutRecord, RecordName } from '../../foundation/kit/presses/recordAround'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { cardCls, compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { People } from '../../foundation/records/peopleFinder'
import { todayISO } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { formatInt, SAR } from '../../foundation/text/numbers'
import type { DealInteraction } from '../jsonColumns'
import { DealForm, DealInteractionForm } from './DealForms'
import { DEAL_STAGES, nextDealStage, wonDealPatch } from './dealStages'

interface DealsBoardProps {
  deals: Deal[]
  loading?: boolean
  /** Given when the deals couldn't be read. */
  onRetry?: () => void
  customers: People<Customer>
  /** Whether the database knows won deals from lost ones. */
  withOutcome: boolean
  // Each answers null or false when nothing was saved.
  addDeal: (deal: NewRow<'crm_deals'>) => Promise<unknown>
  /**
   * False leaves the card where it is, with its buttons usable again.
   */
  updateDeal: (id: string, changes: Partial<Deal>) => Promise<boolean>
  logInteraction: (deal: Deal, interaction: DealInteraction, followUp: string | null) => Promise<unknown>
  /** The form of a new deal is open. */
  adding?: boolean
  onAdding: (adding: boolean) => void
}

/** What may be sold, from the first contact to its end. */
export function DealsBoard(props: DealsBoardProps) {
  const { deals, loading, onRetry, customers, withOutcome, addDeal, updateDeal, logInteraction } = props
  const { t } = useLanguage()
  // The deal as it was when its button was pressed; undefined closes the dialog.
  const [logging, setLogging] = useState<Deal>()
  // A moved card is mounted anew in another column, and the focus that was on its button would be
  // lost. The new card finds its id here and takes the focus.
  const [moved, setMoved] = useState('')
  // Each stage gets its column, even without deals, and within it the deals keep the order in
  // which they came.
  const columns = useMemo(
    () => DEAL_STAGES.map(stage => ({ stage, deals: deals.filter(deal => deal.stage === stage) })),
    [deals],
  )

  // Deals that are already there stay on screen while they are read again or when that fails;
  // these two screens stand in only for an empty board. Both returns have to come after the hooks
  // above, which React needs in the same order at every render.
  if (deals.length === 0 && loading) return <ScreenLoading />
  if (deals.length === 0 && onRetry) return <NotLoaded id="deals" onRetry={onRetry} />

  // Spreading false adds nothing, so a database without outcomes gets { stage: 'won' } and one
  // with them { stage: 'won', outcome: 'won' }. After a failed save neither the focus moves nor is
  // success told.
  async function move(deal: Deal, stage: Deal['stage'], outcome: Partial<Deal>) {
    const saved = await updateDeal(deal.id, { stage, ...(withOutcome && outcome) })
    if (!saved) return
    setMoved(deal.id)
    tellSaved(deal.customer_name)
  }

  // Both dialogs are mounted only while they are open, so their forms begin afresh each time
  // instead of showing what was typed for the last deal.
  return (
    <div data-testid="deals-board" className="grid grid-cols-1 gap-3">
      <div className="grid grid-cols-[repeat(auto-fit,minmax(11.25rem,1fr))] items-start gap-2">
        {columns.map(column => (
          <StageColumn
            key={column.stage}
            {...column}
            withOutcome={withOutcome}
            moved={moved}
            onMove={move}
            onLog={setLogging}
          />
        ))}
      </div>

      {props.adding && (
        <Modal open title={t('new_deal')} onClose={() => props.onAdding(false)}>
          <DealForm customers={customers} onSave={addDeal} />
        </Modal>
      )}
      {logging && (
        <Modal open title={t('log_interaction')} onClose={() => setLogging(undefined)}>
          <DealInteractionForm deal={logging} onSave={(...entry) => logInteraction(logging, ...entry)} />
        </Modal>
      )}
    </div>
  )
}

/**
 * What the board hands down to the cards. StageColumn passes it on untouched, so an action added
 * here reaches DealCard without a change in between.
 */
interface DealActions {
  withOutcome: boolean
  /** The deal that was moved last takes the focus along. */
  moved: string
  onMove: (deal: Deal, stage: Deal['stage'], outcome: Partial<Deal>) => Promise<void>
  onLog: (deal: Deal) => void
}

interface StageColumnProps extends DealActions {
  stage: Deal['stage']
  deals: Deal[]
}

/** Closed deals become more every year. */
const SHOWN_AT_ONCE = 50

function StageColumn({ stage, deals, ...actions }: StageColumnProps) {
  const { t } = useLanguage()
  const heading = useId()
  // Counted for each column by itself. Of 120 deals 50 are shown, then 100, then all, while the
  // heading gives 120 from the start.
  const [shown, setShown] = useState(SHOWN_AT_ONCE)
  return (
    <section
      aria-labelledby={heading}
      data-testid={`deals-${stage}`}
      className="snap-start rounded-xl border border-slate-200 bg-slate-100 p-1.5"
    >
      <h2 id={heading} className="px-1.5 pt-0.5 pb-2 font-semibold text-slate-700 text-sm">
        {t(`stage_${stage}`)} <bdi dir="ltr">({formatInt(deals.length)})</bdi>
      </h2>
      <ul className="grid gap-2">
        {deals.slice(0, shown).map(deal => (
          <DealCard key={deal.id} deal={deal} {...actions} />
        ))}
      </ul>
      {deals.length > shown && (
        <button
          type="button"
          onClick={() => setShown(shown + SHOWN_AT_ONCE)}
          className={`${secondaryBtnCls} ${compactBtnCls} mt-2 w-full`}
        >
          {t('ss_show_more')}
        </button>
      )}
    </section>
  )
}

/**
 * Stands outside the component to stay the same function: React calls a ref anew when it gets
 * another one, and a function made at each render would pull the focus back every time. It gets
 * null when the card goes away. The page isn't scrolled, so the user keeps their place.
 */
const takeFocus = (card: HTMLElement | null) => card?.focus({ preventScroll: true })

function DealCard({ deal, withOutcome, moved, onMove, onLog }: DealActions & { deal: Deal }) {
  const { t } = useLanguage()
  // Blocks the buttons that change the stage while a change is being saved, so that a double press
  // doesn't save twice. Noting a contact stays possible.
  const [moving, setMoving] = useState(false)
  const { id, stage, outcome, follow_up_date } = deal
  // Null in the last stage, which takes away the button to advance and also keeps an old follow-up
  // date from being shown as late.
  const next = nextDealStage(stage)
  // Two of them fit side by side on a laptop.
  const buttonCls = `${secondaryBtnCls} ${compactBtnCls} xl:px-2!`

  // The buttons are freed after a failure too, so the step can be tried again. For that onMove has
  // to settle without rejecting, because the line after it wouldn't run otherwise.
  async function move(...step: [stage: Deal['stage'], outcome: Partial<Deal>]) {
    setMoving(true)
    await onMove(deal, ...step)
    setMoving(false)
  }

  // Steps between open stages are taken at once, while the two that close a deal ask first. A lost
  // deal goes to the stage 'won' as well and differs by its outcome alone, so losing is offered
  // only where the database keeps outcomes; elsewhere the loss would read as a win. ISO dates sort
  // as text in the order of time, so comparing the strings finds the late ones. The negative
  // tabIndex lets takeFocus reach the card without adding a stop for the Tab key.
  return (
    <AboutRecord>
      <li
        ref={moved === id ? takeFocus : undefined}
        tabIndex={-1}
        data-testid={`deal-${id}`}
        className={`${cardCls} grid gap-1 p-2 text-sm outline-offset-[-2px]`}
      >
        <span className="flex flex-wrap items-start justify-between gap-x-2">
          <strong className="min-w-0 break-words font-semibold text-slate-900">
            <RecordName>
              <bdi>{deal.customer_name}</bdi>
            </RecordName>
          </strong>
          {stage === 'won' && (
            <span data-testid={`deal-outcome-${id}`}>
              {outcome === 'lost' ? (
                <Badge tone="risk" text={t('deal_lost')} />
              ) : (
                <Badge tone="good" text={t('deal_won')} />
              )}
            </span>
          )}
        </span>
        <span className="text-slate-700">{SAR(deal.deal_value)}</span>
        {follow_up_date && (
          <bdi
            dir="ltr"
            className={`w-fit text-xs leading-5 ${next && follow_up_date < todayISO() ? 'font-semibold text-rose-700' : 'text-slate-600'}`}
          >
            {follow_up_date}
          </bdi>
        )}
        <span className="mt-1 flex flex-wrap gap-1.5">
          {next === 'won' ? (
            <RowConfirmButton
              testId={`deal-next-${id}`}
              label={t('advance_to')}
              question={t('deal_won_sure')}
              disabled={moving}
              onConfirm={() => move(next, wonDealPatch(next))}
              look={buttonCls}
            />
          ) : (
            next && (
              <StepButton testId={`deal-next-${id}`} disabled={moving} onStep={() => move(next, {})} look={buttonCls}>
                {t('advance_to')}
              </StepButton>
            )
          )}
          <RecordButton testId={`deal-log-${id}`} onClick={() => onLog(deal)} look={buttonCls}>
            {t('log_interaction')}
          </RecordButton>
          {stage === 'negotiation' && withOutcome && (
            <RowConfirmButton
              testId={`deal-lost-${id}`}
              label={t('mark_lost')}
              question={t('deal_lost_sure')}
              disabled={moving}
              onConfirm={() => move('won', { outcome: 'lost' })}
              look={buttonCls}
            />
          )}
        </span>
      </li>
    </AboutRecord>
  )
}
