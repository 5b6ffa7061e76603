const APPROVAL_QR_PREFIX = 'ZUROZEDO:'

/** What the QR code beside an approval says. */
export const approvalVerifyText = (code: string): string => `${APPROVAL_QR_PREFIX}${code.toUpperCase()}`

const FORMS = [
  new RegExp(`${APPROVAL_QR_PREFIX}([a-z0-9]{12})\\b`, 'i'),
  /[?&]verify=([a-z0-9]{12})\b/i,
  /^([a-z0-9]{12})$/i,
]

/** The code that the page's address brought; a link to the check of an approval has it. */
export const linkedCode = (): string => new URLSearchParams(window.location.search).get('verify') ?? ''

/** Once the check is open, the address no longer leads to it. */
export function forgetLinkedCode(): void {
  const address = new URL(window.location.href)
  address.searchParams.delete('verify')
  window.history.replaceState(window.history.state, '', address)
}

/** The code in a scanned or typed text, or null. */
export function parseApprovalCode(text: string): string | null {
  for (const form of FORMS) {
    const code = form.exec(text.trim())?.[1]
    if (code) return code.toUpperCase()
  }
  return null
}
