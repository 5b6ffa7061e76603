/*
 * Shows the recorded events of one link, newest first. They are read by the link's id when the
 * dialog opens, and the screen tells apart waiting, a failed read, an empty trail and a filled
 * one.
 */
import { supabase } from '../../foundation/backend/client'
import type { HoldingLink, LinkEvent } from '../../foundation/backend/schema'
import { useAnswer } from '../../foundation/backend/useAnswer'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { riyadhTimestamp } from '../../foundation/text/dates'
import { useLanguage } from '../../foundation/text/language'
import { ltr } from '../../foundation/text/ltr'
import { shownPerson } from '../../foundation/text/names'
import { linkText } from './texts'

/** Null when it can't be read. */
async function readTrail(link: string): Promise<LinkEvent[] | null> {
  // This only builds the query; it is sent when the next line awaits it.
  const events = supabase.from('stk_link_events').select().eq('link_id', link)
  return (await events.order('at', { ascending: false })).data
}

/** Who did what with a link, the latest first. */
export function LinkTrailDialog({ link, onClose }: { link: HoldingLink; onClose: () => void }) {
  const { t, lang } = useLanguage()
  // Undefined means that the answer is still to come, null that the read failed, and an empty list
  // that nothing was recorded. Each has its own text below.
  const events = useAnswer(link.id, readTrail)

  const actionName = (action: string) => {
    // An action without a text of its own is shown by its raw name: 'x' is looked up as 'e_x', and
    // 'x' itself appears when the table lacks that key.
    const key = `e_${action}`
    return key in linkText.table ? linkText(lang, key as Parameters<typeof linkText>[1]) : action
  }
  // An event without a name to show is credited to the platform owner. Its detail is printed only
  // when it is an object with at least one key.
  return (
    <Modal open wide title={linkText(lang, 'trail_title')} onClose={onClose}>
      {events === undefined && '…'}
      {events === null && t('ss_err_load')}
      {events?.length === 0 && linkText(lang, 'no_events')}
      <ul data-testid="stk-link-trail" className="divide-y divide-slate-100 text-sm">
        {events?.map(({ id, action, at, actor_name, detail }) => (
          <li key={id} className="py-2">
            <b className="font-semibold">{actionName(action)}</b> {ltr(riyadhTimestamp(at).slice(0, 16))} ·{' '}
            <bdi>{shownPerson(actor_name, lang) || linkText(lang, 'platform_owner')}</bdi>
            {detail instanceof Object && Object.keys(detail).length > 0 && (
              <code dir="ltr" className="block text-slate-600 text-xs [overflow-wrap:anywhere]">
                {JSON.stringify(detail)}
              </code>
            )}
          </li>
        ))}
      </ul>
    </Modal>
  )
}
