import { Notice } from '../../foundation/kit/notices/Notice'
import { compactBtnCls, secondaryBtnCls } from '../../foundation/kit/theme'
import type { Lang } from '../../foundation/text/language'
import { checkoutText } from './texts'

/** Sales wait on this device, and nobody is signed in who could bring them in. */
export const SignInToUpload = ({ lang }: { lang: Lang }) => (
  <Notice
    tone="warn"
    role="alert"
    testId="pos-sign-in"
    action={
      <a href="/" className={`${secondaryBtnCls} ${compactBtnCls} shrink-0 whitespace-nowrap`}>
        {checkoutText(lang, 'sign_in')}
      </a>
    }
  >
    {checkoutText(lang, 'sign_in_to_upload')}
  </Notice>
)
