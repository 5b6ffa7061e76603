import { Building2, Settings, Users } from 'lucide-react'
import { type ComponentType, type ReactNode, useState } from 'react'
import { VIEW_ICONS } from '../foundation/access/views'
import { useTablesExist } from '../foundation/backend/useOptionalTenantTable'
import { unreadOf } from '../foundation/backend/useTenantTable'
import { Notice } from '../foundation/kit/notices/Notice'
import { type HubScreenProps, type HubScreens, ModuleHub } from '../foundation/kit/screens/hub'
import { lazyScreen } from '../foundation/kit/screens/lazyScreen'
import { OnceRead } from '../foundation/kit/screens/OnceRead'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { fillTemplate } from '../foundation/text/fillTemplate'
import { useLanguage } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { StakeholderSettingsDialog } from './StakeholderSettingsDialog'
import {
  CORE_TABLES,
  LINK_TABLES,
  SQL_STAKEHOLDERS,
  useCanEdit,
  useParties,
  useSettings,
  useShares,
} from './stakeholderTables'
import { partnerText } from './texts'

interface GateProps {
  children: ReactNode
}

function CoreTables({ children }: GateProps) {
  const { lang } = useLanguage()
  const exist = useTablesExist(CORE_TABLES)
  // Every tab reckons with them: without its rules a company would keep no reserve, and book to another account.
  const unread = unreadOf(useParties(), useShares(), useSettings())
  if (exist) {
    return (
      <OnceRead id="stk-workspace" unread={unread}>
        {children}
      </OnceRead>
    )
  }
  if (exist === null) return <ScreenLoading />
  return (
    <Notice missing tone="warn" testId="stk-not-ready">
      {fillTemplate(partnerText(lang, 'core_missing'), { file: ltr(SQL_STAKEHOLDERS) })}
    </Notice>
  )
}

function LinkTables({ children }: GateProps) {
  const { lang } = useLanguage()
  const exist = useTablesExist(LINK_TABLES, 'id')
  if (exist) return children
  if (exist === null) return <ScreenLoading />
  return (
    <Notice missing tone="warn" testId="stk-links-not-ready">
      {partnerText(lang, 'links_missing')}
    </Notice>
  )
}

/** A screen that opens once the database has its tables. */
const behind = (Gate: ComponentType<GateProps>, Screen: ComponentType<HubScreenProps>) => (props: HubScreenProps) => (
  <Gate>
    <Screen {...props} />
  </Gate>
)

const SCREENS: HubScreens<'stakeholders'> = {
  overview: behind(
    CoreTables,
    lazyScreen(() => import('./StakeholdersOverview'), 'StakeholdersOverview'),
  ),
  parties: behind(
    CoreTables,
    lazyScreen(() => import('./parties/StakeholdersList'), 'StakeholdersList'),
  ),
  ledger: behind(
    CoreTables,
    lazyScreen(() => import('./accounts/MovementsLedger'), 'MovementsLedger'),
  ),
  profits: behind(
    CoreTables,
    lazyScreen(() => import('./profits/ProfitPeriodsPanel'), 'ProfitPeriodsPanel'),
  ),
  assets: behind(
    CoreTables,
    lazyScreen(() => import('./records/StakeholderAssetsPanel'), 'StakeholderAssetsPanel'),
  ),
  docs: behind(
    CoreTables,
    lazyScreen(() => import('./records/StakeholderPapers'), 'StakeholderPapers'),
  ),
  reports: behind(
    CoreTables,
    lazyScreen(() => import('./reports/StakeholderReportsPanel'), 'StakeholderReportsPanel'),
  ),
  links: behind(
    LinkTables,
    lazyScreen(() => import('./links/HoldingLinksPanel'), 'HoldingLinksPanel'),
  ),
  group: behind(
    LinkTables,
    lazyScreen(() => import('./links/GroupView'), 'GroupView'),
  ),
}

/** Partners, their accounts and papers, and the companies that belong together. */
export function StakeholdersWorkspace() {
  const { lang } = useLanguage()
  const canEdit = useCanEdit()
  const [settingsOpen, setSettingsOpen] = useState(false)
  const ready = useTablesExist(CORE_TABLES)
  const text = (key: Parameters<typeof partnerText>[1]) => partnerText(lang, key)
  return (
    <>
      <ModuleHub
        view="stakeholders"
        testId="stk-workspace"
        icon={VIEW_ICONS.stakeholders}
        title={text('title')}
        subtitle={text('subtitle')}
        actions={
          canEdit && ready ? [{ label: text('settings'), icon: Settings, onClick: () => setSettingsOpen(true) }] : []
        }
        groups={{
          partners: { label: text('stakeholders'), icon: Users },
          holding: { label: text('holding_link'), icon: Building2 },
        }}
        screens={SCREENS}
      />
      {settingsOpen && <StakeholderSettingsDialog onClose={() => setSettingsOpen(false)} />}
    </>
  )
}
