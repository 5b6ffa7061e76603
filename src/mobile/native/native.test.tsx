import { render, screen } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { type AppUpdateManifest, useAppUpdate } from './appUpdate'
import { watchBackgroundPosition } from './backgroundPosition'
import type { Plugins } from './bridge'
import { playWrapper } from './falseWrapper'
import { reminderNotificationId, scheduleReminderNotifications } from './reminderNotifications'
import { UpdateBanner } from './UpdateBanner'
import { nativeAppInfo, onBackButton, setupStatusBar } from './wrapper'

afterEach(() => {
  delete window.Capacitor
  vi.unstubAllGlobals()
  document.documentElement.className = ''
})

const settled = () => new Promise(done => setTimeout(done))

test.each([
  ['a browser', () => {}],
  ['a wrapper without any plugin', () => void playWrapper({})],
])('%s does without what only the wrapper can', async (_, open) => {
  open()
  watchBackgroundPosition(() => {})()
  onBackButton(() => true)()
  await setupStatusBar()
  await scheduleReminderNotifications([{ id: 'a', text: 'Tea', due: 1 }])
  expect(await nativeAppInfo()).toEqual({ build: 0, name: '' })
})

describe('the position in the background', () => {
  type Moved = Parameters<Plugins['BackgroundGeolocation']['addWatcher']>[1]

  test('is told as the check-in reads it', async () => {
    let moved: Moved = () => {}
    const addWatcher = vi.fn(async (_: object, told: Moved) => {
      moved = told
      return 'w1'
    })
    playWrapper({ BackgroundGeolocation: { addWatcher } })
    const told = vi.fn()
    watchBackgroundPosition(told)
    expect(addWatcher.mock.calls[0][0]).toMatchObject({ distanceFilter: 20, stale: false, requestPermissions: true })
    moved({ latitude: 24.71355549, longitude: 46.67529951, accuracy: 12.6 })
    moved({ latitude: 24.7, longitude: 46.6, accuracy: null })
    moved(null, { code: 'NOT_AUTHORIZED' })
    moved({ latitude: 1, longitude: 1 }, { code: 'STALE' })
    expect(told.mock.calls).toEqual([[{ lat: 24.713555, lng: 46.6753, acc: 13 }], [{ lat: 24.7, lng: 46.6, acc: 999 }]])
  })

  test('is not followed any longer, even if the end comes before the start is through', async () => {
    let start = (_: string) => {}
    const started = new Promise<string>(done => (start = done))
    const removeWatcher = vi.fn(async () => {})
    playWrapper({ BackgroundGeolocation: { addWatcher: () => started, removeWatcher } })
    const stop = watchBackgroundPosition(() => {})
    stop()
    expect(removeWatcher).not.toHaveBeenCalled()
    start('w7')
    await settled()
    expect(removeWatcher).toHaveBeenCalledWith({ id: 'w7' })
  })
})

test('the back button leaves the app only where the page has nothing to go back to', async () => {
  let press = () => {}
  const minimizeApp = vi.fn(async () => {})
  const remove = vi.fn(async () => {})
  const addListener = async (_: string, pressed: () => void) => {
    press = pressed
    return { remove }
  }
  playWrapper({ App: { minimizeApp, addListener } })
  let open = true
  const stop = onBackButton(() => open)
  press()
  expect(minimizeApp).not.toHaveBeenCalled()
  open = false
  press()
  expect(minimizeApp).toHaveBeenCalledOnce()
  stop()
  await settled()
  expect(remove).toHaveBeenCalledOnce()
})

test('the phone knows the next reminders, and is troubled only when they change', async () => {
  let display = 'denied'
  let pending: { id: number }[] = []
  const schedule = vi.fn(async ({ notifications }: { notifications: { id: number }[] }) => {
    pending = notifications
  })
  const checkPermissions = vi.fn(async () => ({ display }))
  playWrapper({
    LocalNotifications: {
      ...{ schedule, checkPermissions, requestPermissions: async () => ({ display }) },
      getPending: async () => ({ notifications: pending }),
      cancel: async ({ notifications }) => {
        pending = pending.filter(one => !notifications.includes(one))
      },
    },
  })
  const reminders = Array.from({ length: 70 }, (_, n) => ({ id: `n${n}`, text: 'x'.repeat(200), due: 1000 + n }))
  await scheduleReminderNotifications(reminders)
  expect(schedule).not.toHaveBeenCalled()

  display = 'granted'
  await scheduleReminderNotifications(reminders)
  expect(pending).toHaveLength(60)
  expect(pending[0]).toEqual({
    ...{ id: reminderNotificationId('n0'), title: 'تذكير — نافو', body: 'x'.repeat(160) },
    schedule: { at: new Date(1000), allowWhileIdle: true },
  })
  await scheduleReminderNotifications(reminders)
  expect(checkPermissions).toHaveBeenCalledTimes(2)

  await scheduleReminderNotifications([])
  expect(pending).toEqual([])
})

