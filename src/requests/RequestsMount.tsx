import { useEffect, useState } from 'react'
import { useCompanySettings, useSharedTable } from '../foundation/backend/sharedTables'
import { tenantContext } from '../foundation/backend/tenantContext'
import { listState } from '../foundation/backend/useTenantTable'
import { Notice } from '../foundation/kit/notices/Notice'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { useStore } from '../foundation/store'
import { useLanguage } from '../foundation/text/language'
import { forgetLinkedCode, linkedCode } from './approvalCode'
import { RequestsScreen } from './RequestsScreen'
import { useRequestActions } from './requestActions'
import { requestScreenText } from './screenTexts'
import { useRequestsInbox, useRequestViewer } from './useRequestsData'

export function RequestsMount() {
  const { lang } = useLanguage()
  const ready = useStore(tenantContext, ({ req }) => req)
  const tracksFulfilment = useStore(tenantContext, ({ reqf }) => reqf === true)
  const viewer = useRequestViewer()
  const { figures: inbox } = useRequestsInbox()
  const types = useSharedTable('request_types')
  const actions = useRequestActions()
  const settings = useCompanySettings()
  const [initialCode] = useState(linkedCode)
  useEffect(() => {
    if (initialCode) forgetLinkedCode()
  }, [initialCode])

  if (ready === null) return <ScreenLoading />
  if (!ready) {
    return (
      <Notice tone="warn" testId="req-not-ready">
        {requestScreenText(lang, 'not_ready')}
      </Notice>
    )
  }
  return (
    <RequestsScreen
      inbox={inbox}
      viewer={viewer}
      types={{ rows: types.rows, ...listState(types) }}
      tracksFulfilment={tracksFulfilment}
      settings={settings}
      actions={actions}
      initialCode={initialCode}
    />
  )
}
