/*
 * Lists the request types of a company, opens one of them or a blank one in a dialog, and offers
 * common types that the company lacks. A single state, `edited`, decides whether the dialog is
 * open and what it edits. The editor and the suggestions write through the same `onSave`, and
 * neither touches the list here: `types` comes from the parent, so a new type shows up, and leaves
 * the suggestions, once the parent passes it in.
 */
import { Pencil, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import type { RequestType } from '../../foundation/backend/schema'
import { StepButton } from '../../foundation/forms/StepButton'
import { Badge } from '../../foundation/kit/Badge'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { tellSaved } from '../../foundation/kit/notices/toasts'
import { cardCls, compactBtnCls, primaryBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { CrudRowActions } from '../../foundation/lists/crud/CrudRowActions'
import { ListPage } from '../../foundation/lists/ListPage'
import type { ReportColumn } from '../../foundation/lists/table/columns'
import { ReportTable } from '../../foundation/lists/table/ReportTable'
import { type Lang, useLanguage } from '../../foundation/text/language'
import { route } from '../../foundation/text/ltr'
import type { RequestActions, RequestTypeDraft } from '../answers'
import { requestScreenText } from '../screenTexts'
import { departmentLabel, requestTypeLabel } from '../texts'
import { RequestTypeEditor } from './RequestTypeEditor'
import { missingSuggestedTypes, suggestedTypeRecord } from './suggestedTypes'
import { requestTypesText } from './texts'

/**
 * Labels stay empty so that the stage goes by its department's name in either language.
 */
const stage = (key: string, department: 'hr' | 'owner') => ({ key, department, label_ar: '', label_en: '' })
/**
 * Has no id, which makes the dialog say 'New type' and the editor ask for a code. The object is
 * shared by all new types; the editor copies it on each change, so it stays blank for the next
 * one.
 */
const NEW_TYPE: RequestTypeDraft = {
  code: '',
  name_ar: '',
  name_en: '',
  target_module: 'none',
  active: true,
  stages: [stage('dept', 'hr'), stage('owner', 'owner')],
}

interface RequestTypesTabProps {
  types: RequestType[]
  loading: boolean
  /** Given where they couldn't be read. */
  onRetry?: () => void
  onSave: RequestActions['saveType']
}

/** The kinds of request of the company, and who approves each. */
export function RequestTypesTab({ types, loading, onRetry, onSave }: RequestTypesTabProps) {
  const { t, lang } = useLanguage()
  // Undefined while the dialog is closed; otherwise a row of the table or `NEW_TYPE`. Closing
  // removes the editor, so the next opening starts from fresh state.
  const [edited, setEdited] = useState<RequestTypeDraft>()
  // Headings and cell texts are bound to the language, so the columns are built again only when it
  // changes.
  const columns = useMemo(() => typeColumns(lang), [lang])
  const text = (key: Parameters<typeof requestTypesText>[1]) => requestTypesText(lang, key)
  // True only while there is nothing to show yet. When rows are already there, loading again
  // leaves them in view without the loading text.
  const unread = loading && types.length === 0
  // The suggestions wait until the types have been read. With an empty list from a pending or
  // failed read they would offer types that the company already has.
  return (
    <div data-testid="req-settings" className="grid grid-cols-1 gap-3">
      <ListPage
        id="req-types"
        onRetry={onRetry}
        notices={<p className="text-slate-600 text-sm leading-6">{text('hint')}</p>}
        actions={
          <button
            type="button"
            data-testid="req-type-new"
            onClick={() => setEdited(NEW_TYPE)}
            className={primaryBtnCls}
          >
            <Plus aria-hidden className="size-4" />
            {text('type_new')}
          </button>
        }
      >
        <ReportTable
          id="req-types"
          noExport
          columns={columns}
          rows={types}
          empty={unread ? t('ss_loading') : undefined}
          onRowClick={setEdited}
          rowActions={type => (
            <CrudRowActions
              id="req-types"
              row={type}
              actions={[
                {
                  key: 'edit',
                  label: text('type_edit'),
                  icon: Pencil,
                  onClick: setEdited,
                  testId: ({ code }) => `req-type-edit-${code}`,
                },
              ]}
            />
          )}
        />
      </ListPage>
      {!unread && !onRetry && <SuggestedTypes types={types} onSave={onSave} />}
      <Modal
        open={Boolean(edited)}
        wide
        title={edited && (edited.id ? `${text('type_edit')}: ${requestTypeLabel(lang, edited)}` : text('type_new'))}
        onClose={() => setEdited(undefined)}
      >
        {edited && <RequestTypeEditor type={edited} onSave={onSave} />}
      </Modal>
    </div>
  )
}

/** Common kinds that the company can take over as they are. */
function SuggestedTypes({ types, onSave }: Pick<RequestTypesTabProps, 'types' | 'onSave'>) {
  const { lang } = useLanguage()
  // One flag for all the buttons: while one addition runs, no other can be started.
  const [saving, setSaving] = useState(false)
  const missing = missingSuggestedTypes(types)
  const text = (key: Parameters<typeof requestTypesText>[1]) => requestTypesText(lang, key)

  // Takes a list, so a single type and 'Add all' go the same way.
  async function add(added: typeof missing) {
    setSaving(true)
    let saved = true
    // Saves one after the other and stops at the first that fails, because `&&=` doesn't evaluate
    // its right side once `saved` is false. If the second of three fails, the first stays saved
    // and the third is never sent.
    for (const type of added) saved &&= await onSave(suggestedTypeRecord(type))
    setSaving(false)
    // The notice names all the added types, so it appears only when each of them was saved. Arabic
    // lists use their own comma.
    if (saved) tellSaved(added.map(type => requestTypeLabel(lang, type)).join(lang === 'ar' ? '، ' : ', '))
  }

  return (
    <section data-testid="req-suggested" className={`${cardCls} grid grid-cols-1 gap-2 p-4 text-sm`}>
      <h2 className="font-semibold text-slate-900">{text('suggest_title')}</h2>
      <p className="text-slate-600 leading-6">{text(missing.length ? 'suggest_hint' : 'suggest_done')}</p>
      {missing.length > 0 && (
        <div className="flex flex-wrap gap-2">
          {missing.map(type => (
            <StepButton
              key={type.code}
              testId={`req-suggest-${type.code}`}
              disabled={saving}
              onStep={() => add([type])}
              look={`${secondaryBtnCls} ${compactBtnCls}`}
            >
              <Plus aria-hidden className="size-3.5" />
              {requestTypeLabel(lang, type)}
            </StepButton>
          ))}
          {missing.length > 1 && (
            <StepButton
              testId="req-suggest-all"
              disabled={saving}
              onStep={() => add(missing)}
              look={`${secondaryBtnCls} ${compactBtnCls} text-brand!`}
            >
              {text('suggest_all')}
            </StepButton>
          )}
        </div>
      )}
    </section>
  )
}

function typeColumns(lang: Lang): ReportColumn<RequestType>[] {
  const text = (key: Parameters<typeof requestTypesText>[1]) => requestTypesText(lang, key)
  return [
    {
      key: 'name',
      label: requestScreenText(lang, 'type'),
      strong: true,
      card: 'name',
      text: type => requestTypeLabel(lang, type),
    },
    { key: 'code', label: text('code'), ltr: true, card: 'plain' },
    {
      key: 'stages',
      label: text('flow'),
      // Shows the departments in the order of approval, not the names given to the stages: a
      // purchase request reads Warehouse, Finance, General Manager.
      text: ({ stages }) =>
        route(
          stages.map(({ department }) => departmentLabel(lang, department)),
          lang,
        ),
    },
    { key: 'target_module', label: text('module_target'), text: ({ target_module }) => text(target_module) },
    {
      key: 'active',
      label: text('type_active'),
      card: 'plain',
      // The same words as in the badge below; change both together, or the text and the badge of a
      // row will disagree.
      text: ({ active }) => text(active ? 'type_active' : 'off'),
      render: ({ active }) => <Badge tone={active ? 'good' : 'off'} text={text(active ? 'type_active' : 'off')} />,
    },
  ]
}
