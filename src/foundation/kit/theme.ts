/** The brand palette, for drawings and inline styles; screens take theirs from the Tailwind theme. */
export const THEME = {
  navy: '#4A2FE0',
  navyDark: '#2A1B9A',
  azure: '#4A2FE0',
  azureDark: '#2A1B9A',
  iceblue: '#F5F3FF',
  royal: '#4A2FE0',
  canvas: 'linear-gradient(135deg, #FAF9FF 0%, #EFEBFF 48%, #E0D9FF 100%)',
} as const

export const inputCls =
  'w-full rounded-lg border border-slate-300 bg-white px-3 py-2 text-sm text-slate-800 transition-colors ' +
  'pointer-coarse:min-h-11 pointer-coarse:text-base ' +
  'placeholder:text-slate-500 hover:border-slate-400 focus:border-brand focus:outline-hidden focus:ring-3 ' +
  'focus:ring-brand/25 disabled:bg-slate-100 disabled:text-slate-500 aria-invalid:border-rose-600 user-invalid:border-rose-600'

/** How buttons move: they lift a little under the pointer and give way when pressed. */
export const MOTION_BTN =
  'transition duration-300 ease-out motion-safe:not-disabled:hover:-translate-y-px motion-safe:not-disabled:hover:scale-[1.02] ' +
  'motion-safe:not-disabled:active:translate-y-0 motion-safe:not-disabled:active:scale-[0.96]'

const button =
  'inline-flex cursor-pointer items-center justify-center gap-2 rounded-lg border px-3.5 py-2 text-sm font-medium ' +
  'pointer-coarse:min-h-11 disabled:cursor-not-allowed disabled:opacity-55'

/** The one action that a form or screen is there for. */
export const primaryBtnCls = `${button} ${MOTION_BTN} border-brand bg-brand text-white not-disabled:hover:bg-brand-dark`

export const secondaryBtnCls = `${button} border-slate-300 bg-white text-slate-700 transition-colors not-disabled:hover:border-slate-400 not-disabled:hover:bg-slate-50`

/** For what can't be taken back. */
export const dangerBtnCls = `${button} border-rose-700 bg-rose-700 text-white transition-colors not-disabled:hover:bg-rose-800`

/** Added to a button that stands in a row of a table. */
export const compactBtnCls = 'px-2.5! py-1! text-xs! pointer-coarse:min-h-9!'

/** A button that shows only an icon; it needs a name of its own. */
export const iconBtnCls =
  'inline-grid size-8 shrink-0 cursor-pointer place-content-center rounded-lg text-slate-500 transition-colors pointer-coarse:size-10 ' +
  'not-disabled:hover:bg-slate-100 not-disabled:hover:text-slate-800 disabled:cursor-not-allowed disabled:opacity-55'

/** A button in a menu. */
export const menuItemCls =
  'block w-full cursor-pointer px-3.5 py-2 text-start text-slate-800 text-sm pointer-coarse:min-h-11 ' +
  'not-disabled:hover:bg-slate-100 focus-visible:-outline-offset-2 disabled:text-slate-400'

/** What can be done in a long dialog, in view while the rest scrolls. */
export const dialogBarCls =
  'sticky -bottom-5 -ms-5 -me-(--page-end) -mb-5 mt-6 flex items-center gap-3 border-t border-slate-200 bg-white px-5 py-3'

export const cardCls = 'rounded-xl border border-slate-200 bg-white shadow-xs'

export const iconTiltCls = 'transition-transform duration-300 motion-safe:group-hover:rotate-3'

/** The parts of a plain table. */
export const tableCls = {
  table: 'w-full text-sm',
  head: 'border-b border-slate-200 bg-slate-50 text-xs text-slate-600',
  heading: 'whitespace-nowrap px-3 py-1.5 font-medium leading-4 ltr:first-letter:uppercase',
  body: 'divide-y divide-slate-100 bg-white',
  cell: 'px-3 py-2',
  /** Added to the last cells of a wide table: what can be done with a row stays in view while the rest scrolls. */
  actions:
    'whitespace-nowrap px-2 py-0.5 bg-inherit md:sticky md:end-0 md:before:absolute md:before:inset-y-0 md:before:start-0 ' +
    'md:before:border-s md:before:border-slate-200',
  /** Added to cells and headings of figures: decimal points stand below each other, in Arabic too. */
  number: 'whitespace-nowrap text-right',
  foot: 'border-t border-slate-300 bg-slate-50 font-semibold',
} as const

/**
 * A table of records (tables.css): its headings stay in view, and on a phone its rows are cards, where a cell shows its
 * `data-label` before its value. `data-part` names the cells that stand out: "name" and "figure".
 */
export const stackedTableCls = {
  table: `${tableCls.table} records`,
  head: tableCls.head,
  body: tableCls.body,
  row: 'bg-inherit',
  cell: tableCls.cell,
} as const
