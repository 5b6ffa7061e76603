import { useMemo, useState } from 'react'
import type { Project } from '../../foundation/backend/schema'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { FigureRow } from '../../foundation/dashboard/FigureRow'
import { FieldLabel } from '../../foundation/forms/FieldLabel'
import { Form } from '../../foundation/forms/Form'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { EmptyNote } from '../../foundation/kit/notices/EmptyNote'
import { Notice } from '../../foundation/kit/notices/Notice'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { cardCls, compactBtnCls, inputCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { useLanguage } from '../../foundation/text/language'
import { RISK_ISSUES, RISK_LEVELS, riskIssue, riskLevel, riskScore, riskSummary } from './risks'
import { type TaskTextKey, taskText } from './texts'

interface RiskRegisterProps {
  project: Project
  user: string
  canEdit: boolean
}

const RATINGS = [1, 2, 3, 4, 5]
const NEW = { title: '', probability: 3, impact: 3 }

/** What can go wrong with a project, the worst first. */
export function RiskRegister({ project, user, canEdit }: RiskRegisterProps) {
  const { lang } = useLanguage()
  const text = (key: TaskTextKey) => taskText(lang, key)
  const { rows, exists, insertRow, updateRow, ...source } = useOptionalTenantTable('project_risks', {
    where: { project_id: project.id },
  })
  const [entry, setEntry] = useState(NEW)
  const risks = useMemo(() => [...rows].sort((a, b) => riskScore(b) - riskScore(a)), [rows])
  const { open, high, exposure } = useMemo(() => riskSummary(rows), [rows])

  if (exists === false) {
    return (
      <Notice tone="warn" testId="risks-notenabled">
        {text('risks_missing')}
      </Notice>
    )
  }
  const { onRetry } = listState(source)
  if (onRetry) return <NotLoaded id="risks" onRetry={onRetry} />

  async function add() {
    const saved = await insertRow({
      ...entry,
      title: entry.title.trim(),
      project_id: project.id,
      mitigation: null,
      owner: null,
      created_by: user,
    })
    if (saved) setEntry(NEW)
    return saved
  }
  const rating = (key: 'probability' | 'impact') => (
    <FieldLabel label={text(key)}>
      <select
        data-testid={`risk-${key}`}
        title={text(key)}
        value={entry[key]}
        onChange={({ target }) => setEntry({ ...entry, [key]: Number(target.value) })}
        className={inputCls}
      >
        {RATINGS.map(value => (
          <option key={value}>{value}</option>
        ))}
      </select>
    </FieldLabel>
  )

  return (
    <div data-testid="prj-risks" className="grid grid-cols-1 gap-2">
      <FigureRow
        items={[
          { id: 'risks-open', label: text('open_risks'), value: open },
          { id: 'risks-high', label: text('high_risks'), value: high, warn: high > 0 },
          { id: 'risks-exposure', label: text('exposure'), value: exposure },
        ]}
      />
      <div className="grid grid-cols-1 items-start gap-2 lg:grid-cols-[1fr_22rem]">
        <div className={cardCls}>
          {risks.length === 0 && <EmptyNote text={text('no_risks')} />}
          <ul className="divide-y divide-slate-100 text-sm">
            {risks.map(risk => {
              const { id, title, mitigation, status } = risk
              const { tone, [lang]: level } = RISK_LEVELS[riskLevel(risk)]
              return (
                <li
                  key={id}
                  data-testid={`risk-${id}`}
                  data-record
                  className="flex min-h-11 flex-wrap items-center gap-3 px-3.5 py-1.5"
                >
                  <span className="min-w-0 grow [overflow-wrap:anywhere]">
                    <bdi>{title}</bdi>
                    {mitigation && (
                      <>
                        {' — '}
                        <bdi>{mitigation}</bdi>
                      </>
                    )}
                  </span>
                  <Badge tone={tone} text={`${level} · ${riskScore(risk)}`} />
                  {status !== 'open' && <span className="text-slate-600">{text('handled')}</span>}
                  {status === 'open' && canEdit && (
                    <StepButton
                      testId={`risk-close-${id}`}
                      onStep={() => updateRow(id, { status: 'mitigated' })}
                      look={`${secondaryBtnCls} ${compactBtnCls}`}
                    >
                      {text('mitigated')}
                    </StepButton>
                  )}
                </li>
              )
            })}
          </ul>
        </div>
        {canEdit && (
          <section className={`${cardCls} p-4`}>
            <Form
              id="risk"
              minor
              recordName={entry.title}
              saveLabel={text('add')}
              saveTestId="risk-add"
              check={() => {
                const issue = riskIssue(entry)
                return issue && RISK_ISSUES[issue][lang]
              }}
              onSave={add}
            >
              <div className="grid grid-cols-2 gap-x-3">
                <FieldLabel label={text('risk')} className="col-span-2">
                  <input
                    data-testid="risk-title"
                    value={entry.title}
                    onChange={({ target }) => setEntry({ ...entry, title: target.value })}
                    className={inputCls}
                  />
                </FieldLabel>
                {rating('probability')}
                {rating('impact')}
              </div>
            </Form>
          </section>
        )}
      </div>
    </div>
  )
}
