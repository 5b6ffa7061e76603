interface ViteTypeOptions {
  strictImportMetaEnv: unknown
}

interface ImportMetaEnv {
  /** Where the hosted service answers, and the public key of the project there. */
  readonly VITE_SUPABASE_URL: string
  readonly VITE_SUPABASE_ANON_KEY: string
  /** The captcha service's public site key. Without one the sign-in forms show no challenge. */
  readonly VITE_CAPTCHA_SITE_KEY?: string
  /** Made by the build, and published by it in /m/version.json. */
  readonly VITE_BUILD_ID: string
}
