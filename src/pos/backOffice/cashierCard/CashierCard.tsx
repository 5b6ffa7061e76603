/*
 * Shows a cashier's card in a dialog: the person, the registers granted to him, the steps to the
 * till with a QR code, and buttons to open the till or print. `cashierOf` gathers the facts once
 * per render, and the same object feeds both the dialog and the printed page, so the two start
 * from the same grants. The address comes from the running app and goes into the QR code, the
 * links and the print. The card keeps no state of its own; the caller decides when it is open and
 * for whom.
 */
import { Copy, Printer, ShoppingCart } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ViewKey } from '../../../foundation/access/views'
import { Modal } from '../../../foundation/kit/dialogs/Modal'
import { Notice } from '../../../foundation/kit/notices/Notice'
import { showToast } from '../../../foundation/kit/notices/toasts'
import type { ScreenHint } from '../../../foundation/kit/screens/navHints'
import { dialogBarCls, iconBtnCls, primaryBtnCls, secondaryBtnCls } from '../../../foundation/kit/theme'
import { printHtmlInFrame } from '../../../foundation/paper/printFrame'
import { qrSvg } from '../../../foundation/tax/qrSvg'
import { useLanguage } from '../../../foundation/text/language'
import { type Cashier, type CashierSources, cashierOf } from './cashier'
import { cashierCardHtml } from './cashierCardHtml'
import { cardText } from './texts'

/**
 * Goes to qrSvg and to the width and height of the image alike, so that the drawing and its box
 * agree.
 */
const QR_SIZE = 72

interface CashierCardProps extends Omit<CashierSources, 'employee'> {
  /**
   * The parent owns this; the card merely asks to be closed through onClose.
   */
  open: boolean
  onClose: () => void
  /**
   * May be missing, so that a parent can keep the card mounted before anybody is chosen. Nothing
   * is drawn then, even if `open` is true.
   */
  employee: CashierSources['employee'] | null | undefined
  /** Opens another screen of the app. */
  onGo?: (view: ViewKey, hint: ScreenHint) => void
}

/** Who a cashier is, which registers are his, and how he gets to the till. */
export function CashierCard({ open, onClose, employee, onGo, ...sources }: CashierCardProps) {
  // Has to stay above the early return: React needs the same hooks in the same order on each
  // render, whether the card is open or not.
  const { lang } = useLanguage()
  // Also narrows the employee to a real one, which cashierOf needs for the id it matches grants
  // by.
  if (!open || !employee) return null
  const cashier = cashierOf({ employee, ...sources })
  // Scheme, host and port without a path, so the link leads to the root of whichever installation
  // is open, and the till's own link is made by adding its path.
  const { origin } = window.location

  return (
    <Modal open wide onClose={onClose} title={<bdi>{cashier.name}</bdi>}>
      <div data-testid="cashier-modal" className="grid grid-cols-1 gap-5">
        <Person {...cashier} />
        <Part title={cardText(lang, 'allowed')}>
          <Grants grants={cashier.grants} />
        </Part>
        <Part title={cardText(lang, 'how')}>
          {!cashier.login && (
            <Notice tone="warn" testId="cashier-nologin">
              {cardText(lang, 'no_login')}
            </Notice>
          )}
          <ol className="grid list-inside list-decimal gap-1 text-slate-700 text-sm leading-6">
            {(['step_login', 'step_grant', 'step_open'] as const).map(step => (
              <li key={step}>{cardText(lang, step)}</li>
            ))}
          </ol>
          <div className="flex items-center gap-4">
            <img
              src={`data:image/svg+xml,${encodeURIComponent(qrSvg(origin, QR_SIZE))}`}
              alt="QR"
              width={QR_SIZE}
              height={QR_SIZE}
              className="shrink-0"
            />
            <div className="grid min-w-0 gap-1">
              <Link label={cardText(lang, 'system')} href={origin} testId="cashier-copy" />
              <Link label={cardText(lang, 'offline')} href={`${origin}/till`} />
            </div>
          </div>
        </Part>
      </div>
      <div className={`${dialogBarCls} flex-wrap`}>
        {onGo && (
          <button
            type="button"
            data-testid="cashier-open-pos"
            onClick={() => {
              // The card closes before the app moves on, so the dialog does not stay open over the
              // sales screen. The hint picks the till among that screen's tabs.
              onClose()
              onGo('sales', { tab: 'pos' })
            }}
            className={primaryBtnCls}
          >
            <ShoppingCart aria-hidden className="size-4" />
            {cardText(lang, 'open_till')}
          </button>
        )}
        <button
          type="button"
          data-testid="cashier-print"
          onClick={() => printHtmlInFrame(cashierCardHtml(cashier, origin, lang))}
          className={secondaryBtnCls}
        >
          <Printer aria-hidden className="size-4" />
          {cardText(lang, 'print')}
        </button>
      </div>
    </Modal>
  )
}

