import { Briefcase } from 'lucide-react'
import { TABS } from '../foundation/access/tabs'
import { useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { Notice } from '../foundation/kit/notices/Notice'
import { ModuleWorkspace } from '../foundation/kit/screens/ModuleWorkspace'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { useNavHintTab } from '../foundation/kit/screens/useNavHint'
import { useStore } from '../foundation/store'
import { todayISO } from '../foundation/text/dates'
import { useLanguage } from '../foundation/text/language'
import { useWorkspace } from '../foundation/workspace'
import { PortfolioPanel } from './PortfolioPanel'
import { projectText } from './texts'

/** The company's projects: what each costs, how far it is, and its tasks. */
export function ProjectsWorkspace() {
  const { lang } = useLanguage()
  const { access, actorName } = useWorkspace()
  const ready = useStore(tenantContext, ({ prj }) => prj)
  const projects = useSharedTable('projects')
  // "new" is no tab of its own: quick links ask for the form by it.
  const [asked, setAsked] = useNavHintTab<'portfolio' | 'new'>('projects', 'portfolio', ['portfolio', 'new'])

  return (
    <ModuleWorkspace
      testId="projects-workspace"
      icon={Briefcase}
      title={projectText(lang, 'title')}
      subtitle={projectText(lang, 'subtitle')}
      branches={[
        {
          key: 'pf',
          label: projectText(lang, 'title'),
          tabs: [{ key: 'portfolio', label: projectText(lang, 'portfolio') }],
        },
      ]}
      tab="portfolio"
      onTab={() => {}}
      takes={ready ? TABS.projects.portfolio.takes : undefined}
    >
      {ready === null && <ScreenLoading />}
      {ready === false && (
        <Notice tone="warn" testId="projects-not-ready">
          {projectText(lang, 'not_ready')}
        </Notice>
      )}
      {ready && (
        <PortfolioPanel
          projects={projects}
          canEdit={access.approvals.includes('finance')}
          user={actorName}
          today={todayISO()}
          openNew={asked === 'new'}
          onNewHandled={() => setAsked('portfolio')}
        />
      )}
    </ModuleWorkspace>
  )
}
