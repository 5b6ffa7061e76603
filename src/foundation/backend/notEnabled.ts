/** No such table, column or procedure: the database's own codes and those of its interface. */
const NOT_THERE = new Set(['42P01', 'PGRST205', '42703', 'PGRST204', '42883', 'PGRST202'])

/** True when the database was never given what was asked for; any other failure is to be told as one. */
export const isNotEnabled = (error: { code?: string } | null): boolean => NOT_THERE.has(error?.code ?? '')
