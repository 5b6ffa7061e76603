import { addDays } from '../text/dates'

const PAYMENT_DAYS = 30

/** When a document on credit is due: as it was typed, else some time after the document's date. */
export const dueDateOf = ({ date, due_date }: { date: string; due_date: string }): string =>
  due_date || (date && addDays(PAYMENT_DAYS, new Date(date)))
