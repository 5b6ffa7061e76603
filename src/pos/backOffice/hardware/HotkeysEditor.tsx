import { useState } from 'react'
import { FieldLabel } from '../../../foundation/forms/FieldLabel'
import { showToast } from '../../../foundation/kit/notices/toasts'
import { cardCls, inputCls, primaryBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { fillTemplate } from '../../../foundation/text/fillTemplate'
import { useLanguage } from '../../../foundation/text/language'
import {
  DEFAULT_POS_HOTKEYS,
  invalidHotkeyAction,
  POS_HOTKEY_ACTIONS,
  type PosHotkeys,
  readHotkeys,
  saveHotkeys,
} from '../../devices/hotkeys'
import { POS_FKEYS, POS_HOTKEY_LABELS } from '../vocabularies'
import { hardwareText } from './texts'

/** Which key does what on the cashier's screen of this browser. */
export function HotkeysEditor() {
  const { lang } = useLanguage()
  const [keys, setKeys] = useState<PosHotkeys>(readHotkeys)
  const wrong = invalidHotkeyAction(keys)

  function save() {
    saveHotkeys(keys)
    showToast(hardwareText(lang, 'keys_saved'), 'success')
  }

  function restore() {
    saveHotkeys(null)
    setKeys({ ...DEFAULT_POS_HOTKEYS })
  }

  return (
    <section data-testid="hw-keys" className={`${cardCls} p-4`}>
      <h2 className="mb-3 font-semibold text-slate-900">{hardwareText(lang, 'keys')}</h2>
      <div className="grid grid-cols-2 gap-x-4 sm:grid-cols-3 xl:grid-cols-5">
        {POS_HOTKEY_ACTIONS.map(action => {
          const key = keys[action]
          // Another key than these can have been chosen for it before.
          const offered = new Set<string>([...POS_FKEYS, key])
          return (
            <FieldLabel key={action} label={POS_HOTKEY_LABELS[action][lang]}>
              <select
                data-testid={`key-${action}`}
                value={key}
                onChange={({ target }) => setKeys({ ...keys, [action]: target.value })}
                className={inputCls}
              >
                {[...offered].map(name => (
                  <option key={name}>{name}</option>
                ))}
              </select>
            </FieldLabel>
          )
        })}
      </div>
      {wrong && (
        <p role="alert" data-testid="keys-error" className="mb-4 text-rose-700 text-sm">
          {fillTemplate(hardwareText(lang, 'keys_wrong'), { action: POS_HOTKEY_LABELS[wrong][lang] })}
        </p>
      )}
      <div className="flex gap-2">
        <button
          type="button"
          data-testid="keys-save"
          disabled={Boolean(wrong)}
          onClick={save}
          className={primaryBtnCls}
        >
          {hardwareText(lang, 'save')}
        </button>
        <button type="button" onClick={restore} className={secondaryBtnCls}>
          {hardwareText(lang, 'defaults')}
        </button>
      </div>
    </section>
  )
}
