import { House, LayoutGrid, type LucideIcon, MessageCircle, User } from 'lucide-react'
import { type ReactNode, useCallback, useEffect, useState } from 'react'
import { BrandLogo } from '../foundation/kit/brand'
import { readLocalJson, recall, remember, writeLocalJson } from '../foundation/remember'
import { ActivationScreen } from './activation/ActivationScreen'
import { callMobileApi } from './callMobileApi'
import { AttendanceHome } from './checkIn/AttendanceHome'
import { forgetLeave, resendLeft } from './checkIn/leaving'
import { type EmployeeHome, rememberedHome } from './employeeHome'
import { mobileErrorText } from './errorTexts'
import { HeaderClock } from './HeaderClock'
import { deleteIdentity, readIdentity } from './identityStore'
import { useAppUpdate } from './native/appUpdate'
import { UpdateBanner } from './native/UpdateBanner'
import { onBackButton, setupStatusBar } from './native/wrapper'

const HOME_KEY = 'navo-home'
const PHOTO_KEY = 'navo-photo'
const POLL_MS = 30_000
/** Somebody may stand at the gate and wait for the connection. */
const RETRY_MS = 5000

const TABS = {
  home: { label: 'الرئيسية', Icon: House },
  svc: { label: 'الخدمات', Icon: LayoutGrid },
  msg: { label: 'الرسائل', Icon: MessageCircle },
  me: { label: 'حسابي', Icon: User },
} satisfies Record<string, { label: string; Icon: LucideIcon }>
type Tab = keyof typeof TABS

/** Whose phone it is: not read yet, nobody's, an employee's, or one that the backend refuses. */
type Binding = 'reading' | 'none' | 'active' | 'refused'

export function EmployeeApp() {
  const [binding, setBinding] = useState<Binding>('reading')
  const [tab, setTab] = useState<Tab>('home')
  const [home, setHome] = useState(() => rememberedHome(readLocalJson<EmployeeHome | null>(HOME_KEY, null)))
  const [photo, setPhoto] = useState(() => recall(PHOTO_KEY))
  const [homeError, setHomeError] = useState<string | null>(null)

  const update = useAppUpdate()

  useEffect(() => {
    setupStatusBar()
    readIdentity().then(identity => setBinding(identity ? 'active' : 'none'))
  }, [])

  const loadHome = useCallback(async () => {
    const reply = await callMobileApi<EmployeeHome>('home')
    if (reply.ok) {
      setHome(reply)
      setHomeError(null)
      setBinding('active')
      writeLocalJson(HOME_KEY, reply)
      if (await resendLeft()) await loadHome()
    } else if (reply.error === 'unauthorized') setBinding('refused')
    else if (reply.error === 'not_activated') setBinding('none')
    else setHomeError(mobileErrorText(reply))
  }, [])

  useEffect(() => {
    if (binding !== 'active') return
    loadHome()
    callMobileApi<{ photo: string | null }>('photo').then(reply => {
      if (!reply.ok) return
      setPhoto(reply.photo)
      remember(PHOTO_KEY, reply.photo)
    })
  }, [binding, loadHome])

  const cutOff = homeError !== null
  useEffect(() => {
    if (binding !== 'active') return
    const timer = setInterval(loadHome, cutOff ? RETRY_MS : POLL_MS)
    return () => clearInterval(timer)
  }, [binding, cutOff, loadHome])

  useEffect(
    () =>
      onBackButton(() => {
        setTab('home')
        return tab !== 'home'
      }),
    [tab],
  )

  async function resetBinding() {
    await deleteIdentity()
    remember(HOME_KEY, null)
    remember(PHOTO_KEY, null)
    forgetLeave()
    setHome(null)
    setPhoto(null)
    setHomeError(null)
    setTab('home')
    setBinding('none')
  }

  if (binding === 'reading') return null
  const signedIn = binding === 'active' && home !== null
  return (
    <div className="mx-auto flex min-h-dvh max-w-lg flex-col">
      {update && <UpdateBanner upd={update} />}
      <Header home={signedIn ? home : null} photo={photo} />
      <main className="grow space-y-4 p-4">
        {binding === 'none' && <ActivationScreen onDone={() => setBinding('active')} />}
        {binding === 'refused' && (
          <Card title="تعذّر التحقق" text={mobileErrorText({ ok: false, error: 'unauthorized' })}>
            <Button onClick={loadHome}>إعادة المحاولة</Button>
            <Button onClick={resetBinding}>مسح الربط وإعادة التفعيل</Button>
          </Card>
        )}
        {binding === 'active' && !home && (
          <Card text={homeError ?? '...'}>{homeError && <Button onClick={loadHome}>إعادة المحاولة</Button>}</Card>
        )}
        {signedIn && homeError && (
          <p
            role="status"
            data-testid="offline"
            className="rounded-xl bg-amber-50 p-3 text-sm leading-6 text-amber-950"
          >
            {homeError} لا يمكن تسجيل الحضور أو الانصراف الآن، وما تراه هو آخر ما وصل.
          </p>
        )}
        {signedIn && tab === 'home' && (
          <AttendanceHome data={home} reload={loadHome} onAuthFail={() => setBinding('refused')} />
        )}
        {signedIn && tab !== 'home' && <Card title={TABS[tab].label} text="قريباً" />}
      </main>
      {signedIn && <Navigation tab={tab} onChoose={setTab} />}
    </div>
  )
}

