import { useState } from 'react'
import { signInErrorKey } from '../foundation/auth/authErrors'
import { FormMessage } from '../foundation/auth/formParts'
import { useGuardedCall } from '../foundation/auth/useGuardedCall'
import { supabase } from '../foundation/backend/client'
import { useFigures } from '../foundation/backend/useFigures'
import { FieldLabel } from '../foundation/forms/FieldLabel'
import { Form } from '../foundation/forms/Form'
import { PasswordInput } from '../foundation/forms/fields'
import { Notice } from '../foundation/kit/notices/Notice'
import { ScreenLoading } from '../foundation/kit/screens/ScreenLoading'
import { cardCls } from '../foundation/kit/theme'
import { riyadhDate } from '../foundation/text/dates'
import { useLanguage } from '../foundation/text/language'
import { ltr } from '../foundation/text/ltr'
import { askDevices } from './askDevices'
import { agentName } from './deviceRows'
import type { ActivationCode } from './jsonColumns'
import { PhonesNotRead } from './PhonesNotRead'
import { ShownCode, useSecondsLeft } from './ShownCode'
import { phoneText } from './texts'

/** Lets whoever has a login bind his own phone, once. */
export function MyAppActivation() {
  const { lang } = useLanguage()
  const { figures: status, error, retry } = useFigures('device_self_status', {})
  const [code, setCode] = useState<ActivationCode>()
  const [password, setPassword] = useState('')
  const { error: refusal, send, ready, captcha } = useGuardedCall()
  const text = (key: Parameters<typeof phoneText>[1]) => phoneText(lang, key)

  if (error && !status) return <PhonesNotRead id="myapp" error={error} onRetry={retry} />
  if (!status) return <ScreenLoading />
  const { staff, stopped, device, used, allowance, employee_code, pending_until } = status
  const mayAsk = used < allowance

  /** Whoever sits here has to know the password, and not only find the page open. */
  async function request() {
    const { data } = await supabase.auth.getSession()
    const email = data.session?.user.email ?? ''
    const signedIn = await send(
      options => supabase.auth.signInWithPassword({ email, password, options }),
      refusal => (refusal.code === 'invalid_credentials' ? text('invalid_login') : signInErrorKey(refusal)),
    )
    if (!signedIn) return false
    setPassword('')
    const answer = await askDevices('device_self_request_code', {})
    retry()
    if (!answer) return false
    setCode(answer)
  }

  if (!staff) {
    return (
      <Notice tone="info" testId="myapp-not-staff">
        {text('my_not_staff')}
      </Notice>
    )
  }
  if (stopped) {
    return (
      <Notice tone="warn" testId="myapp-stopped">
        {text('my_stopped')}
      </Notice>
    )
  }
  if (device) {
    return (
      <Notice tone="good" testId="myapp-active" title={text('my_active')}>
        {[ltr(agentName(device.label)), ltr(riyadhDate(device.activated_at))].filter(Boolean).join(' · ')}
        <br />
        {text('my_change')}
      </Notice>
    )
  }
  return (
    <section data-testid="myapp" className={`${cardCls} grid max-w-xl gap-3 p-4 text-sm`}>
      <p>{text(mayAsk ? 'my_chance' : 'my_used')}</p>
      <p>
        {text('my_emp_no')}: <b>{ltr(employee_code ?? '—')}</b>
      </p>
      {code && <OwnCode {...code} />}
      {mayAsk && (
        <>
          {pending_until && !code && <Notice tone="info">{text('my_pending')}</Notice>}
          <Form
            id="myapp"
            saveTestId="myapp-request"
            saveLabel={text('my_request')}
            recordName={null}
            incomplete={!ready}
            onSave={request}
          >
            <FieldLabel label={text('my_pw')}>
              <PasswordInput
                testId="myapp-pw"
                autoComplete="current-password"
                placeholder={text('my_pw_ph')}
                value={password}
                onChange={({ target }) => setPassword(target.value)}
              />
            </FieldLabel>
            <div className="mb-4 grid gap-3 empty:hidden">
              <FormMessage testId="myapp-err" text={refusal} />
              {captcha}
            </div>
          </Form>
        </>
      )}
    </section>
  )
}

function OwnCode({ code, expires_at }: ActivationCode) {
  const { lang } = useLanguage()
  const left = useSecondsLeft(expires_at)
  return (
    <div data-testid="myapp-code-box" className="grid gap-2 rounded-lg bg-slate-50 p-3">
      <ShownCode testId="myapp-code" code={code} left={left} />
      <p className="text-slate-600">
        {phoneText(lang, 'my_howto')} {phoneText(lang, 'code_once')}
      </p>
    </div>
  )
}
