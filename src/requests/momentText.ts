/** A stored moment by Riyadh's clock, to the second: "24/12/2026, 09:30:05". Empty for none. */
export const momentText = (moment: string | null | undefined): string =>
  moment ? new Date(moment).toLocaleString('en-GB', { timeZone: 'Asia/Riyadh' }) : ''
