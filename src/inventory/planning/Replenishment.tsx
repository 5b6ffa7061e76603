import { FilePlus2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { RecordButton } from '../../foundation/forms/RecordButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { primaryBtnCls } from '../../foundation/kit/theme'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { quantityColumn } from '../../foundation/lists/table/quantityColumn'
import { StatusBadge } from '../../foundation/records/statuses'
import { fillTemplate } from '../../foundation/text/fillTemplate'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { apart, ltr } from '../../foundation/text/ltr'
import { formatInt } from '../../foundation/text/numbers'
import { DraftOrdersForm } from './DraftOrdersForm'
import { PlanningTable } from './PlanningTable'
import { coverColumn, figureColumn, incomingColumn, itemColumn, onHandColumn } from './planningColumns'
import { type MovesByCode, type ReplenishmentRow, replenishmentGroups } from './replenishmentPlan'
import { SupplyParamsForm } from './SupplyParamsForm'
import { PLAN_STATUSES, planningText } from './texts'
import type { PlanningPartProps } from './useSupplyPlanning'

const SUPPLY_PLANNING_SQL = '20261015400000_supply_chain_planning.sql'

function planColumns(lang: Lang, moves: MovesByCode): ReportColumn<ReplenishmentRow>[] {
  return [
    itemColumn(lang),
    onHandColumn(lang),
    incomingColumn(lang),
    figureColumn('avgDaily', planningText(lang, 'avg_daily')),
    coverColumn(lang),
    figureColumn('reorderPoint', planningText(lang, 'reorder_point')),
    {
      ...quantityColumn('suggested', planningText(lang, 'suggested')),
      strong: true,
      value: ({ suggested }) => (suggested > 0 ? suggested : null),
      render: ({ code, suggested }) => (
        <span data-testid={`sc-sug-${code}`}>{suggested > 0 ? formatInt(suggested) : '—'}</span>
      ),
    },
    {
      key: 'status',
      label: planningText(lang, 'status'),
      text: ({ code, status: plan }) =>
        [PLAN_STATUSES[plan][lang], moves.get(code)?.planned && planningText(lang, 'on_draft')]
          .filter(Boolean)
          .join(' · '),
      render: row => (
        <span className="inline-flex flex-wrap gap-1">
          <StatusBadge of={PLAN_STATUSES} status={row.status} />
          {moves.get(row.code)?.planned && <Badge tone="none" text={planningText(lang, 'on_draft')} />}
        </span>
      ),
    },
  ]
}

/** How much to order of each item, and the way to the orders. */
export function Replenishment({ planning, canEdit, user, focus }: PlanningPartProps) {
  const { lang } = useLanguage()
  const { plan, moves, paramsExist } = planning
  const [dialog, setDialog] = useState<'drafts' | ReplenishmentRow>()
  const groups = useMemo(() => replenishmentGroups(plan, moves), [plan, moves])
  const columns = useMemo(() => planColumns(lang, moves), [lang, moves])
  const close = () => setDialog(undefined)

  return (
    <>
      <PlanningTable
        tab="replenish"
        actions={
          canEdit && (
            <button
              type="button"
              data-testid="sc-create-drafts"
              disabled={groups.length === 0}
              onClick={() => setDialog('drafts')}
              className={primaryBtnCls}
            >
              <FilePlus2 aria-hidden className="size-4" />
              {planningText(lang, 'create_drafts')}
            </button>
          )
        }
        notice={
          paramsExist === false && (
            <Notice tone="warn" testId="sc-sql-note">
              {fillTemplate(planningText(lang, 'sql_note'), { f: ltr(SUPPLY_PLANNING_SQL) })}
            </Notice>
          )
        }
        id="sc-plan-table"
        exportName="replenishment-plan"
        columns={columns}
        rows={plan}
        rowKey="code"
        rowProps={({ code, status }) => ({ 'data-testid': `sc-row-${code}`, 'data-status': status })}
        rowActions={
          canEdit && paramsExist
            ? row => (
                <RecordButton testId={`sc-params-${row.code}`} onClick={() => setDialog(row)}>
                  {planningText(lang, 'set')}
                </RecordButton>
              )
            : undefined
        }
        focus={focus}
      />

      <Modal open={dialog === 'drafts'} title={planningText(lang, 'create_drafts')} onClose={close}>
        <DraftOrdersForm groups={groups} onTried={planning.renew} />
      </Modal>
      {dialog && dialog !== 'drafts' && (
        <Modal open title={`${planningText(lang, 'lead_title')}: ${apart(dialog.item.name)}`} onClose={close}>
          <SupplyParamsForm
            row={dialog}
            stored={planning.params.find(({ item_code }) => item_code === dialog.code)}
            user={user}
          />
        </Modal>
      )}
    </>
  )
}
