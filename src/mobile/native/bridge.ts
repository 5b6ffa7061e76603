interface Listener {
  remove(): Promise<void>
}

/** What the app calls of the wrapper's plugins. */
export interface Plugins {
  App: {
    getInfo(): Promise<{ build: string; version: string }>
    addListener(event: 'backButton', pressed: () => void): Promise<Listener>
    minimizeApp(): Promise<void>
  }
  AppUpdate: {
    addListener(event: 'progress', progressed: (progress: { percent: number }) => void): Promise<Listener>
    /** Fails when the package isn't the one with this digest. */
    download(update: { url: string; sha256: string }): Promise<unknown>
    install(): Promise<{ needsPermission?: boolean } | undefined>
  }
  BackgroundGeolocation: {
    addWatcher(
      options: {
        backgroundTitle: string
        backgroundMessage: string
        requestPermissions: boolean
        stale: boolean
        distanceFilter: number
      },
      moved: (
        position?: { latitude: number; longitude: number; accuracy?: number | null } | null,
        error?: unknown,
      ) => void,
    ): Promise<string>
    removeWatcher(watcher: { id: string }): Promise<void>
  }
  DocumentScanner: {
    isGoogleDocumentScannerModuleAvailable(): Promise<{ available: boolean }>
    installGoogleDocumentScannerModule(): Promise<void>
    scanDocument(options: {
      galleryImportAllowed: boolean
      pageLimit: number
      resultFormats: 'JPEG'
      scannerMode: 'FULL'
    }): Promise<{ scannedImages?: string[] }>
  }
  Filesystem: {
    /** `data` in base64. */
    writeFile(file: {
      path: string
      data: string
      directory: 'CACHE' | 'DOCUMENTS'
      recursive: true
    }): Promise<{ uri: string }>
  }
  LocalNotifications: {
    checkPermissions(): Promise<{ display: string }>
    requestPermissions(): Promise<{ display: string }>
    getPending(): Promise<{ notifications: { id: number }[] }>
    cancel(pending: { notifications: { id: number }[] }): Promise<void>
    schedule(coming: {
      notifications: { id: number; title: string; body: string; schedule: { at: Date; allowWhileIdle: boolean } }[]
    }): Promise<unknown>
  }
  NavoBio: {
    available(): Promise<{ available?: boolean }>
    register(request: { challenge: string; title: string }): Promise<{ publicKey: string; signature: string }>
    sign(request: { challenge: string; title: string }): Promise<{ signature: string }>
    /** Fails when the phone's owner isn't there. */
    confirm(request: { title: string }): Promise<unknown>
  }
  Share: {
    share(sent: { title: string; files: string[]; dialogTitle: string }): Promise<unknown>
  }
  StatusBar: {
    setStyle(options: { style: 'DARK' }): Promise<void>
    setBackgroundColor(options: { color: string }): Promise<void>
  }
  WhatsAppShare: {
    send(sent: { number: string; paths: string[]; mime: string }): Promise<{ opened?: boolean }>
  }
}

declare global {
  interface Window {
    /** The wrapper puts it on the page before any of our code runs. */
    Capacitor?: {
      isNativePlatform(): boolean
      getPlatform(): string
      /** An address at which the page can fetch a file of the phone. */
      convertFileSrc(path: string): string
      Plugins: Partial<Plugins>
    }
  }
}

/** Whether the page runs in the Android app, and not in a browser. */
export function isNativeApp(): boolean {
  try {
    return window.Capacitor?.isNativePlatform() === true
  } catch {
    return false
  }
}

export function nativePlugin<Name extends keyof Plugins>(name: Name): Plugins[Name] {
  const plugin = window.Capacitor?.Plugins[name]
  if (!plugin) throw new Error(`The wrapper has no ${name}`)
  return plugin
}

/** Whether what the phone had opened failed only because the employee closed it. */
export const isCancelled = (failure: unknown): boolean =>
  /cancel/i.test(failure instanceof Error ? failure.message : String(failure))

/**
 * Starts what the wrapper goes on doing, and gives the function that ends it. An end that comes before the start is
 * through waits for it. In a browser, and where the plugin fails, nothing happens.
 */
export function untilStopped<Started>(
  start: () => Promise<Started>,
  end: (started: Started) => Promise<unknown>,
): () => void {
  if (!isNativeApp()) return () => {}
  const started = start()
  started.catch(() => {})
  return () => void started.then(end).catch(() => {})
}