function Header({ home, photo }: { home: EmployeeHome | null; photo: string | null }) {
  const about = home ? [home.job_title, home.code].filter(Boolean).join(' · ') : 'الحضور والمراسلات والطلبات'
  return (
    <header className="space-y-3 bg-white p-4 pt-[max(1rem,env(safe-area-inset-top))] shadow-sm">
      <BrandLogo h={26} tone="dark" />
      <div className="flex items-center gap-3">
        <img
          src={(home && photo) || '/m/icons/navo-192-v4.png'}
          alt=""
          className={`size-11 object-cover ${home && photo ? 'rounded-full' : 'rounded-xl'}`}
        />
        <div className="min-w-0 grow">
          <h1 className="truncate font-semibold">{home ? `مرحبًا، ${home.name}` : 'نافو — تطبيق الموظف'}</h1>
          <p className="truncate text-sm text-slate-600">{about}</p>
        </div>
        {home && <HeaderClock />}
      </div>
    </header>
  )
}

function Card({ title, text, children }: { title?: string; text: string; children?: ReactNode }) {
  return (
    <section className="space-y-3 rounded-2xl border border-slate-200 bg-white p-5 text-center">
      {title && <h2 className="text-lg font-semibold">{title}</h2>}
      <p className="text-sm leading-6 text-slate-600">{text}</p>
      {children}
    </section>
  )
}

function Button({ onClick, children }: { onClick: () => void; children: string }) {
  return (
    <button type="button" onClick={onClick} className="h-11 w-full rounded-xl border border-brand-line text-brand-dark">
      {children}
    </button>
  )
}

function Navigation({ tab, onChoose }: { tab: Tab; onChoose: (tab: Tab) => void }) {
  return (
    <nav className="sticky bottom-0 grid grid-cols-4 border-t border-slate-200 bg-white pb-[env(safe-area-inset-bottom)]">
      {(Object.keys(TABS) as Tab[]).map(key => {
        const { label, Icon } = TABS[key]
        return (
          <button
            key={key}
            type="button"
            data-testid={`tab-${key}`}
            aria-current={tab === key ? 'page' : undefined}
            onClick={() => onChoose(key)}
            className={`grid justify-items-center gap-1 py-2.5 text-xs ${tab === key ? 'font-semibold text-brand' : 'text-slate-600'}`}
          >
            <Icon aria-hidden className="size-5" />
            {label}
          </button>
        )
      })}
    </nav>
  )
}