/**
 * A titled section of the card; the single grid column lets its children shrink with the dialog
 * instead of widening it.
 */
const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid grid-cols-1 gap-2">
    <h3 className="font-semibold text-slate-900 text-sm">{title}</h3>
    {children}
  </section>
)

/**
 * Without a photo the first character of the name takes its place. Spreading the string splits it
 * by code points, so a character stored as two UTF-16 units is not cut in half. The name falls
 * back to the id in employeeName, so there is a letter to show for somebody with no name at all.
 */
function Person({ employee, name, branch, login }: Cashier) {
  const { lang } = useLanguage()
  // Each key is both the React key and the name of a text. `as const` keeps the keys as literals,
  // which is what lets cardText check them when compiling.
  const details = [
    ['code', employee.employee_code || employee.code],
    ['branch', branch],
    ['phone', employee.phone],
    ['login', login],
  ] as const
  // Title and department are filtered before joining, so one that is missing leaves no stray dot.
  // Codes, phone and login are forced left to right, or their punctuation could jump about on an
  // Arabic page, while the branch name takes its direction from its own letters.
  return (
    <div className="flex flex-wrap items-start gap-x-8 gap-y-4">
      <div className="flex min-w-0 items-center gap-3">
        {employee.photo ? (
          <img src={employee.photo} alt="" className="size-14 shrink-0 rounded-full object-cover" />
        ) : (
          <span
            aria-hidden
            className="grid size-14 shrink-0 place-content-center rounded-full bg-brand-soft font-semibold text-brand text-xl"
          >
            {[...name][0]}
          </span>
        )}
        <div className="min-w-0">
          <p className="break-words font-semibold text-slate-900">
            <bdi>{name}</bdi>
          </p>
          <p className="text-slate-600 text-sm">
            {[employee.job_title, employee.department].filter(Boolean).join(' · ')}
          </p>
        </div>
      </div>
      <dl className="grid grow grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-sm sm:grid-cols-[auto_1fr_auto_1fr]">
        {details.map(([key, value]) => (
          <div key={key} className="contents">
            <dt className="text-slate-600">{cardText(lang, key)}</dt>
            <dd className="min-w-0 break-words text-slate-900">
              <bdi dir={key === 'branch' ? 'auto' : 'ltr'}>{value || '—'}</bdi>
            </dd>
          </div>
        ))}
      </dl>
    </div>
  )
}

/**
 * A cap of null means that the grant sets none and the register's applies, so it is compared with
 * null and not tested for truth: a cap of 0 must read as 0%, not as the register's.
 */
function Grants({ grants }: Pick<Cashier, 'grants'>) {
  const { lang } = useLanguage()
  // A list without items would leave an empty bordered box, so a sentence replaces it.
  if (grants.length === 0) return <p className="text-slate-600 text-sm">{cardText(lang, 'no_grants')}</p>
  return (
    <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 text-sm">
      {grants.map(({ id, code, register, role, discount_limit_pct: cap, can_return, can_close }) => (
        <li key={id} data-testid="cashier-grant" className="flex flex-wrap gap-x-4 gap-y-1 px-3 py-2">
          <bdi dir="ltr" className="font-semibold">
            {code}
          </bdi>
          <bdi>{register}</bdi>
          <span>{role[lang]}</span>
          <span>
            {cardText(lang, 'cap')}: {cap === null ? cardText(lang, 'register_cap') : <bdi dir="ltr">{cap}%</bdi>}
          </span>
          <span className="text-slate-600">
            {[can_return && cardText(lang, 'refund'), can_close && cardText(lang, 'close')].filter(Boolean).join(' · ')}
          </span>
        </li>
      ))}
    </ul>
  )
}

/**
 * The address is plain text that is selected as a whole by one click, which keeps copying by hand
 * easy when the button fails.
 */
function Link({ label, href, testId }: { label: string; href: string; testId?: string }) {
  const { lang } = useLanguage()
  // Catches two kinds of failure: a browser that refuses, and a page without a secure context,
  // where navigator.clipboard is undefined and reading writeText from it throws.
  async function copy() {
    try {
      // Must be awaited inside the try; otherwise a refusal would slip past the catch and the
      // success message would appear regardless.
      await navigator.clipboard.writeText(href)
      showToast(cardText(lang, 'copied'), 'success')
    } catch {
      showToast(cardText(lang, 'not_copied'))
    }
  }
  return (
    <p className="flex min-w-0 flex-wrap items-center gap-x-2 text-sm">
      <span className="text-slate-600">{label}</span>
      <bdi dir="ltr" className="min-w-0 select-all break-all text-slate-900">
        {href}
      </bdi>
      <button
        type="button"
        data-testid={testId}
        aria-label={cardText(lang, 'copy')}
        onClick={copy}
        className={iconBtnCls}
      >
        <Copy aria-hidden className="size-4" />
      </button>
    </p>
  )
}
