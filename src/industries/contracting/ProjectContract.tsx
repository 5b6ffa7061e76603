import { type ReactNode, useMemo, useState } from 'react'
import { type TakeStep, thenShow } from '../../foundation/backend/lostAnswers'
import type { BoqItem, ProgressCertificate, Project } from '../../foundation/backend/schema'
import { useSharedTable } from '../../foundation/backend/sharedTables'
import { useFigures } from '../../foundation/backend/useFigures'
import { listState } from '../../foundation/backend/useTenantTable'
import { FindInput, findAmong } from '../../foundation/forms/FindInput'
import { EmptyCard } from '../../foundation/kit/notices/EmptyState'
import { NotLoaded } from '../../foundation/kit/screens/NotLoaded'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { createStore, useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { coded } from '../../foundation/text/ltr'
import { num } from '../../foundation/text/numbers'
import { codeOrder } from '../../foundation/text/order'
import { useCanEdit } from '../frame/sectors'
import { contractingText } from './texts'

/** The project whose contract is shown, in whichever tab. */
export const pickedProject = createStore({ id: '' })

/** The contract of a project, and the way to another one. */
export interface ContractProps {
  projectId: string
  /** Whose contract it is, as its papers say. */
  about: [label: string, name: string][]
  /** What the project says that its contract is worth. */
  agreed: number
  items: BoqItem[]
  certificates: ProgressCertificate[]
  canEdit: boolean
  loading: boolean
  onRetry?: () => void
  /** Waits for a step, and shows what came of it, also of one that was refused: a colleague may have taken it. */
  take: TakeStep
  picker: ReactNode
}

/** Shows a screen of a project's contract. */
export function ProjectContract({ Panel }: { Panel: (contract: ContractProps) => ReactNode }) {
  const { lang } = useLanguage()
  const canEdit = useCanEdit('contracting')
  const { rows, ...source } = useSharedTable('projects')
  const projects = useMemo(
    () => rows.filter(({ status }) => status !== 'cancelled').sort((a, b) => codeOrder(a.code, b.code)),
    [rows],
  )
  const picked = useStore(pickedProject, ({ id }) => id)
  const project = projects.find(({ id }) => id === picked) ?? projects.at(0)
  const contract = useFigures('project_contract', project ? { p_project: project.id } : null)

  if (!project) {
    const { loading, onRetry } = listState(source)
    if (loading) return <ScreenLoading />
    if (onRetry) return <NotLoaded id="con-projects" onRetry={onRetry} />
    return <EmptyCard testId="con-no-projects" text={contractingText(lang, 'no_projects')} />
  }
  const { items = [], certificates = [] } = contract.figures ?? {}
  return (
    <Panel
      key={project.id}
      projectId={project.id}
      about={[[contractingText(lang, 'project'), nameOf(project)]]}
      agreed={num(project.contract_value)}
      items={items}
      certificates={certificates}
      canEdit={canEdit}
      loading={!contract.figures && !contract.failed}
      onRetry={contract.failed ? contract.retry : undefined}
      take={step => thenShow(step, contract.retry)}
      picker={<ProjectPicker projects={projects} project={project} />}
    />
  )
}

const nameOf = ({ code, name }: Project) => coded(code, name)

function ProjectPicker({ projects, project }: { projects: Project[]; project: Project }) {
  const { lang } = useLanguage()
  // While another one is typed, the screen stays with the one before.
  const [typing, setTyping] = useState(false)
  const find = useMemo(() => findAmong(projects.map(one => ({ value: one.id, label: nameOf(one) }))), [projects])
  return (
    <span data-stays className="block min-w-0 max-w-80 grow basis-52">
      <FindInput
        data-testid="con-project"
        aria-label={contractingText(lang, 'project')}
        value={typing ? '' : project.id}
        nameOf={() => nameOf(project)}
        find={find}
        onFound={id => {
          setTyping(!id)
          if (id) pickedProject.set({ id })
        }}
        onBlur={() => setTyping(false)}
      />
    </span>
  )
}