test.each([
  ['', 8],
  ['a', 315],
  // Beyond 32 bits, where the number turns negative.
  ['reminder-1', 145_315_038],
])('the reminder %j always has the same number', (id, number) => {
  expect(reminderNotificationId(id)).toBe(number)
})

function Root() {
  const update = useAppUpdate()
  return update && <UpdateBanner upd={update} />
}

describe('a newer app', () => {
  let files: Record<string, unknown>
  async function bannerIs(offered: boolean) {
    if (offered) return screen.findByTestId('update-banner')
    await settled()
    expect(screen.queryByTestId('update-banner')).toBeNull()
  }
  beforeEach(() => {
    files = {}
    vi.stubGlobal('fetch', async (address: string) => {
      const file = files[address.replace(/\?t=\d+$/, '')]
      return file ? Response.json(file) : new Response('', { status: 404 })
    })
  })

  test.each([
    ['the same build', { build: import.meta.env.VITE_BUILD_ID }, false],
    ['a file without a build', { build: '' }, false],
    ['no file', undefined, false],
    ['another build', { build: 'other' }, true],
  ])('is offered in a browser by %s: %j', async (_, version, offered) => {
    files['/m/version.json'] = version
    render(<Root />)
    await bannerIs(offered)
  })

  const newest: AppUpdateManifest = {
    ...{ versionCode: 12, versionName: '1.2', notes: 'Faster', url: 'https://app.test/navo.apk', sha256: 'ab12' },
  }
  const installed = (build: string) => ({ getInfo: async () => ({ build, version: '1.1' }) })

  test.each([
    ['an older package', '11', true],
    ['the same package', '12', false],
    ['a package of an unknown build', '?', false],
  ])('is offered to %s', async (_, build, offered) => {
    files['/app/version.json'] = newest
    playWrapper({ App: installed(build) })
    render(<Root />)
    await bannerIs(offered)
  })

  test('is downloaded once at a time, and again after the phone has allowed it', async () => {
    files['/app/version.json'] = newest
    let progress: (progress: { percent: number }) => void = () => {}
    let arrive = () => {}
    const downloaded = new Promise<void>(done => (arrive = done))
    const download = vi.fn((_: object) => downloaded)
    const remove = vi.fn(async () => {})
    let needsPermission = true
    playWrapper({
      App: installed('11'),
      AppUpdate: {
        ...{ download, install: async () => ({ needsPermission }) },
        addListener: async (_, told) => {
          progress = told
          return { remove }
        },
      },
    })
    render(<Root />)
    expect((await screen.findByTestId('update-title')).textContent).toBe(
      'تحديث جديد رقم 12 (الإصدار 1.2) — إصدارك الحالي 11',
    )
    await userEvent.dblClick(screen.getByTestId('update-go'))
    progress({ percent: 40 })
    expect((await screen.findByText(/40%/)).dataset.testid).toBe('update-pct')
    expect(download.mock.calls).toEqual([[{ url: newest.url, sha256: newest.sha256 }]])
    arrive()
    await screen.findByTestId('update-perm')
    expect(remove).toHaveBeenCalledOnce()

    needsPermission = false
    await userEvent.click(screen.getByRole('button'))
    await screen.findByTestId('update-installing')
  })

  test('that fails to arrive can be asked for again', async () => {
    files['/app/version.json'] = newest
    const download = async () => Promise.reject(new Error('digest'))
    playWrapper({
      App: installed('11'),
      AppUpdate: { download, addListener: async () => ({ remove: async () => {} }) },
    })
    render(<Root />)
    await userEvent.click(await screen.findByTestId('update-go'))
    await screen.findByTestId('update-failed')
  })

  test('that nobody can check comes by the download page', async () => {
    files['/app/version.json'] = { ...newest, sha256: undefined }
    const open = vi.fn()
    vi.stubGlobal('open', open)
    playWrapper({ App: installed('11') })
    render(<Root />)
    await userEvent.click(await screen.findByTestId('update-go'))
    expect(open).toHaveBeenCalledWith('/app', '_blank')
    expect(screen.getByTestId('update-go')).toBeTruthy()
  })
})
