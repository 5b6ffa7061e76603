import { useState } from 'react'
import type { TakeStep } from '../../foundation/backend/lostAnswers'
import type { EcomSettlement } from '../../foundation/backend/schema'
import { pagesOf } from '../../foundation/backend/serverPages'
import { DashCard } from '../../foundation/dashboard/DashCard'
import { Form } from '../../foundation/forms/Form'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ServerTable, useShortPages } from '../../foundation/lists/table/ServerTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { callEcomRpc } from '../callEcomRpc'
import { FINANCE_TEXTS, useFinanceText } from './texts'

const payouts = pagesOf('ecom_settlements_page', (_: null) => ({}))

interface PastPayoutsProps {
  /** Another one reads them again. */
  version: unknown
  canSettle: boolean
  take: TakeStep
}

/** What gateways and carriers paid out. A mistake is taken back whole. */
export function PastPayouts({ version, canSettle, take }: PastPayoutsProps) {
  const { lang } = useLanguage()
  const text = useFinanceText()
  const list = useShortPages(payouts, null, version)
  const [mistake, setMistake] = useState<EcomSettlement>()

  return (
    <DashCard testId="ecf-past" title={text('past')}>
      <ServerTable
        id="ecf-payouts"
        list={list}
        columns={payoutColumns(lang)}
        empty={text('none')}
        rowActions={
          canSettle
            ? payout =>
                !payout.taken_back_on && (
                  <RecordButton testId={`ecf-back-${payout.reference}`} onClick={() => setMistake(payout)}>
                    {text('take_back')}
                  </RecordButton>
                )
            : undefined
        }
      />
      {mistake && (
        <Modal
          open
          title={`${text('take_back')}: ${apart(mistake.gateway)} ${ltr(mistake.reference)}`}
          onClose={() => setMistake(undefined)}
        >
          <Form
            id="ecf-back"
            danger
            recordName={null}
            saveLabel={text('take_back')}
            onSave={() => take(callEcomRpc('ecom_take_back_settlement', { p_id: mistake.id }))}
            onClose={() => setMistake(undefined)}
          >
            <p className="text-slate-700 text-sm leading-6">
              {SAR(mistake.net)}. {text('take_back_note')}
            </p>
          </Form>
        </Modal>
      )}
    </DashCard>
  )
}

const payoutColumns = (lang: Lang): ReportColumn<EcomSettlement>[] => [
  {
    key: 'gateway',
    label: FINANCE_TEXTS(lang, 'gateway'),
    strong: true,
    text: ({ gateway }) => gateway,
    render: ({ gateway, taken_back_on }) => (
      <span className="inline-flex flex-wrap items-center gap-1.5">
        <bdi>{gateway}</bdi>
        {taken_back_on && <Badge tone="off" text={FINANCE_TEXTS(lang, 'taken_back')} />}
      </span>
    ),
  },
  { key: 'settle_date', label: FINANCE_TEXTS(lang, 'date'), type: 'date', ltr: true },
  { key: 'reference', label: FINANCE_TEXTS(lang, 'reference'), ltr: true },
  { key: 'gross', label: FINANCE_TEXTS(lang, 'gross'), type: 'money' },
  { key: 'fee', label: FINANCE_TEXTS(lang, 'fee'), type: 'money', value: ({ fee, fee_vat }) => fee + fee_vat },
  { key: 'net', label: FINANCE_TEXTS(lang, 'net'), type: 'money', card: 'figure' },
]
