/*
 * Asks the server what is wrong with the current publisher details and shares the answer through
 * sellerStore. PublisherForm and withSeller read it there, and withSeller can open the dialog
 * below by setting asking.
 */
import { useEffect } from 'react'
import { Modal } from '../../foundation/kit/dialogs/Modal'
import { Notice } from '../../foundation/kit/notices/Notice'
import { ScreenLoading } from '../../foundation/kit/screens/ScreenLoading'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import { publisherStore } from '../../foundation/reference/publisher'
import { useStore } from '../../foundation/store'
import { useLanguage } from '../../foundation/text/language'
import { useOperatorFigures } from '../useOperatorFigures'
import { PublisherForm } from './PublisherForm'
import { sellerStore } from './seller'
import { settingsText } from './texts'
import { useOperatorSettings } from './useOperatorSettings'

/** Says that no invoice can be issued yet, and asks for what is missing. */
export function SellerNotice() {
  const { lang } = useLanguage()
  const p_publisher = useStore(publisherStore, ({ currentPublisherInfo }) => currentPublisherInfo)
  const { figures, error } = useOperatorFigures('platform_seller_problem', { p_publisher })
  // Null means not known yet, and an empty string that the question failed. Both are falsy, so
  // neither shows the notice nor makes withSeller hold back a step.
  const problem = figures ?? (error ? '' : null)
  useEffect(() => sellerStore.set({ problem }), [problem])
  const asking = useStore(sellerStore, ({ asking }) => asking)
  const ask = (asking: boolean) => sellerStore.set({ asking })
  // The dialog stands outside the condition on problem, so it doesn't vanish under the user when
  // the problem is solved while it is open.
  return (
    <>
      {problem && (
        <Notice
          tone="warn"
          testId="seller-problem"
          action={
            <button
              type="button"
              data-testid="seller-details"
              onClick={() => ask(true)}
              className={`${secondaryBtnCls} ${compactBtnCls} shrink-0`}
            >
              {settingsText(lang, 'enter_details')}
            </button>
          }
        >
          {settingsText(lang, isProblem(problem) ? problem : 'seller_is_made_up')}
        </Notice>
      )}
      <Modal
        open={asking}
        wide
        testId="seller-drawer"
        title={settingsText(lang, 'publisher_title')}
        onClose={() => ask(false)}
      >
        <SellerDetails />
      </Modal>
    </>
  )
}

/**
 * A code without a text of its own gets the one for made-up details. Object.hasOwn keeps inherited
 * names such as toString from passing as codes.
 */
const isProblem = (code: string): code is Parameters<typeof settingsText>[1] => Object.hasOwn(settingsText.table, code)

function SellerDetails() {
  const { settings, loading, save } = useOperatorSettings()
  // Until the rows are there, settings is an empty object, and the form would offer values that
  // aren't the stored ones.
  return loading ? <ScreenLoading /> : <PublisherForm settings={settings} save={save} />
}
