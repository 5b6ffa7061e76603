import { Banknote, ChartPie, CheckCheck, FileSpreadsheet, HandCoins, Lock } from 'lucide-react'
import { useMemo } from 'react'
import type { Procedures } from '../../foundation/backend/schema'
import { useFigures } from '../../foundation/backend/useFigures'
import { DashCard } from '../../foundation/dashboard/DashCard'
import type { KpiDetail } from '../../foundation/dashboard/KpiDetailModal'
import { KpiGrid } from '../../foundation/dashboard/KpiGrid'
import { Notice } from '../../foundation/kit/notices/Notice'
import type { HubScreenProps } from '../../foundation/kit/screens/hub'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { DataTable } from '../../foundation/lists/table/DataTable'
import { statusColumn } from '../../foundation/records/statuses'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { coded } from '../../foundation/text/ltr'
import { SAR } from '../../foundation/text/numbers'
import { certifiedPct, contractSummary } from './certificates'
import type { CountedCertificate, ProjectContract } from './jsonColumns'
import { pickedProject } from './ProjectContract'
import { CERTIFICATE_STATUSES, contractingText } from './texts'

export function ContractingOverviewTab({ openTab }: HubScreenProps) {
  const { figures, failed, retry } = useFigures('contracts_board', {})
  if (figures) return <ContractingOverview {...figures} onTab={openTab} />
  return failed ? <NotLoaded id="con-overview" onRetry={retry} /> : <ScreenLoading />
}

type ContractingOverviewProps = Procedures['contracts_board']['Returns'] & { onTab: (tab: string) => void }

/** What all contracts come to, and how far each is. */
export function ContractingOverview({ empty, projects, certificates, onTab }: ContractingOverviewProps) {
  const { lang } = useLanguage()
  const columns = useMemo(() => projectColumns(lang), [lang])
  const text = (key: Parameters<typeof contractingText>[1]) => contractingText(lang, key)
  const sums = contractSummary(projects)

  const ofProjects = (title: string, ...keys: string[]): KpiDetail<ProjectContract> => ({
    title,
    rows: projects,
    cols: columns.filter(({ key }) => key === 'name' || keys.includes(key)),
    onRow({ id }) {
      pickedProject.set({ id })
      onTab('boq')
    },
  })
  const ofCertificates = (title: string, status: CountedCertificate['status']): KpiDetail<CountedCertificate> => ({
    title,
    rows: certificates.filter(one => one.status === status),
    cols: certificateColumns(lang),
    // Contracts of cancelled projects aren't shown any more.
    opens: ({ project }) => project !== null,
    onRow({ project_id }) {
      pickedProject.set({ id: project_id })
      onTab('certs')
    },
  })

  return (
    <div data-testid="con-overview" className="grid grid-cols-1 gap-4">
      {empty && (
        <Notice tone="info" testId="con-hint">
          {text('hint_flow')}
        </Notice>
      )}
      <KpiGrid
        items={[
          {
            id: 'contract',
            icon: FileSpreadsheet,
            label: text('k_contract'),
            value: SAR(sums.contract),
            detail: ofProjects(text('k_contract'), 'contract'),
          },
          {
            id: 'certified',
            icon: CheckCheck,
            label: text('k_certified'),
            value: SAR(sums.certified),
            detail: ofProjects(text('k_certified'), 'certified'),
          },
          {
            id: 'pct',
            icon: ChartPie,
            label: text('k_pct'),
            value: `${certifiedPct(sums)}%`,
            detail: ofProjects(text('k_pct'), 'contract', 'certified', 'pct'),
          },
          {
            id: 'retention',
            icon: Lock,
            label: text('k_retention'),
            value: SAR(sums.retentionHeld),
            detail: ofProjects(text('k_retention'), 'retentionHeld'),
          },
          {
            id: 'receivable',
            icon: HandCoins,
            label: text('k_receivable'),
            value: SAR(sums.receivable),
            warn: sums.receivable > 0,
            detail: ofCertificates(text('k_receivable'), 'approved'),
          },
          {
            id: 'collected',
            icon: Banknote,
            label: text('k_collected'),
            value: SAR(sums.collected),
            detail: ofCertificates(text('k_collected'), 'paid'),
          },
        ]}
      />
      <DashCard testId="con-projects" title={text('projects')}>
        <DataTable cols={columns} rows={projects} empty={text('none')} />
      </DashCard>
    </div>
  )
}

const projectColumns = (lang: Lang): ReportColumn<ProjectContract>[] => [
  {
    key: 'name',
    label: contractingText(lang, 'project'),
    strong: true,
    card: 'name',
    text: ({ code, name }) => coded(code, name),
  },
  { key: 'contract', label: contractingText(lang, 'k_contract'), type: 'money', card: 'figure' },
  { key: 'certified', label: contractingText(lang, 'k_certified'), type: 'money' },
  { key: 'pct', label: contractingText(lang, 'k_pct'), ltr: true, text: project => `${certifiedPct(project)}%` },
  { key: 'retentionHeld', label: contractingText(lang, 'k_retention'), type: 'money' },
  { key: 'receivable', label: contractingText(lang, 'k_receivable'), type: 'money' },
]

const certificateColumns = (lang: Lang): ReportColumn<CountedCertificate>[] => [
  { key: 'project', label: contractingText(lang, 'project'), ltr: true },
  { key: 'no', label: contractingText(lang, 'cert_no'), type: 'num' },
  { key: 'cert_date', label: contractingText(lang, 'date'), type: 'date', ltr: true },
  statusColumn(CERTIFICATE_STATUSES, lang),
  { key: 'net', label: contractingText(lang, 'k_receivable'), type: 'money', strong: true },
]
