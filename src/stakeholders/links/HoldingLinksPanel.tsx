/*
 * Splits the links that the current company takes part in into two tables: incoming, where it is
 * the subsidiary, and outgoing, where it is the holding. A row action either sets the opened
 * state, which mounts one dialog, or goes through run, which calls the server directly under the
 * busy flag. Both ways end by refreshing the link rows, so that the tables follow the server; the
 * trail dialog only reads and skips that. Import starts from a button that clicks a hidden file
 * input.
 */
import { Plus, Upload } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { supabase } from '../../foundation/backend/client'
import type { HoldingLink } from '../../foundation/backend/schema'
import { tenantContext } from '../../foundation/backend/tenantContext'
import { useOptionalTenantTable } from '../../foundation/backend/useOptionalTenantTable'
import { listState } from '../../foundation/backend/useTenantTable'
import { Notice } from '../../foundation/kit/notices/Notice'
import { showToast } from '../../foundation/kit/notices/toasts'
import { TwoLines } from '../../foundation/kit/TwoLines'
import { primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { type CrudRowAction, CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { statusColumn } from '../../foundation/records/statuses'
import { downloadFile } from '../../foundation/sheets/download'
import { useStore } from '../../foundation/store'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { useCanEdit } from '../stakeholderTables'
import { callLinkRpc } from './callLinkRpc'
import { LinkApprovalDialog } from './LinkApprovalDialog'
import { LinkReasonDialog, type ReasonStep } from './LinkReasonDialog'
import { LinkRequestForm } from './LinkRequestForm'
import { LinkTrailDialog } from './LinkTrailDialog'
import { LINK_STATUSES, type LinkPackage, packageFileName, readLinkPackage } from './links'
import { linkText } from './texts'

/**
 * A single value holds the open dialog, so two can't be open at once. The kind decides what else
 * is there: a request has no link yet, and a reason also needs its step.
 */
type Opened =
  | { kind: 'request' }
  | { kind: 'approve' | 'trail'; link: HoldingLink }
  | { kind: 'reason'; link: HoldingLink; step: ReasonStep }

/** The links of this company: as the subsidiary that allows them, and as the holding that asks. */
export function HoldingLinksPanel() {
  const { t, lang } = useLanguage()
  const canEdit = useCanEdit()
  // The rows are split by this id: it is compared with sub_tenant for the incoming table and with
  // holding_tenant for the outgoing one.
  const company = useStore(tenantContext, ({ id }) => id)
  // One row belongs to two companies.
  const links = useOptionalTenantTable('stk_links', { tenantScope: false })
  const [opened, setOpened] = useState<Opened>()
  // True while an export, an import or a resume is under way. The dialogs don't set it.
  const [busy, setBusy] = useState(false)
  const file = useRef<HTMLInputElement>(null)
  // Each table names the other side of the link, so the incoming one shows the holding. The labels
  // are fixed when the columns are built, hence the rebuild when the language changes.
  const columns = useMemo(
    () => ({ incoming: linkColumns('holding', lang), outgoing: linkColumns('subsidiary', lang) }),
    [lang],
  )
  const text = (key: Parameters<typeof linkText>[1]) => linkText(lang, key)

  // The rows are refreshed whatever the work answers. Work that returns early, as for a file that
  // is no package, still comes back here and frees the buttons.
  async function run(work: () => Promise<unknown>) {
    setBusy(true)
    await work()
    setBusy(false)
    links.refresh()
  }
  // A dialog doesn't tell whether it saved or was dismissed, so the rows are read again in both
  // cases.
  const close = () => {
    setOpened(undefined)
    links.refresh()
  }

  // The server's answer serves twice: as the whole content of the file, and as the source of the
  // seq in its name.
  const exportPackage = ({ id }: HoldingLink) =>
    run(async () => {
      const answer = await callLinkRpc(supabase.rpc('stk_link_export', { p_link: id }), 'exported')
      // Without an answer there is nothing to write, so no file is downloaded.
      if (!answer) return
      downloadFile(JSON.stringify(answer), 'application/json', packageFileName(id, (answer as LinkPackage).seq))
    })
  const importPackage = (chosen: File) =>
    run(async () => {
      // The file is read and checked here first. One that can't be read as a package ends in a
      // toast, and the server isn't called.
      const pack = readLinkPackage(await chosen.text())
      if (!pack) return showToast(`⚠️ ${text('not_package')}`)
      await callLinkRpc(supabase.rpc('stk_link_import', { p_package: pack }), 'imported')
    })

  // Builds an action that asks for a reason before anything is sent. The step is also the key of
  // its label, and the states are the statuses in which it shows: revoke is given 'active' and
  // 'suspended', so a 'forwarded' link doesn't offer it.
  const reasonStep = (step: ReasonStep, ...states: HoldingLink['status'][]): CrudRowAction<HoldingLink> => ({
    key: step,
    label: text(step),
    disabled: () => busy,
    show: ({ status }) => canEdit && states.includes(status),
    onClick: link => setOpened({ kind: 'reason', link, step }),
  })
  // Has neither a show nor a disabled rule, unlike the others: reading the trail depends on no
  // status, no right to edit and no running work.
  const trail: CrudRowAction<HoldingLink> = {
    key: 'trail',
    label: text('trail'),
    onClick: link => setOpened({ kind: 'trail', link }),
  }
  // What an editor gets follows from the status. An incoming 'forwarded' link offers review,
  // reject and trail; an 'active' one in manual mode offers export, suspend, revoke and trail; a
  // 'suspended' one offers resume, revoke and trail. The holding's side can only revoke and read
  // the trail.
  const actions: Record<'incoming' | 'outgoing', CrudRowAction<HoldingLink>[]> = {
    incoming: [
      {
        key: 'review',
        label: text('review'),
        disabled: () => busy,
        show: ({ status }) => canEdit && status === 'forwarded',
        onClick: link => setOpened({ kind: 'approve', link }),
      },
      reasonStep('reject', 'forwarded'),
      {
        key: 'export',
        label: text('export'),
        disabled: () => busy,
        onClick: exportPackage,
        // Packages are carried by hand in manual mode alone, so an 'auto' link has no export.
        show: ({ status, mode }) => canEdit && status === 'active' && mode === 'manual',
      },
      reasonStep('suspend', 'active'),
      {
        key: 'resume',
        label: text('resume'),
        disabled: () => busy,
        show: ({ status }) => canEdit && status === 'suspended',
        onClick: ({ id }) => run(() => callLinkRpc(supabase.rpc('stk_link_resume', { p_link: id }), 'resumed')),
      },
      reasonStep('revoke', 'active', 'suspended'),
      trail,
    ],
    outgoing: [reasonStep('revoke', 'active', 'suspended'), trail],
  }

  const { loading, onRetry } = listState(links)
  // Draws one side. The loading text stands in only while there are no rows at all; when the other
  // side has some, an empty table says that it has none.
  const list = (side: 'incoming' | 'outgoing', rows: HoldingLink[]) => (
    <section data-testid={`stk-links-${side}`} className="grid grid-cols-1 gap-2">
      <h2 className="font-semibold text-slate-900">{text(side)}</h2>
      <ReportTable
        id={`stk-links-${side}`}
        noExport
        columns={columns[side]}
        rows={rows}
        empty={loading && links.rows.length === 0 ? t('ss_loading') : text('none')}
        rowActions={row => <CrudRowActions id={`stk-links-${side}`} row={row} actions={actions[side]} />}
      />
    </section>
  )

  return (
    <ListPage
      id="stk-links"
      onRetry={links.rows.length === 0 ? onRetry : undefined}
      notices={<Notice tone="info">{text('notice')}</Notice>}
      actions={
        canEdit && (
          <>
            <button
              type="button"
              data-testid="stk-links-import"
              disabled={busy}
              onClick={() => file.current?.click()}
              className={secondaryBtnCls}
            >
              <Upload aria-hidden className="size-4" />
              {text('import')}
            </button>
            <button
              type="button"
              data-testid="stk-links-new"
              disabled={busy}
              onClick={() => setOpened({ kind: 'request' })}
              className={primaryBtnCls}
            >
              <Plus aria-hidden className="size-4" />
              {text('new_request')}
            </button>
          </>
        )
      }
    >
      <input
        ref={file}
        type="file"
        hidden
        accept=".json"
        data-testid="stk-links-file"
        onChange={({ target }) => {
          // The file must be taken out before the value is cleared, because clearing it empties
          // the input's list of files.
          const [chosen] = target.files ?? []
          // So that the same file can be chosen again.
          target.value = ''
          // Nothing is chosen when the list is empty, and then no import starts.
          if (chosen) importPackage(chosen)
        }}
      />
      <div className="grid grid-cols-1 gap-5">
        {list(
          'incoming',
          links.rows.filter(({ sub_tenant }) => sub_tenant === company),
        )}
        {list(
          'outgoing',
          links.rows.filter(({ holding_tenant }) => holding_tenant === company),
        )}
      </div>
      {opened?.kind === 'request' && <LinkRequestForm onClose={close} />}
      {opened?.kind === 'approve' && <LinkApprovalDialog link={opened.link} onClose={close} />}
      {opened?.kind === 'reason' && <LinkReasonDialog link={opened.link} step={opened.step} onClose={close} />}
      {opened?.kind === 'trail' && <LinkTrailDialog link={opened.link} onClose={() => setOpened(undefined)} />}
    </ListPage>
  )
}

/**
 * Picks the two fields of the other side once and builds the columns from them: 'holding' gives
 * holding_name and holding_cr, 'subsidiary' gives sub_name and sub_cr.
 */
const linkColumns = (other: 'holding' | 'subsidiary', lang: Lang): ReportColumn<HoldingLink>[] => {
  const [name, register] =
    other === 'holding' ? (['holding_name', 'holding_cr'] as const) : (['sub_name', 'sub_cr'] as const)
  return [
    {
      key: name,
      label: linkText(lang, other),
      strong: true,
      // The plain text is the name alone; the register number is added only in the drawn cell.
      text: link => link[name],
      render: link => <TwoLines main={link[name]} more={ltr(link[register])} />,
    },
    statusColumn(LINK_STATUSES, lang),
    {
      key: 'mode',
      label: linkText(lang, 'mode_scope'),
      text: ({ mode, scope }) => `${linkText(lang, mode)} · ${linkText(lang, scope)}`,
    },
  ]
}
