import { isNativeApp, nativePlugin, untilStopped } from './bridge'

/** The installed package; build 0 when the phone doesn't tell. */
export async function nativeAppInfo(): Promise<{ build: number; name: string }> {
  try {
    const { build, version } = await nativePlugin('App').getInfo()
    return { build: Number(build) || 0, name: version ?? '' }
  } catch {
    return { build: 0, name: '' }
  }
}

/** Lets the page feel like an app, where texts aren't selected by a long press, and colours the phone's status bar. */
export async function setupStatusBar(): Promise<void> {
  if (!isNativeApp()) return
  document.documentElement.classList.add('native', 'select-none', 'touch-manipulation')
  try {
    const bar = nativePlugin('StatusBar')
    await bar.setStyle({ style: 'DARK' })
    await bar.setBackgroundColor({ color: '#1E1478' })
  } catch {
    // A bar in another colour hinders nobody.
  }
}

/** The phone's back button leaves the app unless `handler` says that it did something else. Gives what ends this. */
export const onBackButton = (handler: () => boolean): (() => void) =>
  untilStopped(
    async () => {
      const app = nativePlugin('App')
      return app.addListener('backButton', () => {
        if (!handler()) app.minimizeApp().catch(() => {})
      })
    },
    listener => listener.remove(),
  )
