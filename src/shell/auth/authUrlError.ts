/** The error code that a returned sign-in or recovery link carries in its address, taken out of the address. */
export function takeAuthUrlError(): string | null {
  try {
    const { hash, search, pathname } = window.location
    const params = new URLSearchParams(`${hash.replace(/^#/, '')}&${search.replace(/^\?/, '')}`)
    const code = params.get('error_code') || params.get('error')
    if (!code) return null
    // A reload must not tell of it again.
    window.history.replaceState(null, '', pathname)
    return code
  } catch {
    return null
  }
}
