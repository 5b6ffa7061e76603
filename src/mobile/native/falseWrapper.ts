import type { Plugins } from './bridge'

/** Plays the Android app around the page, with these plugins, until the function that it gives is called. */
export function playWrapper(plugins: { [Name in keyof Plugins]?: Partial<Plugins[Name]> }): () => void {
  window.Capacitor = {
    isNativePlatform: () => true,
    getPlatform: () => 'android',
    convertFileSrc: path => path,
    Plugins: plugins as Partial<Plugins>,
  }
  return () => {
    delete window.Capacitor
  }
}
